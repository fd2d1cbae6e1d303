using System.Numerics;
using Zvk.Engine.Graphics;

namespace Zvk.Widgets.Sprites;

/// <summary>Shows any texture, also a camera's picture.</summary>
public sealed class TextureWidget : BasicSprite
{
    public Texture? mainTexture { get; set => Store(ref field, value); }

    /// <summary>The shown part as shares of the texture: x, y, width, height.</summary>
    public Vector4 uvRect { get; set => Store(ref field, value); } = new(0, 0, 1, 1);

    /// <summary>The borders that keep their size when the texture is sliced, in pixels: left, bottom, right, top.</summary>
    public Vector4 border { get; set => Store(ref field, value); }

    protected override Picture? Find()
    {
        if (mainTexture is not { IsDestroyed: false } texture)
            return null;
        return new(texture, new(uvRect.X * texture.Width, uvRect.Y * texture.Height, uvRect.Z * texture.Width, uvRect.W * texture.Height), border);
    }
}
