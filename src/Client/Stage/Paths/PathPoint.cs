using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Paths;

/// <summary>A place that a search has come to.</summary>
public sealed class PathPoint(Vector3 pos, Transform? trans = null)
{
    public PathPoint? ParentPoint;

    /// <summary>The whole way through this place: what lies behind, and what may lie ahead.</summary>
    public float ValF;

    /// <summary>The way from the start.</summary>
    public float ValG;

    /// <summary>Straight to the target.</summary>
    public float ValH;
    public Vector3 Pos = pos;

    /// <summary>Its way point; null at both ends.</summary>
    public Transform? Trans = trans;

    /// <summary>Waits to be gone on from.</summary>
    internal bool IsOpen;

    /// <summary>The target is known to lie behind a wall.</summary>
    internal bool IsBlocked;

    public PathPoint(Transform trans) : this(trans.Position, trans) { }

    public void CalcF() => ValF = ValG + ValH;
}
