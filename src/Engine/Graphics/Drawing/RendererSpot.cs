using System.Runtime.Intrinsics;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>How a renderer is drawn.</summary>
internal enum SpotKind
{
    /// <summary>It has to be asked each time: other kinds than sprites, and sprites of several passes.</summary>
    Asked,

    Plain,

    /// <summary>A sprite whose material's values go into the vertices.</summary>
    Packed,
}

/// <summary>What a camera has to know of a renderer to pass it by or to put it in order.</summary>
internal struct RendererSpot
{
    public Vector128<float> MiddleAndRadius;
    public ulong Key;

    /// <summary>One bit for the layer; none while it is not to be seen.</summary>
    public int Layer;

    public SpotKind Kind;
}
