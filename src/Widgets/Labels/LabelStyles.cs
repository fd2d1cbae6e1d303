namespace Zvk.Widgets.Labels;

public enum HorizontalAlignment
{
    /// <summary>By the column of the pivot.</summary>
    Automatic,
    Left,
    Center,
    Right,

    /// <summary>Letters spread out from the left to the right edge.</summary>
    Justified,
}

public enum VerticalAlignment
{
    /// <summary>By the row of the pivot.</summary>
    Automatic,
    Top,
    Center,
    Bottom,

    /// <summary>Lines spread out from the upper to the lower edge.</summary>
    Justified,
}

/// <summary>What happens with a text that its label has no room for.</summary>
public enum Overflow
{
    /// <summary>It gets smaller until it fits into <see cref="Label.maxWidth"/> × <see cref="Label.maxHeight"/>; the label takes its size.</summary>
    ShrinkContent,

    /// <summary>What lies outside is left out.</summary>
    ClampContent,

    /// <summary>The label takes the size of its text, which breaks at line feeds only.</summary>
    ResizeFreely,

    /// <summary>The text breaks at the label's width, and the label grows downward.</summary>
    ResizeHeight,
}

public enum LabelEffect
{
    None,
    Shadow,

    /// <summary>Four copies behind the text, one to each corner.</summary>
    Outline,

    /// <summary>Eight copies, for thick outlines.</summary>
    Outline8,
}

/// <summary>How the symbols of a picture font are coloured.</summary>
public enum SymbolStyle
{
    None,
    Normal,

    /// <summary>They take the colour of the text.</summary>
    Colored,
}
