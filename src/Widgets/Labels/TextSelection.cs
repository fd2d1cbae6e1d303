namespace Zvk.Widgets.Labels;

/// <summary>The marked part of a text being edited and its caret, as numbers of letters.</summary>
internal readonly record struct TextSelection(int Start, int End, int Caret, bool ShowsCaret, Color Color, Color CaretColor)
{
    /// <summary>What an input method is still composing: it is underlined.</summary>
    public int ComposedFrom { get; init; }

    public int ComposedTo { get; init; }
}
