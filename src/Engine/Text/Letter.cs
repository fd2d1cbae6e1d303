using Zvk.Engine.Objects;

namespace Zvk.Engine.Text;

/// <summary>One character of a text with the style that the inline codes before it gave.</summary>
public struct Letter
{
    public int Code;

    /// <summary>Where its character begins in the text it came from, codes included.</summary>
    public int Index;

    /// <summary>Which picture of a font of pictures stands for it, counted from 1.</summary>
    public int Picture;

    /// <summary>The way to the next letter, spacing not included. Whoever lays the text out sets it.</summary>
    public float Advance;

    public FontStyle Style;
    public bool Underlined;
    public bool Struck;

    /// <summary>A colour of its own in place of the text's.</summary>
    public Color? Color;
}
