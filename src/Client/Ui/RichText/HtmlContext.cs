using Zvk.Engine.Text;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.RichText;

public sealed partial class UIHtmlLabel
{
    /// <summary>The tags that are open while a text is laid out. Each new piece of text looks like the context label.</summary>
    public sealed class HtmlContext
    {
        public UIHtmlLabel RootLabel { get; private set; } = null!;
        public Label ContextLabel { get; private set; } = null!;

        public Stack<HtmlBold> BoldStack { get; } = new();
        public Stack<HtmlItalic> ItalicStack { get; } = new();
        public Stack<HtmlIndent> IndentStack { get; } = new();
        public Stack<HtmlDecorator> DecoratorStack { get; } = new();
        public Stack<HtmlCell> CellStack { get; } = new();
        public Stack<HtmlLine> LineStack { get; } = new();
        public Stack<HtmlLink> LinkStack { get; } = new();
        public Stack<HtmlComment> CommentStack { get; } = new();
        public Stack<HtmlFont> FontStack { get; } = new();
        public Stack<HtmlEffect> EffectStack { get; } = new();
        public Stack<HtmlGradient> GradientStack { get; } = new();

        /// <summary>The x of the next widget on the line.</summary>
        public int LineOffsetX { get; set; }

        /// <summary>The x of the next widget in the cell.</summary>
        public int CellOffsetX { get; set; }

        /// <summary>Starts a text: no tag is open, and the context label looks like the root label.</summary>
        public void Reset(UIHtmlLabel rootLabel, Label contextLabel)
        {
            Release();
            (RootLabel, ContextLabel) = (rootLabel, contextLabel);
            InitializeLabel(contextLabel, rootLabel);
            // The root label's own alpha applies to everything below it anyway.
            contextLabel.color = rootLabel.color with { A = 1 };
        }

        /// <summary>Returns the open tags to their pools.</summary>
        public void Release()
        {
            Release(BoldStack);
            Release(ItalicStack);
            Release(IndentStack);
            Release(DecoratorStack);
            Release(CellStack);
            Release(LineStack);
            Release(LinkStack);
            Release(CommentStack);
            Release(FontStack);
            Release(EffectStack);
            Release(GradientStack);
        }

        /// <summary>Sets the font style of the root label, plus bold and italic if such tags are open.</summary>
        public void ResetFontStyle() => ContextLabel.fontStyle = RootLabel.fontStyle
            | (BoldStack.Count > 0 ? FontStyle.Bold : FontStyle.Normal) | (ItalicStack.Count > 0 ? FontStyle.Italic : FontStyle.Normal);

        public void ResetFont()
        {
            LabelFont.Of(RootLabel).ApplyTo(ContextLabel);
            (ContextLabel.color, ContextLabel.fontSize) = (RootLabel.color with { A = 1 }, RootLabel.fontSize);
        }

        public void ResetEffect() => (ContextLabel.effectStyle, ContextLabel.effectColor, ContextLabel.effectDistance) =
            (RootLabel.effectStyle, RootLabel.effectColor, RootLabel.effectDistance);

        public void ResetGradient() => (ContextLabel.applyGradient, ContextLabel.gradientTop, ContextLabel.gradientBottom) =
            (RootLabel.applyGradient, RootLabel.gradientTop, RootLabel.gradientBottom);

        private static void Release<T>(Stack<T> open) where T : PoolableObject
        {
            while (open.TryPop(out var lent))
                lent.Dispose();
        }
    }
}
