using Zvk.Engine.Assets;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Frames of a figure, on as few pages as hold them. Their pixels are numbers of colours, which the palette turns into a look: it
/// has a row for each. Templates name a frame as if it lay in a folder, "Animation/Role/miraFrames/stand_0"; the sheet's own path
/// stands for the palette.
/// </summary>
public sealed class Sheet : Asset
{
    private readonly Dictionary<string, Sprite> _frames;

    internal Sheet(string name, Texture palette, IEnumerable<Sprite> frames)
    {
        Name = name;
        Palette = palette;
        _frames = frames.ToDictionary(static frame => frame.Name);
    }

    public Texture Palette { get; }

    public Sprite? this[string name] => _frames.GetValueOrDefault(name);

    protected override void OnDestroyed()
    {
        Palette.Destroy();
        foreach (var frame in _frames.Values)
            frame.Texture.Destroy();
    }
}
