using System.Text;
using System.Text.RegularExpressions;
using System.Xml;
using System.Xml.Linq;
using SkiaSharp;
using Svg;
using Svg.Skia;
using Zvk.Engine.Graphics;

namespace Zvk.Packer;

/// <summary>
/// Turns drawings and photographs into textures. A comment in a drawing can say how it is shown: <c>texture: repeat</c> repeats it beyond
/// all its edges, <c>texture: repeat across</c> only to the left and right. <c>texture: smaller copies</c> (after a comma, if both) adds
/// mipmaps, which keep it calm where it is shown much smaller than it is. A drawing with the groups <c>frame-0</c>, <c>frame-1</c> and so on
/// is a flip-book: its frames are drawn side by side.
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

    /// <summary>Draws the picture at the size that the file states.</summary>
    public static Picture Read(string file)
    {
        if (Path.GetExtension(file) != ".svg")
            return Picture.Decode(File.ReadAllBytes(file)) ?? throw new Mistake(file, 1, $"this is no picture, or wider or higher than {Picture.LargestSide} pixels");

        List<SKSvg> frames = [.. FramesOf(ReadDrawing(file)).Select(text => Load(file, text))];
        var size = frames[0].Picture!.CullRect;
        var (width, height) = ((int)MathF.Ceiling(size.Width), (int)MathF.Ceiling(size.Height));
        if (width * frames.Count > Picture.LargestSide)
            throw new Mistake(file, 1, $"the frames are {width * frames.Count} pixels wide together, and only {Picture.LargestSide} fit");
        var picture = Draw(width * frames.Count, height, canvas =>
        {
            canvas.Translate(-size.Left, -size.Top);
            foreach (var frame in frames)
            {
                canvas.DrawPicture(frame.Picture);
                canvas.Translate(width, 0);
            }
        });
        frames.ForEach(static frame => frame.Dispose());
        return picture;
    }

    /// <summary>Draws on a clear canvas, whose top left corner is 0, 0.</summary>
    public static Picture Draw(int width, int height, Action<SKCanvas> draw)
    {
        var picture = new Picture(width, height);
        var info = new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul);
        unsafe
        {
            fixed (Color32* pixels = picture.Pixels)
            {
                using var surface = SKSurface.Create(info, (nint)pixels);
                // Row 0 of a picture is the lowest.
                surface.Canvas.Scale(1, -1, 0, height / 2f);
                draw(surface.Canvas);
            }
        }
        return picture;
    }

    /// <summary>Throws for a drawing with text that wasn't turned into paths, or with pictures from other files: these would silently be left out.</summary>
    public static XDocument ReadDrawing(string file)
    {
        var drawing = Mistake.In(file, () => XDocument.Parse(File.ReadAllText(file), LoadOptions.SetLineInfo));
        foreach (var element in drawing.Descendants())
        {
            if (element.Name.LocalName is "text" or "flowRoot")
                throw new Mistake(file, ((IXmlLineInfo)element).LineNumber, "words in a drawing aren't drawn: turn them into paths");
            if (element.Name.LocalName == "image" && element.Attributes().FirstOrDefault(IsLink) is { } link)
                throw new Mistake(file, ((IXmlLineInfo)element).LineNumber, $"the picture {link.Value} isn't part of the drawing: embed it");
        }
        return drawing;

        static bool IsLink(XAttribute attribute) => attribute.Name.LocalName == "href" && !attribute.Value.StartsWith("data:", StringComparison.Ordinal);
    }

    /// <summary>Reads the text of a drawing. It may come from anybody, so it can't fetch anything from the network or from the author's disk.</summary>
    public static SKSvg ReadAlone(string text)
    {
        // The secure mode below still follows the links by which an animation names what moves, and along which path.
        SvgDocument.ResolveExternalElements = ExternalType.None;
        var svg = new SKSvg();
        svg.Load(new MemoryStream(Encoding.UTF8.GetBytes(text)), new(null, null, null, new() { ProcessingMode = SvgProcessingMode.SecureStatic }));
        return svg;
    }

    private static SKSvg Load(string file, string text)
    {
        try
        {
            var svg = ReadAlone(text);
            if (svg.Picture is { CullRect: { IsEmpty: false, Width: <= Picture.LargestSide, Height: <= Picture.LargestSide } })
                return svg;
        }
        catch (Exception)
        {
            // The library throws many kinds of exceptions for drawings that it can't read.
        }
        throw new Mistake(file, 1, $"this is no drawing, has no size, or is wider or higher than {Picture.LargestSide} pixels");
    }

    /// <summary>Hides a group or shows it. Its style wins over all else by which drawing programs may have hidden it.</summary>
    public static void Show(XElement group, bool shown) =>
        group.SetAttributeValue("style", $"{group.Attribute("style")?.Value};display:{(shown ? "inline" : "none")}");

    /// <summary>The drawing itself; for a flip-book one drawing for each frame, in which the others are hidden.</summary>
    private static IEnumerable<string> FramesOf(XDocument drawing)
    {
        List<XElement> frames = [.. drawing.Descendants().Where(static group => group.Attribute("id")?.Value.StartsWith("frame-", StringComparison.Ordinal) == true)];
        if (!frames.Exists(static frame => frame.Attribute("id")!.Value == "frame-0"))
        {
            yield return drawing.ToString();
            yield break;
        }
        foreach (var frame in frames)
        {
            frames.ForEach(other => Show(other, other == frame));
            yield return drawing.ToString();
        }
    }

    [GeneratedRegex(@"texture: (?<wrap>repeat( across)?)?(, )?(?<smaller>smaller copies)?")]
    private static partial Regex Remark();
}
