using System.Numerics;
using System.Runtime.InteropServices;

namespace Zvk.Engine.Graphics;

/// <summary>The indices of up to four bones that move a vertex, and the weight of each. The weights add up to 1.</summary>
[StructLayout(LayoutKind.Sequential)]
public readonly record struct BoneWeights(ushort First, ushort Second, ushort Third, ushort Fourth, Vector4 Shares);
