using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Zvk.Engine.Graphics.Drawing;

namespace Zvk.Engine.Graphics;

/// <summary>A vertex of a quad, which has four of them, in order around it. A triangle repeats its last one.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct QuadVertex
{
    public Vector3 Position;
    public Vector2 Uv;

    /// <summary>With straight alpha.</summary>
    public Color32 Color;

    /// <summary>Tells the shader how to use the colour. <see cref="PaintMode"/> has the modes of the default shader.</summary>
    public Half Mode;

    /// <summary>A further number for the mode.</summary>
    public Half Parameter;

    /// <summary>Set when the vertex is written into the <see cref="QuadStream"/>.</summary>
    internal QuadSlots Slots;

    public QuadVertex(Vector3 position, Vector2 uv, Color32 color, PaintMode mode = PaintMode.Normal, float parameter = 0)
    {
        Position = position;
        Uv = uv;
        Color = color;
        Mode = (Half)(int)mode;
        Parameter = (Half)parameter;
    }
}

/// <summary>How the default shader combines the colours of texture and vertex.</summary>
public enum PaintMode
{
    /// <summary>Multiplies the two colours.</summary>
    Normal,

    /// <summary>Multiplies the colours and turns the result grey; the parameter says how much of its colours stays.</summary>
    Grey,

    /// <summary>Takes only the shape from the texture.</summary>
    SolidColor,

    /// <summary>Adds the colour to that of the texture.</summary>
    TintAdded,

    /// <summary>Multiplies the colours and adds the result to the picture behind, as light does.</summary>
    Light,
}

/// <summary>A vertex with the values of its material.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct PackedVertex
{
    public QuadVertex Corner;
    public PackedValues Values;
}

/// <summary>The values of a material in the form in which vertices carry them.</summary>
[InlineArray(8)]
internal struct PackedValues
{
    private Half _first;
}
