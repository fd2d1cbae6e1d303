using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Zvk.Engine.Graphics.Drawing;

namespace Zvk.Engine.Graphics;

/// <summary>A corner of a quad. Four of them, going round, make one; a triangle repeats its last corner.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct QuadVertex
{
    public Vector3 Position;
    public Vector2 Uv;

    /// <summary>Not multiplied by its alpha yet.</summary>
    public Color32 Color;

    /// <summary>What the shader does with the colour; see <see cref="PaintMode"/> for the usual one.</summary>
    public Half Mode;

    /// <summary>A number to go with the mode.</summary>
    public Half Parameter;

    /// <summary>Filled in when it is written.</summary>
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

/// <summary>What the usual shader does with texture and vertex colour.</summary>
public enum PaintMode
{
    /// <summary>Multiplies them.</summary>
    Normal,

    /// <summary>Multiplies them and turns the result grey; the parameter says how much of its colours stays.</summary>
    Grey,

    /// <summary>Takes only the shape from the texture.</summary>
    SolidColor,

    /// <summary>Adds the colour to that of the texture.</summary>
    TintAdded,

    /// <summary>Multiplies them and adds the result to what lies behind, as light does.</summary>
    Light,
}

/// <summary>A corner that carries the values of its material.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct PackedVertex
{
    public QuadVertex Corner;
    public PackedValues Values;
}

/// <summary>The values of a renderer's material as its vertices carry them.</summary>
[InlineArray(8)]
internal struct PackedValues
{
    private Half _first;
}
