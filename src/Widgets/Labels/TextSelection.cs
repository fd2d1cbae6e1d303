namespace Zvk.Widgets.Labels;

/// <summary>The selected part of a text that is being edited, and its caret, as indices among the label's letters.</summary>
internal readonly record struct TextSelection(int Start, int End, int Caret, bool ShowsCaret, Color Color, Color CaretColor)
{
    /// <summary>The part that an input method is still composing. It is underlined.</summary>
    public int ComposedFrom { get; init; }

    public int ComposedTo { get; init; }
}
