using System.Numerics;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.RichText;

public sealed partial class UIHtmlLabel
{
    /// <summary>
    /// A small note above a piece of text, such as the pronunciation above Chinese characters. The shorter of the two
    /// is spread over the width of the longer.
    /// </summary>
    public sealed class HtmlComment : PoolableObject
    {
        private const float UsualScale = 0.5f;
        private const float UsualPadding = 10;

        private string? _comment;
        private float _scale = UsualScale;
        private float _padding = UsualPadding;
        private HorizontalAlignment _alignment;

        public override void OnAcquire() =>
            (_comment, _scale, _padding, _alignment) = (null, UsualScale, UsualPadding, HorizontalAlignment.Automatic);

        public override void OnRelease() { }

        public void Parse(HtmlChunkTag tag)
        {
            _comment = tag.GetAttr("text");
            if (TryReadDecimal(tag.GetAttr("scale"), out var scale) && scale > 0)
                _scale = scale;
            if (TryReadDecimal(tag.GetAttr("padding"), out var padding))
                _padding = padding;
            _alignment = tag.GetAttr("align") switch
            {
                "left" => HorizontalAlignment.Left,
                "right" => HorizontalAlignment.Right,
                "center" => HorizontalAlignment.Center,
                "justified" => HorizontalAlignment.Justified,
                _ => _alignment,
            };
        }

        /// <summary>Places the note right above the text, and makes the text's widget as high as both.</summary>
        public void Apply(Label note, Label label)
        {
            note.text = _comment ?? "";
            // Otherwise the characters are drawn at full size and blur when they are scaled.
            note.keepCrisp = true;
            label.overflow = note.overflow = Overflow.ResizeFreely;
            var (shown, words) = (SizeOf(note) * _scale, SizeOf(label));
            var widest = (int)MathF.Ceiling(MathF.Max(shown.X, words.X));

            label.overflow = note.overflow = Overflow.ClampContent;
            note.width = (int)MathF.Ceiling(widest / _scale);
            note.Transform.LocalScale = new(_scale);
            note.Transform.LocalPosition = new(0, words.Y, 0);
            (label.width, label.height) = (widest, (int)(shown.Y + words.Y));
            Spread(shown.X > words.X ? label : note);
        }

        /// <summary>The width of the note above a text in that font.</summary>
        public float WidthAbove(Label words) => words.MeasureWidth(_comment ?? "") * _scale;

        /// <summary>
        /// The size of a label, or of its text if that is wider: the label's width is rounded, and clamping would cut off the rest.
        /// </summary>
        private static Vector2 SizeOf(Label label) => new(MathF.Max(label.width, label.printedSize.X), label.height);

        private void Spread(Label label)
        {
            label.alignment = _alignment != HorizontalAlignment.Automatic ? _alignment
                : label.plainText.EnumerateRunes().Take(2).Count() < 2 ? HorizontalAlignment.Center : HorizontalAlignment.Justified;
            label.padding = _padding;
        }
    }
}
