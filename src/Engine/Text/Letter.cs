using Zvk.Engine.Objects;

namespace Zvk.Engine.Text;

/// <summary>A character of a text, with the style that inline codes have given it.</summary>
public struct Letter
{
    public int Code;

    /// <summary>The character's index in the original text, codes included.</summary>
    public int Index;

    /// <summary>In a font made of pictures, the number of the picture that is shown instead, from 1.</summary>
    public int Picture;

    /// <summary>The distance to the next character, without spacing. Set by the code that lays out the text.</summary>
    public float Advance;

    public FontStyle Style;
    public bool Underlined;
    public bool Struck;

    /// <summary>The colour that replaces the text's, if any.</summary>
    public Color? Color;
}
