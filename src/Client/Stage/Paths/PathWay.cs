using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Stage.Paths;

/// <summary>
/// Finds paths around the walls of a stage, from one way point below this object to the next. All way points are moved to the height of the
/// highest.
/// </summary>
public sealed class PathWay : SingletonBehaviour<PathWay>
{
    private const string Tag = "PathWay";

    /// <summary>A path never starts with a way point that is farther away than this.</summary>
    private const float Farthest = 9999;

    private readonly List<Transform> _wayPoints = [];

    // The state of the current search. The open points are sorted, the one with the shortest estimated path first.
    private readonly List<PathPoint> _open = [];
    private readonly Dictionary<Vector3, PathPoint> _known = [];
    private float _height = -Farthest;
    private int _walls;

    /// <summary>The corners of a path from one place to another, the target last. Empty when there is no path.</summary>
    /// <param name="mustFind">Warn when there is no path.</param>
    public List<Vector3> GetPathList(Vector3 selfpos, Vector3 targetPos, bool mustFind)
    {
        var begin = new PathPoint(selfpos with { Y = _height });
        var end = new PathPoint(targetPos with { Y = _height });
        if (FindEntry(begin.Pos) is not { } entry)
            return [];
        var first = new PathPoint(entry) { ParentPoint = begin };
        _open.Add(first);
        _known[first.Pos] = first;
        while (_open.Count > 0 && !CanReach(end))
            Expand(end);
        OptimizePathEnd(end);
        OptimizePathBegin(end, first, begin);
        _open.Clear();
        _known.Clear();
        return GeneratePathList(end, mustFind);
    }

    /// <summary>Whether there is a wall between two places.</summary>
    public bool CanRayCast(Vector3 begin, Vector3 end)
    {
        var toEnd = end - begin;
        var length = toEnd.Length();
        return length > 0 && Space.Ray(begin, toEnd, length, _walls, out _);
    }

    /// <summary>Collects the way points, and moves them all to one height.</summary>
    public void BuildWayPointList()
    {
        _wayPoints.Clear();
        foreach (var child in Owner.Children)
        {
            _wayPoints.Add(child.Transform);
            _height = Math.Max(_height, child.Transform.Position.Y);
        }
        foreach (var point in _wayPoints)
            point.Position = point.Position with { Y = _height };
    }

    protected override void InitSingleton()
    {
        BuildWayPointList();
        _walls = 1 << LoaderScene.g_SceneWallMask;
    }

    protected override void OnFrame()
    {
        if (!GameGlobal.g_EditMode)
            return;
        BuildWayPointList();
        TidyLinks();
    }

    /// <summary>For the editors: removes links to way points that are gone, and lets each link lead back too.</summary>
    private void TidyLinks()
    {
        foreach (var point in _wayPoints)
        {
            if (point.Owner.Get<WayPoint>() is not { } own)
                continue;
            if (Array.Exists(own.mNearbyPointList, static near => !near.IsAlive()))
                own.mNearbyPointList = Array.FindAll(own.mNearbyPointList, static near => near.IsAlive());
            foreach (var near in own.mNearbyPointList)
            {
                if (near?.Owner.Get<WayPoint>() is { } other && Array.IndexOf(other.mNearbyPointList, point) < 0)
                    other.mNearbyPointList = [.. other.mNearbyPointList, point];
            }
        }
    }

    /// <summary>The nearest way point without a wall in between. Of equally near ones the first counts.</summary>
    private Transform? FindEntry(Vector3 from)
    {
        Transform? best = null;
        var nearest = Farthest;
        foreach (var point in _wayPoints)
        {
            var distance = Vector3.Distance(from, point.Position);
            if (distance < nearest && !CanRayCast(from, point.Position))
                (best, nearest) = (point, distance);
        }
        return best;
    }

    /// <summary>
    /// Whether there is no wall between the target and one of the open points, which then comes before it. Each point is only checked once.
    /// </summary>
    private bool CanReach(PathPoint end)
    {
        foreach (var point in _open)
        {
            if (!Sees(point, end))
                continue;
            end.ParentPoint = point;
            return true;
        }
        return false;
    }

    private bool Sees(PathPoint point, PathPoint end)
    {
        point.IsBlocked = point.IsBlocked || CanRayCast(point.Pos, end.Pos);
        return !point.IsBlocked;
    }

    private void Expand(PathPoint end)
    {
        var current = _open[0];
        _open.RemoveAt(0);
        current.IsOpen = false;
        foreach (var near in current.Trans!.Owner.Get<WayPoint>()?.mNearbyPointList ?? [])
        {
            // Links may be left over from points that are gone.
            if (!near.IsAlive() || near.Owner.Get<WayPoint>() is null)
                continue;
            if (!_known.TryGetValue(near.Position, out var neighbour))
                NotFoundPoint(current, end, new(near));
            else if (neighbour.IsOpen)
                FoundPoint(current, neighbour);
        }
    }

    private void NotFoundPoint(PathPoint current, PathPoint end, PathPoint neighbour)
    {
        neighbour.ParentPoint = current;
        neighbour.ValG = current.ValG + Vector3.Distance(current.Pos, neighbour.Pos);
        neighbour.ValH = Vector3.Distance(end.Pos, neighbour.Pos);
        neighbour.CalcF();
        neighbour.IsOpen = true;
        _known[neighbour.Pos] = neighbour;
        AddToOpenList(neighbour);
    }

    /// <summary>Lets the path to a known point lead through the current one, if that makes it shorter.</summary>
    private void FoundPoint(PathPoint current, PathPoint neighbour)
    {
        var length = current.ValG + Vector3.Distance(current.Pos, neighbour.Pos);
        if (length >= neighbour.ValG)
            return;
        _open.Remove(neighbour);
        neighbour.ParentPoint = current;
        neighbour.ValG = length;
        neighbour.CalcF();
        AddToOpenList(neighbour);
    }

    /// <summary>Inserts a point by its estimated path. Of equal ones the newest comes first.</summary>
    private void AddToOpenList(PathPoint point)
    {
        var index = _open.FindIndex(other => other.ValF >= point.ValF);
        _open.Insert(index < 0 ? _open.Count : index, point);
    }

    /// <summary>Shortens the end of the path: the earliest point without a wall to the target comes right before it.</summary>
    private void OptimizePathEnd(PathPoint end)
    {
        for (var earlier = end.ParentPoint?.ParentPoint; earlier is not null && Sees(earlier, end); earlier = earlier.ParentPoint)
            end.ParentPoint = earlier;
    }

    /// <summary>
    /// Shortens the start of the path: leaves out the first way point if there is no wall between the start and the second one.
    /// </summary>
    private void OptimizePathBegin(PathPoint end, PathPoint first, PathPoint begin)
    {
        var second = end;
        while (second is not null && second.ParentPoint != first)
            second = second.ParentPoint;
        if (second is not null && !CanRayCast(begin.Pos, second.Pos))
            second.ParentPoint = begin;
    }

    private List<Vector3> GeneratePathList(PathPoint end, bool mustFind)
    {
        var path = new List<Vector3>();
        if (end.ParentPoint is null && mustFind)
            GameDebug.LogWarning(Tag, "not path?");
        // The start itself isn't part of the path.
        for (var point = end; point.ParentPoint is not null; point = point.ParentPoint)
            path.Add(point.Pos);
        path.Reverse();
        for (var i = 1; i < path.Count; i++)
        {
            if (!CanRayCast(path[i - 1], path[i]))
                continue;
            GameDebug.Log(Tag, "can run here");
            return [];
        }
        return path;
    }
}
