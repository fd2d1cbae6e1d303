/*
 * Gives the rich text tests a label with predictable measurements and a way to read its layout as
 * text. A test calls Make, may change the label, and then compares Show with an expected string or
 * inspects the widgets from Parts. One font object serves all labels of a test instance.
 */
using System.Numerics;
using Zvk.Client.Ui.RichText;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Client.Ui.RichText;

/// <summary>
/// Rich texts in a font with simple widths: at size 20 a Latin letter is 10 wide, a Chinese character 20, a digit 5.
/// </summary>
public abstract class RichTextTest : WindowTest
{
    private readonly WidgetFont _font = new SceneObject("Font").Add<WidgetFont>();

    protected RichTextTest()
    {
        _font.size = 20;
        // The emoji has its own entry because it consists of two UTF-16 units, which a Select over
        // the string would tear apart.
        _font.characters =
        [
            .. "abcdefghijklmnopqrstuvwxyz .,".Select(static character => new FontPicture { text = $"{character}", advance = 10 }),
            .. "灯亮了镇海。".Select(static character => new FontPicture { text = $"{character}", advance = 20 }),
            new() { text = "😀", advance = 20 },
            .. "0123456789".Select(static character => new FontPicture { text = $"{character}", advance = 5 }),
        ];
    }

    protected UIHtmlLabel Make(string text, Overflow overflow = Overflow.ResizeHeight, int width = 100, int height = 100, SceneObject? parent = null)
    {
        var label = new SceneObject("Text", parent).Add<UIHtmlLabel>(label =>
        {
            (label.bitmapFont, label.fontSize, label.pivot) = (_font, 20, Pivot.TopLeft);
            (label.overflow, label.width, label.height) = (overflow, width, height);
        });
        // The text comes last, when font, size and overflow are already set for its layout.
        label.text = text;
        return label;
    }

    /// <summary>Lists the visible parts, line by line, as "text x y width height" from the label's upper left corner.</summary>
    protected static string Show(UIHtmlLabel label) => string.Join("\n", label.Owner.Child("Layout")!.Children
        .Select(line => string.Join(" | ", Parts(line).Select(part => Describe(label, part)))));

    protected static IEnumerable<Widget> Parts(SceneObject root) => root.GetAllBelow<Widget>().Where(static widget => widget is Label || widget.Name == "Image");

    private static string Describe(UIHtmlLabel label, Widget part)
    {
        var (low, high) = (InLabel(part.localCorners[0]), InLabel(part.localCorners[2]));
        // Heights grow upwards in the label but are listed downwards, hence the changed sign.
        // Subtracting from 0 instead of negating avoids printing "-0" for a part at the top edge.
        return FormattableString.Invariant($"{(part as Label)?.text ?? (part as SpriteWidget)!.spriteName} {low.X:0.##} {0 - high.Y:0.##} {high.X - low.X:0.##} {high.Y - low.Y:0.##}");

        // Goes through world space, since parts may lie at different depths below the label.
        Vector3 InLabel(Vector3 point) => label.Transform.ToLocal(part.Transform.ToWorld(point));
    }
}
