using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.RichText;

// Lines and the cells in them: what an author builds columns with.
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

    /// <summary>A box of its own width, or as wide as what is in it. What it doesn't say about its alignment the box around it says.</summary>
    public class HtmlCell : PoolableObject
    {
        private protected float WidthPercentage;
        private Drawing _background = new();
        private bool _alignsAsOuter;
        private bool _alignsVerticallyAsOuter;

        public HtmlAlignment Alignment { get; private protected set; }
        public HtmlVerticalAlignment VerticalAlignment { get; private protected set; }

        /// <summary>0 for the width of its content.</summary>
        public int Width { get; private protected set; }

        /// <summary>The width before rounding, where it is a part of the line's.</summary>
        public float FloatWidth { get; private set; }

        public bool HasBackground => _background.IsWhole;

        internal ref readonly Drawing Background => ref _background;

        public override void OnAcquire()
        {
            _background = new();
            (WidthPercentage, Width, FloatWidth) = (0, 0, 0);
            (Alignment, VerticalAlignment) = (HtmlAlignment.Left, HtmlVerticalAlignment.Bottom);
            (_alignsAsOuter, _alignsVerticallyAsOuter) = (false, false);
        }

        public override void OnRelease() { }

        public void Parse(HtmlChunkTag tag)
        {
            _background.Read(tag);
            HtmlAlignment? across = tag.GetAttr("align") switch
            {
                "left" => HtmlAlignment.Left,
                "center" => HtmlAlignment.Center,
                "right" => HtmlAlignment.Right,
                _ => null,
            };
            HtmlVerticalAlignment? upright = tag.GetAttr("valign") switch
            {
                "top" => HtmlVerticalAlignment.Top,
                "center" => HtmlVerticalAlignment.Center,
                "bottom" => HtmlVerticalAlignment.Bottom,
                _ => null,
            };
            (Alignment, _alignsAsOuter) = (across ?? Alignment, across is null);
            (VerticalAlignment, _alignsVerticallyAsOuter) = (upright ?? VerticalAlignment, upright is null);
            if (!TryGet(tag, "width", out var width))
                return;
            if (width.EndsWith('%'))
                TryReadDecimal(width.AsSpan(..^1), out WidthPercentage);
            else
                Width = TryReadWhole(width, out var units) ? units : 0;
        }

        public virtual void Apply(HtmlContext context)
        {
            if (!context.LineStack.TryPeek(out var line))
                return;
            if (WidthPercentage > 0)
            {
                FloatWidth = WidthPercentage * line.Width * 0.01f;
                Width = (int)MathF.Round(FloatWidth);
            }
            AlignAs(line.Alignment, line.VerticalAlignment);
        }

        private protected void AlignAs(HtmlAlignment across, HtmlVerticalAlignment upright)
        {
            if (_alignsAsOuter)
                Alignment = across;
            if (_alignsVerticallyAsOuter)
                VerticalAlignment = upright;
        }
    }

    public sealed class HtmlLine : HtmlCell
    {
        /// <summary>Where its next cell goes.</summary>
        public float OffsetX { get; set; }

        public override void OnAcquire()
        {
            base.OnAcquire();
            OffsetX = 0;
        }

        public override void Apply(HtmlContext context)
        {
            var label = context.RootLabel;
            if (WidthPercentage > 0)
                Width = label.overflow == Overflow.ResizeFreely ? 0 : (int)MathF.Round(WidthPercentage * label.width * 0.01f);
            AlignAs(Alignment2HtmlAlignment(label.alignment), VerticalAlignment2HtmlVerticalAlignment(label.verticalAlignment));
        }
    }

    /// <summary>Lines that begin while it is open begin where it was opened.</summary>
    public sealed class HtmlIndent : PoolableObject
    {
        public int OffsetX { get; set; }
        public override void OnAcquire() { }
        public override void OnRelease() { }
    }

    private static HtmlAlignment Alignment2HtmlAlignment(HorizontalAlignment alignment) => alignment switch
    {
        HorizontalAlignment.Center => HtmlAlignment.Center,
        HorizontalAlignment.Right => HtmlAlignment.Right,
        _ => HtmlAlignment.Left,
    };

    private static HtmlVerticalAlignment VerticalAlignment2HtmlVerticalAlignment(VerticalAlignment alignment) => alignment switch
    {
        VerticalAlignment.Top => HtmlVerticalAlignment.Top,
        VerticalAlignment.Bottom => HtmlVerticalAlignment.Bottom,
        _ => HtmlVerticalAlignment.Center,
    };
}
