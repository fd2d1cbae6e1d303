using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Paths;

/// <summary>A point of a path search.</summary>
public sealed class PathPoint(Vector3 pos, Transform? trans = null)
{
    public PathPoint? ParentPoint;

    /// <summary>The estimated length of the whole path through this point: <see cref="ValG"/> + <see cref="ValH"/>.</summary>
    public float ValF;

    /// <summary>The length of the path from the start to this point.</summary>
    public float ValG;

    /// <summary>The distance from this point to the target in a straight line.</summary>
    public float ValH;
    public Vector3 Pos = pos;

    /// <summary>The way point of the stage; null for both ends of a path.</summary>
    public Transform? Trans = trans;

    /// <summary>The point is known, but the search hasn't continued from here yet.</summary>
    internal bool IsOpen;

    /// <summary>A wall is known to be between this point and the target.</summary>
    internal bool IsBlocked;

    public PathPoint(Transform trans) : this(trans.Position, trans) { }

    public void CalcF() => ValF = ValG + ValH;
}
