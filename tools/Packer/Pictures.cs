using System.Text.RegularExpressions;
using System.Xml;
using SkiaSharp;
using Svg.Skia;
using Zvk.Engine.Graphics;

namespace Zvk.Packer;

/// <summary>
/// Drawings and photographs become pixels. A drawing says in a remark how it is shown: <c>texture: repeat</c> goes on beyond all
/// its edges, <c>texture: repeat across</c> to both sides, and <c>texture: smaller copies</c> (after a comma, if both) keeps it
/// calm where it is shown much smaller than it is.
/// </summary>
public static partial class Pictures
{
    public static byte[] Pack(string file)
    {
        var remark = Path.GetExtension(file) == ".svg" ? Remark().Match(File.ReadAllText(file)) : Match.Empty;
        var wrap = remark.Groups["wrap"].Value switch
        {
            "repeat" => TextureWrap.Repeat,
            "repeat across" => TextureWrap.RepeatAcross,
            _ => TextureWrap.Clamp,
        };
        return TextureFile.Write(Read(file), TextureFilter.Smooth, wrap, remark.Groups["smaller"].Success);
    }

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

    [GeneratedRegex(@"texture: (?<wrap>repeat( across)?)?(, )?(?<smaller>smaller copies)?")]
    private static partial Regex Remark();
}
