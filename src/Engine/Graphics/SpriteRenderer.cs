using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>Shows a sprite at its object's place, from both sides.</summary>
public sealed class SpriteRenderer : Renderer
{
    public Sprite? Sprite { get; set; }
    public Color Color { get; set; } = Color.White;

    /// <summary>Mirrored left to right about the pivot.</summary>
    public bool FlipX { get; set; }

    public bool FlipY { get; set; }

    public override Bounds Bounds
    {
        get
        {
            if (Sprite is null)
                return new(Transform.Position, default);
            var (low, high) = Corners(Sprite);
            return Bounds.Between(new(low, 0), new(high, 0)).Transform(Transform.World);
        }
    }

    protected internal override void Draw(DrawList list)
    {
        if (Sprite is { } sprite && Color.A > 0)
            list.Add(this, sprite);
    }

    internal (Vector2 Low, Vector2 High) Corners(Sprite sprite)
    {
        var flip = new Vector2(FlipX ? -1 : 1, FlipY ? -1 : 1);
        return (sprite.Low * flip, sprite.High * flip);
    }
}
