namespace Zvk.Widgets.Labels;

/// <summary>The marked part of a text being edited and its caret, as numbers of letters.</summary>
internal readonly record struct TextSelection(int Start, int End, int Caret, bool ShowsCaret, Color Color, Color CaretColor);
