/*
 * Works out how wide lines and cells are and how their content is aligned. Parse, which lines
 * share with cells, stores what the tag says. Apply then settles what depends on the surroundings:
 * a line asks the root label, a cell the innermost open line. So a line has to be applied before
 * its cells, which read its Width and alignments.
 */
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.RichText;

// Lines and their cells, with which authors build columns.
public sealed partial class UIHtmlLabel
{
    public enum HtmlAlignment
    {
        Left,
        Center,
        Right,
    }

    public enum HtmlVerticalAlignment
    {
        Top,
        Center,
        Bottom,
    }

    /// <summary>
    /// A cell with a fixed width, or as wide as its content. Alignments that its tag doesn't name are those of the line around it.
    /// </summary>
    public class HtmlCell : PoolableObject
    {
        private protected float WidthPercentage;
        private Drawing _background = new();
        private bool _inheritsAlignment;
        private bool _inheritsVerticalAlignment;

        public HtmlAlignment Alignment { get; private protected set; }
        public HtmlVerticalAlignment VerticalAlignment { get; private protected set; }

        /// <summary>0 for the width of its content.</summary>
        public int Width { get; private protected set; }

        /// <summary>The width before rounding, if it is a percentage of the line's.</summary>
        public float FloatWidth { get; private set; }

        public bool HasBackground => _background.IsComplete;

        internal ref readonly Drawing Background => ref _background;

        /// <summary>
        /// Pooled cells are used again, and Parse sets only what the tag names, so a width or
        /// percentage from the last use has to be cleared here.
        /// </summary>
        public override void OnAcquire()
        {
            _background = new();
            (WidthPercentage, Width, FloatWidth) = (0, 0, 0);
            (Alignment, VerticalAlignment) = (HtmlAlignment.Left, HtmlVerticalAlignment.Bottom);
            (_inheritsAlignment, _inheritsVerticalAlignment) = (false, false);
        }

        public override void OnRelease() { }

        public void Parse(HtmlChunkTag tag)
        {
            _background.Read(tag);
            // A missing or unknown value gives null: the alignment stays as it is, and the flag
            // set below lets Apply take it over from the surroundings. Case matters, so "Left"
            // counts as unknown.
            HtmlAlignment? horizontal = tag.GetAttr("align") switch
            {
                "left" => HtmlAlignment.Left,
                "center" => HtmlAlignment.Center,
                "right" => HtmlAlignment.Right,
                _ => null,
            };
            HtmlVerticalAlignment? vertical = tag.GetAttr("valign") switch
            {
                "top" => HtmlVerticalAlignment.Top,
                "center" => HtmlVerticalAlignment.Center,
                "bottom" => HtmlVerticalAlignment.Bottom,
                _ => null,
            };
            (Alignment, _inheritsAlignment) = (horizontal ?? Alignment, horizontal is null);
            (VerticalAlignment, _inheritsVerticalAlignment) = (vertical ?? VerticalAlignment, vertical is null);
            if (!TryGet(tag, "width", out var width))
                return;
            // "120" sets Width at once. "50%" is only stored, since the line's width isn't looked
            // up until Apply. A width that is no whole number becomes 0, the width of the content.
            if (width.EndsWith('%'))
                TryReadDecimal(width.AsSpan(..^1), out WidthPercentage);
            else
                Width = TryReadWhole(width, out var units) ? units : 0;
        }

        public virtual void Apply(HtmlContext context)
        {
            // With no line open, a percentage has nothing to refer to: Width stays 0, and
            // alignments that the tag doesn't name stay left and bottom.
            if (!context.LineStack.TryPeek(out var line))
                return;
            if (WidthPercentage > 0)
            {
                FloatWidth = WidthPercentage * line.Width * 0.01f;
                Width = (int)MathF.Round(FloatWidth);
            }
            InheritAlignment(line.Alignment, line.VerticalAlignment);
        }

        private protected void InheritAlignment(HtmlAlignment horizontal, HtmlVerticalAlignment vertical)
        {
            if (_inheritsAlignment)
                Alignment = horizontal;
            if (_inheritsVerticalAlignment)
                VerticalAlignment = vertical;
        }
    }

    public sealed class HtmlLine : HtmlCell
    {
        /// <summary>The x of the next cell.</summary>
        public float OffsetX { get; set; }

        public override void OnAcquire()
        {
            base.OnAcquire();
            OffsetX = 0;
        }

        /// <summary>
        /// Doesn't call the base method, which would measure the line against one on the stack
        /// instead of the root label.
        /// </summary>
        public override void Apply(HtmlContext context)
        {
            var label = context.RootLabel;
            // A label that resizes freely has no fixed width to take a share of, so the line gets
            // 0. Otherwise 50% of a label 300 wide gives 150.
            if (WidthPercentage > 0)
                Width = label.overflow == Overflow.ResizeFreely ? 0 : (int)MathF.Round(WidthPercentage * label.width * 0.01f);
            InheritAlignment(Alignment2HtmlAlignment(label.alignment), VerticalAlignment2HtmlVerticalAlignment(label.verticalAlignment));
        }
    }

    /// <summary>While an indent is open, new lines begin at the x where it was opened.</summary>
    public sealed class HtmlIndent : PoolableObject
    {
        /// <summary>
        /// Isn't reset on acquiring, so it has to be set for each indent.
        /// </summary>
        public int OffsetX { get; set; }
        public override void OnAcquire() { }
        public override void OnRelease() { }
    }

    /// <summary>
    /// Automatic and justified text counts as left.
    /// </summary>
    private static HtmlAlignment Alignment2HtmlAlignment(HorizontalAlignment alignment) => alignment switch
    {
        HorizontalAlignment.Center => HtmlAlignment.Center,
        HorizontalAlignment.Right => HtmlAlignment.Right,
        _ => HtmlAlignment.Left,
    };

    /// <summary>
    /// The fallback is the center, not the bottom as in a newly acquired cell.
    /// </summary>
    private static HtmlVerticalAlignment VerticalAlignment2HtmlVerticalAlignment(VerticalAlignment alignment) => alignment switch
    {
        VerticalAlignment.Top => HtmlVerticalAlignment.Top,
        VerticalAlignment.Bottom => HtmlVerticalAlignment.Bottom,
        _ => HtmlVerticalAlignment.Center,
    };
}
