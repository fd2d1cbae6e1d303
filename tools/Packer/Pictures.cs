using SkiaSharp;
using Svg.Skia;
using Zvk.Engine.Assets;

namespace Zvk.Packer;

/// <summary>Drawings and photographs become pixels that need no more work than their upload.</summary>
public static class Pictures
{
    public static byte[] Pack(string file)
    {
        using var bitmap = Draw(file);
        return ToPicture(bitmap).Write();
    }

    /// <summary>Premultiplied pixels, at the size that the drawing gives itself.</summary>
    public static SKBitmap Draw(string file)
    {
        if (Path.GetExtension(file) != ".svg")
            return SKBitmap.Decode(file, Info(SKBitmap.DecodeBounds(file).Size)) ?? throw new Mistake(file, 1, "this is no picture");

        using var svg = new SKSvg();
        if (svg.Load(file) is not { } drawing || drawing.CullRect.IsEmpty)
            throw new Mistake(file, 1, "this is no drawing, or has no size");
        var bitmap = new SKBitmap(Info(new((int)MathF.Ceiling(drawing.CullRect.Width), (int)MathF.Ceiling(drawing.CullRect.Height))));
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear();
        canvas.DrawPicture(drawing, -drawing.CullRect.Left, -drawing.CullRect.Top);
        return bitmap;
    }

    public static Picture ToPicture(SKBitmap bitmap) =>
        new(bitmap.Width, bitmap.Height, Smooth: true, Repeats: false, bitmap.GetPixelSpan().ToArray());

    private static SKImageInfo Info(SKSizeI size) => new(size.Width, size.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
}
