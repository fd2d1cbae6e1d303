/*
 * Shows the picture of a tag on a sprite widget and sizes it. Parse stores the wanted width and
 * height as units or percentages, and Draw turns them into the widget's size. Cells and lines
 * around the picture must have been applied before Draw, as a width can refer to theirs.
 */
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.RichText;

public sealed partial class UIHtmlLabel
{
    /// <summary>A picture within the text. By default it has its own size.</summary>
    public sealed class HtmlImage : PoolableObject
    {
        private Drawing _picture = new();
        private int _width;
        private float _widthPercentage;
        private bool _widthReferParent;
        private int _height;
        private int _heightPercentage;

        public override void OnAcquire()
        {
            _picture = new();
            (_width, _widthPercentage, _widthReferParent) = (0, 0, false);
            (_height, _heightPercentage) = (0, 0);
        }

        /// <summary>
        /// Keeps the pooled object from holding on to the atlas while it is unused.
        /// </summary>
        public override void OnRelease() => _picture.Atlas = null;

        public void Parse(HtmlChunkTag tag)
        {
            _picture.Read(tag);
            if (TryGet(tag, "width", out var text))
            {
                var width = text.AsSpan();
                // A "p" at the end makes a percentage refer to the cell or line: "50%p" is half of
                // its width, "50%" half of the widget's. After plain units it has no effect.
                _widthReferParent = width.EndsWith("p");
                if (_widthReferParent)
                    width = width[..^1];
                if (width.EndsWith("%"))
                    TryReadDecimal(width[..^1], out _widthPercentage);
                else
                    TryReadWhole(width, out _width);
            }
            if (TryGet(tag, "height", out var height))
            {
                // Unlike the width, the height has no "p" form, and its percentage is read as a
                // whole number.
                if (height.EndsWith('%'))
                    TryReadWhole(height.AsSpan(..^1), out _heightPercentage);
                else
                    TryReadWhole(height, out _height);
            }
        }

        /// <summary>Returns false if the tag names no picture.</summary>
        public bool Draw(SpriteWidget widget, HtmlContext context)
        {
            if (!_picture.IsComplete)
                return false;
            // Has to come before the sizes, because the percentages below start from the widget's
            // width and height as they are after this call.
            _picture.Show(widget, context.ContextLabel.depth);
            if (_width > 0)
                widget.width = _width;
            else if (_widthPercentage > 0)
                widget.width = (int)MathF.Round(BaseWidth(widget, context) * _widthPercentage * 0.01f);
            if (_height > 0)
                widget.height = _height;
            else if (_heightPercentage > 0)
                widget.height = (int)MathF.Round(_heightPercentage * widget.height * 0.01f);
            return true;
        }

        /// <summary>
        /// With "50%p", a picture in a cell 200 wide becomes 100 wide. An open cell goes before the
        /// line, whether or not it has a width of its own. With neither open, the widget's width is
        /// used.
        /// </summary>
        private int BaseWidth(SpriteWidget widget, HtmlContext context)
        {
            if (!_widthReferParent)
                return widget.width;
            return context.CellStack.TryPeek(out var cell) ? cell.Width : context.LineStack.TryPeek(out var line) ? line.Width : widget.width;
        }
    }
}
