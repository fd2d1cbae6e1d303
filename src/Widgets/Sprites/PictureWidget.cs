using Zvk.Engine.Graphics;

namespace Zvk.Widgets.Sprites;

/// <summary>Shows a <see cref="Sprite"/>, which belongs to no atlas.</summary>
public sealed class PictureWidget : BasicSprite
{
    public Sprite? sprite { get; set => Store(ref field, value); }

    protected override Picture? Find() => sprite is { Texture.IsDestroyed: false } shown ? new(shown.Texture, shown.Rect) : null;
}
