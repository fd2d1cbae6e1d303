using Zvk.Engine.Graphics;

namespace Zvk.Widgets.Sprites;

/// <summary>Pictures by name that share a texture, so that widgets showing them are drawn together.</summary>
public sealed class Atlas : Component
{
    public Texture? texture;

    /// <summary>Units of the interface that a pixel takes: below 1 for pictures kept larger than they are shown.</summary>
    public float pixelSize = 1;

    private readonly Dictionary<string, AtlasSprite> _byName = [];
    private List<AtlasSprite> _sprites = [];

    /// <summary>Gives the game's atlas of a name; the game sets it at start.</summary>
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

    /// <summary>What a widget shows whose <c>atlasPath</c> is set to that name; an empty one stands for none.</summary>
    internal static Atlas? Find(string name) => name == "" ? null : Source?.Invoke(name);
}
