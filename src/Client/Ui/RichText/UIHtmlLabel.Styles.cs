/*
 * Keeps a stack of open tags for each kind of style, so that nested tags of one kind unwind from
 * the innermost outward. Resolve picks the method by tag name, and each goes through Nest, which
 * pushes for an opening tag and pops for a closing one. The stacks live in the context that the
 * whole label shares, so text resolved later is affected by what is open.
 */
namespace Zvk.Client.Ui.RichText;

// Handles the tags that begin and end a style. Closing tags without an opening one are ignored.
public sealed partial class UIHtmlLabel
{
    private void ResolveBold(HtmlChunkTag tag)
    {
        // The stack must change first, because the reset on the next line follows for opening and
        // closing tags alike.
        Nest(tag, _context.BoldStack);
        _context.ResetFontStyle();
    }

    private void ResolveItalic(HtmlChunkTag tag)
    {
        Nest(tag, _context.ItalicStack);
        _context.ResetFontStyle();
    }

    private void ResolveFont(HtmlChunkTag tag) => ResolveStyle(tag, _context.FontStack, _context.ResetFont);

    private void ResolveEffect(HtmlChunkTag tag) => ResolveStyle(tag, _context.EffectStack, _context.ResetEffect);

    private void ResolveGradient(HtmlChunkTag tag) => ResolveStyle(tag, _context.GradientStack, _context.ResetGradient);

    private void ResolveDecoration(HtmlChunkTag tag)
    {
        // Only the decoration that was opened last can be closed.
        if (tag.IsClosing && (!_context.DecoratorStack.TryPeek(out var open) || open.Type != HtmlDecorator.DecorationOf(tag)))
            return;
        Nest(tag, _context.DecoratorStack)?.Parse(tag);
    }

    private void ResolveLink(HtmlChunkTag tag) => Nest(tag, _context.LinkStack)?.Parse(tag);

    private void ResolveComment(HtmlChunkTag tag) => Nest(tag, _context.CommentStack)?.Parse(tag);

    private void ResolveIndent(HtmlChunkTag tag)
    {
        // Only an opening tag gets here, so the indent keeps the line offset of the moment it was
        // opened.
        if (Nest(tag, _context.IndentStack) is { } indent)
            indent.OffsetX = _context.LineOffsetX;
    }

    private void ResolveStyle<T>(HtmlChunkTag tag, Stack<T> open, Action reset) where T : HtmlStyle<T>, new()
    {
        // Peeked before Nest pushes, or the new style would find itself here instead of the one
        // around it.
        open.TryPeek(out var outer);
        if (Nest(tag, open) is { } style)
        {
            if (outer is null)
                style.Ghost(_context.ContextLabel);
            else
                style.Ghost(outer);
            style.Parse(tag);
            style.Apply(_context);
        }
        else if (open.TryPeek(out outer))
        {
            // After a pop the enclosing style is on top again and is reapplied: in a font inside a
            // font, the inner closing tag brings back the outer font. Only an empty stack leads to
            // the reset.
            outer.Apply(_context);
        }
        else
        {
            reset();
        }
    }

    /// <summary>Returns the new object of an opening tag. A closing tag removes the innermost one and returns null.</summary>
    private static T? Nest<T>(HtmlChunkTag tag, Stack<T> open) where T : PoolableObject, new()
    {
        if (!tag.IsClosing)
        {
            var opened = ObjectPool<T>.Acquire();
            open.Push(opened);
            return opened;
        }
        if (open.TryPop(out var closed))
            closed.Dispose();
        return null;
    }
}
