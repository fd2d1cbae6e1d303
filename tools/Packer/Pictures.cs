using System.Text.RegularExpressions;
using System.Xml.Linq;
using SkiaSharp;
using Svg.Skia;
using Zvk.Engine.Graphics;

namespace Zvk.Packer;

/// <summary>
/// Drawings and photographs become pixels. A drawing says in a remark how it is shown: <c>texture: repeat</c> goes on beyond all
/// its edges, <c>texture: repeat across</c> to both sides, and <c>texture: smaller copies</c> (after a comma, if both) keeps it
/// calm where it is shown much smaller than it is. One with the groups <c>frame-0</c>, <c>frame-1</c> and so on is a flip-book: its
/// frames lie side by side.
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

        RefuseWords(file);
        List<SKSvg> frames = [.. FramesOf(file).Select(text => Load(file, text))];
        var size = frames[0].Picture!.CullRect;
        var (width, height) = ((int)MathF.Ceiling(size.Width), (int)MathF.Ceiling(size.Height));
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

    /// <summary>Throws for a drawing with words that were not turned into paths: they would be missing without a word.</summary>
    public static void RefuseWords(string file)
    {
        if (Array.FindIndex(File.ReadAllLines(file), static line => line.Contains("<text", StringComparison.Ordinal)) is >= 0 and var words)
            throw new Mistake(file, words + 1, "words in a drawing aren't drawn: turn them into paths");
    }

    private static SKSvg Load(string file, string text)
    {
        var svg = new SKSvg();
        return Mistake.In(file, () => svg.FromSvg(text)) is { CullRect.IsEmpty: false } ? svg : throw new Mistake(file, 1, "this is no drawing, or has no size");
    }

    /// <summary>The drawing itself, or one for each frame in which only that is seen.</summary>
    private static IEnumerable<string> FramesOf(string file)
    {
        var text = File.ReadAllText(file);
        if (!text.Contains("id=\"frame-0\"", StringComparison.Ordinal))
        {
            yield return text;
            yield break;
        }
        var drawing = Mistake.In(file, () => XDocument.Parse(text));
        List<XElement> frames = [.. drawing.Descendants().Where(static group => group.Attribute("id")?.Value.StartsWith("frame-", StringComparison.Ordinal) == true)];
        foreach (var frame in frames)
        {
            frames.ForEach(other => other.SetAttributeValue("display", other == frame ? null : "none"));
            yield return drawing.ToString();
        }
    }

    [GeneratedRegex(@"texture: (?<wrap>repeat( across)?)?(, )?(?<smaller>smaller copies)?")]
    private static partial Regex Remark();
}
