using System.Numerics;
using System.Runtime.InteropServices;

namespace Zvk.Engine.Graphics;

/// <summary>Up to four bones that move a corner of a mesh, by their numbers, and how much each of them does; all shares together are 1.</summary>
[StructLayout(LayoutKind.Sequential)]
public readonly record struct BoneWeights(ushort First, ushort Second, ushort Third, ushort Fourth, Vector4 Shares);
