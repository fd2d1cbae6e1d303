using System.Runtime.Intrinsics;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>How a renderer is drawn.</summary>
internal enum SpotKind
{
    /// <summary>Its Draw method is called by each camera: for all but sprites, and for sprites with several passes.</summary>
    Asked,

    Plain,

    /// <summary>A sprite whose material's values go into the vertices.</summary>
    Packed,
}

/// <summary>What a camera needs to know of a renderer to skip it or to sort it.</summary>
internal struct RendererSpot
{
    public Vector128<float> MiddleAndRadius;
    public ulong Key;

    /// <summary>The bit of its object layer; 0 while it is invisible.</summary>
    public int Layer;

    public SpotKind Kind;
}
