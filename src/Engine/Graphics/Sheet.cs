using Zvk.Engine.Assets;

namespace Zvk.Engine.Graphics;

/// <summary>
/// The drawn frames of a figure, packed into as few textures (pages) as possible. A pixel is the index of a colour in the palette, which has
/// one row of colours for each look of the figure. Templates name a frame as if the sheet were a folder,
/// "Animation/Role/miraFrames/stand_0"; the sheet's own path means the palette.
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
