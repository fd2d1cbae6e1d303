using System.Numerics;
using Zvk.Widgets;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.RichText;

// Once all lines are there: how large the label is, and where each line stands in it.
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
        var (wide, high) = (_layout.width, _layout.height);
        if (overflow == Overflow.ResizeFreely)
            width = wide;
        if (overflow is Overflow.ResizeFreely or Overflow.ResizeHeight)
            height = high;
        HangLines(wide, high);
        var scale = 1f;
        if (overflow == Overflow.ShrinkContent)
        {
            scale = MathF.Min(1, MathF.Min(Share(maxWidth, wide), Share(maxHeight, high)));
            _layout.Transform.LocalScale = new(scale, scale, 1);
            (width, height) = ((int)MathF.Ceiling(scale * wide), (int)MathF.Ceiling(scale * high));
        }
        _printedSize = new Vector2(wide, high) * scale;
        if (alignment != HorizontalAlignment.Automatic)
            _layout.Transform.LocalPosition = new(((int)LineAlignment - pivot.Column()) * 0.5f * (width - scale * wide), 0, 0);
    }

    /// <summary>The factor by which a length has to shrink. A limit of 0 is none.</summary>
    private static float Share(int most, int length) => most > 0 ? (float)most / length : 1;

    /// <summary>Places the lines from the top of the layout down.</summary>
    private void HangLines(int wide, int high)
    {
        var corner = new Vector2(-0.5f * pivot.Column() * wide, 0.5f * pivot.Row() * high);
        foreach (var place in _layout.Owner.Children)
        {
            var line = place.Get<Widget>()!;
            corner.Y -= line.height;
            place.Transform.LocalPosition = new(corner.X + 0.5f * (int)LineAlignment * (wide - line.width), corner.Y, 0);
            corner.Y -= spacingY;
        }
    }
}
