namespace Zvk.Widgets.Labels;

public enum HorizontalAlignment
{
    /// <summary>As the pivot says: left, centre or right.</summary>
    Automatic,
    Left,
    Center,
    Right,

    /// <summary>Characters are spread out from the left to the right edge.</summary>
    Justified,
}

public enum VerticalAlignment
{
    /// <summary>As the pivot says: top, centre or bottom.</summary>
    Automatic,
    Top,
    Center,
    Bottom,

    /// <summary>Lines are spread out from the upper to the lower edge.</summary>
    Justified,
}

/// <summary>What happens to a text that doesn't fit into its label.</summary>
public enum Overflow
{
    /// <summary>
    /// The font shrinks until the text fits into <see cref="Label.maxWidth"/> × <see cref="Label.maxHeight"/>. The label takes the size of
    /// the text.
    /// </summary>
    ShrinkContent,

    /// <summary>What doesn't fit is cut off.</summary>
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

/// <summary>How the symbols of a sprite font are coloured.</summary>
public enum SymbolStyle
{
    None,
    Normal,

    /// <summary>The symbols take the colour of the text.</summary>
    Colored,
}
