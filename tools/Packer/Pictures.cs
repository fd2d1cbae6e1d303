using System.Xml;
using SkiaSharp;
using Svg.Skia;
using Zvk.Engine.Graphics;

namespace Zvk.Packer;

/// <summary>Drawings and photographs become pixels.</summary>
public static class Pictures
{
    /// <summary>At the size that the file gives itself.</summary>
    public static Picture Read(string file)
    {
        if (Path.GetExtension(file) != ".svg")
            return Picture.Decode(File.ReadAllBytes(file)) ?? throw new Mistake(file, 1, "this is no picture");

        using var svg = new SKSvg();
        var drawing = Load(svg, file);
        var frame = drawing.CullRect;
        var picture = new Picture((int)MathF.Ceiling(frame.Width), (int)MathF.Ceiling(frame.Height));
        var info = new SKImageInfo(picture.Width, picture.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        unsafe
        {
            fixed (Color32* pixels = picture.Pixels)
            {
                using var surface = SKSurface.Create(info, (nint)pixels);
                // Row 0 of a picture is the lowest.
                surface.Canvas.Scale(1, -1, 0, picture.Height / 2f);
                surface.Canvas.Translate(-frame.Left, -frame.Top);
                surface.Canvas.DrawPicture(drawing);
            }
        }
        return picture;
    }

    private static SKPicture Load(SKSvg svg, string file)
    {
        // They would be missing without a word.
        if (Array.FindIndex(File.ReadAllLines(file), static line => line.Contains("<text", StringComparison.Ordinal)) is >= 0 and var words)
            throw new Mistake(file, words + 1, "words in a drawing aren't drawn: turn them into paths");
        try
        {
            return svg.Load(file) is { CullRect.IsEmpty: false } drawing ? drawing : throw new Mistake(file, 1, "this is no drawing, or has no size");
        }
        catch (XmlException error)
        {
            throw new Mistake(file, error.LineNumber, error.Message);
        }
    }
}
