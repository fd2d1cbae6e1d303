using Zvk.Engine.Graphics;
using Zvk.Engine.Platform;

namespace Zvk.Widgets.Sprites;

/// <summary>Named sprites that share a texture, so that widgets showing them are drawn together.</summary>
public sealed class Atlas : Component
{
    public Texture? texture;

    /// <summary>Units of the interface for each pixel: below 1 for sprites stored larger than they are shown.</summary>
    public float pixelSize = 1;

    private readonly Dictionary<string, AtlasSprite> _byName = [];
    private readonly HashSet<string> _missing = [];
    private List<AtlasSprite> _sprites = [];

    /// <summary>Finds one of the game's atlases by its name. The game sets it at start.</summary>
    public static Func<string, Atlas?>? Source { get; set; }

    public List<AtlasSprite> sprites
    {
        get => _sprites;
        set
        {
            _sprites = value;
            _byName.Clear();
            foreach (var sprite in value)
                _byName[sprite.name] = sprite;
        }
    }

    public AtlasSprite? GetSprite(string name) => _byName.GetValueOrDefault(name);

    /// <summary>The sprite that a widget shows. If it is missing, that is logged once.</summary>
    internal AtlasSprite? GetSprite(string name, SpriteWidget widget)
    {
        var sprite = GetSprite(name);
        if (sprite is null && name != "" && _missing.Add(name))
            Log.Warning($"There is no picture \"{widget.atlasPath}.{name}\"", widget);
        return sprite;
    }

    /// <summary>The atlas for a widget's <c>atlasPath</c>; null for an empty name.</summary>
    internal static Atlas? Find(string name) => name == "" ? null : Source?.Invoke(name);
}
