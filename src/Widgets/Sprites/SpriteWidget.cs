using System.Numerics;

namespace Zvk.Widgets.Sprites;

/// <summary>Shows a sprite of an atlas, or nothing if one of them is missing.</summary>
public class SpriteWidget : BasicSprite
{
    public Atlas? atlas { get; set => Store(ref field, value); }

    /// <summary>Scripts may also write nil, for none.</summary>
    public string spriteName { get; set => Store(ref field, value ?? ""); } = "";

    /// <summary>The name of one of the game's atlases. Setting it also sets <see cref="atlas"/>.</summary>
    public string atlasPath
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            atlas = Atlas.Find(value);
        }
    } = "";

    protected override Picture? Find()
    {
        if (atlas.Alive() is not { texture: { IsDestroyed: false } texture } source || source.GetSprite(spriteName, this) is not { } sprite)
            return null;
        return new(texture, sprite.Place, new Vector4(sprite.borderLeft, sprite.borderBottom, sprite.borderRight, sprite.borderTop), source.pixelSize);
    }
}
