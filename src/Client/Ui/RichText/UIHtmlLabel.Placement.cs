using System.Numerics;
using Zvk.Widgets;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.RichText;

// Sets the size of the label and places the lines in it, once all lines are complete.
public sealed partial class UIHtmlLabel
{
    private HtmlAlignment LineAlignment => alignment switch
    {
        HorizontalAlignment.Automatic => (HtmlAlignment)pivot.Column(),
        HorizontalAlignment.Justified => HtmlAlignment.Center,
        _ => Alignment2HtmlAlignment(alignment),
    };

    private void PostAlignment()
    {
        (_layout.width, _layout.height) = (_layoutWidth, _layoutHeight);
        var (contentWidth, contentHeight) = (_layout.width, _layout.height);
        if (overflow == Overflow.ResizeFreely)
            width = contentWidth;
        if (overflow is Overflow.ResizeFreely or Overflow.ResizeHeight)
            height = contentHeight;
        PlaceLines(contentWidth, contentHeight);
        var scale = 1f;
        if (overflow == Overflow.ShrinkContent)
        {
            scale = MathF.Min(1, MathF.Min(ShrinkFactor(maxWidth, contentWidth), ShrinkFactor(maxHeight, contentHeight)));
            _layout.Transform.LocalScale = new(scale, scale, 1);
            (width, height) = ((int)MathF.Ceiling(scale * contentWidth), (int)MathF.Ceiling(scale * contentHeight));
        }
        _printedSize = new Vector2(contentWidth, contentHeight) * scale;
        if (alignment != HorizontalAlignment.Automatic)
            _layout.Transform.LocalPosition = new(((int)LineAlignment - pivot.Column()) * 0.5f * (width - scale * contentWidth), 0, 0);
    }

    /// <summary>The factor that shrinks a length to its limit. A limit of 0 means that there is none.</summary>
    private static float ShrinkFactor(int limit, int length) => limit > 0 ? (float)limit / length : 1;

    /// <summary>Places the lines in the layout, from its top down.</summary>
    private void PlaceLines(int contentWidth, int contentHeight)
    {
        var corner = new Vector2(-0.5f * pivot.Column() * contentWidth, 0.5f * pivot.Row() * contentHeight);
        foreach (var place in _layout.Owner.Children)
        {
            var line = place.Get<Widget>()!;
            corner.Y -= line.height;
            place.Transform.LocalPosition = new(corner.X + 0.5f * (int)LineAlignment * (contentWidth - line.width), corner.Y, 0);
            corner.Y -= spacingY;
        }
    }
}
