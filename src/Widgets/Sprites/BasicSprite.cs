using System.Numerics;
using Zvk.Engine.Graphics;

namespace Zvk.Widgets.Sprites;

/// <summary>A widget that shows a part of a texture in one of the ways of <see cref="SpriteType"/>.</summary>
public abstract class BasicSprite : Widget
{
    /// <summary>
    /// The part of a texture to show, in pixels, with its borders (left, bottom, right, top) in pixels, and the units for each pixel.
    /// </summary>
    protected readonly record struct Picture(Texture Texture, Rect Place, Vector4 Border = default, float PixelSize = 1);

    public SpriteType type { get; set => Store(ref field, value); }

    public SpriteFlip flip { get; set => Store(ref field, value); }

    /// <summary>How much of the picture is shown, from 0 to 1, for <see cref="SpriteType.Filled"/>.</summary>
    public float fillAmount { get; set => Store(ref field, Math.Clamp(value, 0, 1)); } = 1;

    public FillDirection fillDirection { get; set => Store(ref field, value); } = FillDirection.Radial360;

    /// <summary>Fills from the opposite side, or counter-clockwise.</summary>
    public bool fillInverted { get; set => Store(ref field, value); }

    /// <summary>How the centre is drawn with <see cref="SpriteType.Advanced"/>. The next four are for the sides.</summary>
    public SpritePart centerPart { get; set => Store(ref field, value); } = SpritePart.Stretched;

    public SpritePart leftPart { get; set => Store(ref field, value); } = SpritePart.Stretched;
    public SpritePart rightPart { get; set => Store(ref field, value); } = SpritePart.Stretched;
    public SpritePart bottomPart { get; set => Store(ref field, value); } = SpritePart.Stretched;
    public SpritePart topPart { get; set => Store(ref field, value); } = SpritePart.Stretched;

    /// <summary>Makes the widget as large as its picture.</summary>
    public void SetNativeSize()
    {
        if (Find() is not { } picture)
            return;
        width = (int)MathF.Round(picture.Place.Width * picture.PixelSize);
        height = (int)MathF.Round(picture.Place.Height * picture.PixelSize);
    }

    /// <summary>The picture to draw; null for nothing.</summary>
    protected abstract Picture? Find();

    protected internal override void Fill(Geometry geometry)
    {
        if (Find() is not { } picture)
            return;
        geometry.Texture = picture.Texture;
        var uv = geometry.UvOf(picture.Place);
        var paint = (Color32)(color with { A = 1 });
        switch (type)
        {
            case SpriteType.Simple:
                geometry.Add(Box, Flip(uv), paint);
                break;
            case SpriteType.Tiled:
                Tile(geometry, Box, Flip(uv), new Vector2(picture.Place.Width, picture.Place.Height) * picture.PixelSize, paint);
                break;
            case SpriteType.Filled:
                new SpriteFill(Box, Flip(uv), paint).Add(geometry, fillDirection, fillAmount, fillInverted);
                break;
            default:
                Slice(geometry, picture, uv, paint);
                break;
        }
    }

    private Rect Flip(Rect uv)
    {
        if ((flip & SpriteFlip.X) != 0)
            uv = uv with { X = uv.Right, Width = -uv.Width };
        if ((flip & SpriteFlip.Y) != 0)
            uv = uv with { Y = uv.Top, Height = -uv.Height };
        return uv;
    }

    private void Slice(Geometry geometry, Picture picture, Rect uv, Color32 paint)
    {
        var border = picture.Border;
        if ((flip & SpriteFlip.X) != 0)
            (border.X, border.Z) = (border.Z, border.X);
        if ((flip & SpriteFlip.Y) != 0)
            (border.Y, border.W) = (border.W, border.Y);
        uv = Flip(uv);
        var box = Box;
        var (low, high) = (new Vector2(border.X, border.Y) * picture.PixelSize, new Vector2(border.Z, border.W) * picture.PixelSize);
        // Opposite borders that don't fit into the widget shrink by the same factor.
        var squeeze = Vector2.Min(Vector2.One, new Vector2(box.Width, box.Height) / Vector2.Max(low + high, new(0.001f)));
        low *= squeeze;
        high *= squeeze;
        ReadOnlySpan<float> x = [box.X, box.X + low.X, box.Right - high.X, box.Right];
        ReadOnlySpan<float> y = [box.Y, box.Y + low.Y, box.Top - high.Y, box.Top];
        var pixel = new Vector2(uv.Width / picture.Place.Width, uv.Height / picture.Place.Height);
        ReadOnlySpan<float> u = [uv.X, uv.X + border.X * pixel.X, uv.Right - border.Z * pixel.X, uv.Right];
        ReadOnlySpan<float> v = [uv.Y, uv.Y + border.Y * pixel.Y, uv.Top - border.W * pixel.Y, uv.Top];
        for (var row = 0; row < 3; row++)
        {
            for (var column = 0; column < 3; column++)
            {
                var part = new Rect(x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]);
                var partUv = new Rect(u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]);
                if (part.Width <= 0 || part.Height <= 0)
                    continue;
                switch (type == SpriteType.Sliced ? SpritePart.Stretched : PartAt(column, row))
                {
                    case SpritePart.Stretched:
                        geometry.Add(part, partUv, paint);
                        break;
                    case SpritePart.Tiled:
                        var tile = new Vector2(partUv.Width / pixel.X, partUv.Height / pixel.Y) * picture.PixelSize;
                        // Sides repeat along their length only.
                        Tile(geometry, part, partUv, new(column == 1 ? tile.X : part.Width, row == 1 ? tile.Y : part.Height), paint);
                        break;
                }
            }
        }
    }

    private SpritePart PartAt(int column, int row) => (column, row) switch
    {
        (1, 1) => centerPart,
        (0, 1) => leftPart,
        (2, 1) => rightPart,
        (1, 0) => bottomPart,
        (1, 2) => topPart,
        _ => SpritePart.Stretched,
    };

    private static void Tile(Geometry geometry, Rect box, Rect uv, Vector2 tile, Color32 paint)
    {
        // Tiles of less than a unit could be so many that they exhaust the memory.
        tile = Vector2.Max(tile, Vector2.One);
        for (var y = box.Y; y < box.Top - 0.001f; y += tile.Y)
        {
            for (var x = box.X; x < box.Right - 0.001f; x += tile.X)
            {
                var part = new Vector2(MathF.Min(1, (box.Right - x) / tile.X), MathF.Min(1, (box.Top - y) / tile.Y));
                geometry.Add(new Rect(x, y, tile.X * part.X, tile.Y * part.Y), new Rect(uv.X, uv.Y, uv.Width * part.X, uv.Height * part.Y), paint);
            }
        }
    }
}
