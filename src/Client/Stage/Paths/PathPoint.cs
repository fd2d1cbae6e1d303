using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Paths;

/// <summary>A place that a search has come to.</summary>
public sealed class PathPoint(Vector3 pos, Transform? trans = null)
{
    public PathPoint? ParentPoint;

    /// <summary>The whole way through this place: what lies behind, and what may lie ahead.</summary>
    public float ValF;

    /// <summary>How long the way from the start to this place is.</summary>
    public float ValG;

    /// <summary>How far the target is in a straight line.</summary>
    public float ValH;
    public Vector3 Pos = pos;

    /// <summary>The way point of the stage that lies here; null at both ends of a path.</summary>
    public Transform? Trans = trans;

    /// <summary>It was found, but the search has not gone on from here yet.</summary>
    internal bool IsOpen;

    /// <summary>The target is known to lie behind a wall.</summary>
    internal bool IsBlocked;

    public PathPoint(Transform trans) : this(trans.Position, trans) { }

    public void CalcF() => ValF = ValG + ValH;
}
