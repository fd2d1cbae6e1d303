using System.Numerics;

namespace Zvk.Widgets.Sprites;

/// <summary>Shows a picture of an atlas. Without the atlas or the picture it shows nothing.</summary>
public class SpriteWidget : BasicSprite
{
    public Atlas? atlas { get; set => Store(ref field, value); }

    public string spriteName { get; set => Store(ref field, value); } = "";

    /// <summary>The name of an atlas among the game's; setting another one brings it along.</summary>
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
        if (atlas.Alive() is not { texture: { IsDestroyed: false } texture } home || home.GetSprite(spriteName, this) is not { } sprite)
            return null;
        return new(texture, sprite.Place, new Vector4(sprite.borderLeft, sprite.borderBottom, sprite.borderRight, sprite.borderTop), home.pixelSize);
    }
}
