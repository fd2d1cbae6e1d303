using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Start;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Stage.Paths;

/// <summary>
/// Finds ways around the walls of a stage, along the way points below it. They all lie at one height, that of the highest.
/// </summary>
public sealed class PathWay : SingletonBehaviour<PathWay>
{
    private const string Tag = "PathWay";

    /// <summary>No way point is entered from farther away.</summary>
    private const float Farthest = 9999;

    private readonly List<Transform> _wayPoints = [];

    // Of the search of the moment. The open ones stand in order, the most promising first.
    private readonly List<PathPoint> _open = [];
    private readonly Dictionary<Vector3, PathPoint> _known = [];
    private float _height = -Farthest;
    private int _walls;

    /// <summary>The corners of a way from one place to the other, the target last; none when there is no way.</summary>
    /// <param name="mustFind">Warns when the search comes to nothing.</param>
    public List<Vector3> GetPathList(Vector3 selfpos, Vector3 targetPos, bool mustFind)
    {
        var begin = new PathPoint(selfpos with { Y = _height });
        var end = new PathPoint(targetPos with { Y = _height });
        if (FindEntry(begin.Pos) is not { } entry)
            return [];
        var start = new PathPoint(entry) { ParentPoint = begin };
        _open.Add(start);
        _known[start.Pos] = start;
        while (_open.Count > 0 && !CanReach(end))
            Expand(end);
        OptimizePathEnd(end);
        OptimizePathBegin(end, start, begin);
        _open.Clear();
        _known.Clear();
        return GeneratePathList(end, mustFind);
    }

    /// <summary>True when a wall stands between them.</summary>
    public bool CanRayCast(Vector3 begin, Vector3 end)
    {
        var way = end - begin;
        var length = way.Length();
        return length > 0 && Space.Ray(begin, way, length, _walls, out _);
    }

    /// <summary>Collects the way points and levels them.</summary>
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

    /// <summary>While authors push way points about, each link leads back too.</summary>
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

    /// <summary>The nearest way point in sight, of equally near ones the first.</summary>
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

    /// <summary>Whether an open point sees the target, which then hangs on it. Each one looks only once.</summary>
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

    /// <summary>A place that is known already may be nearer by way of the current one.</summary>
    private void FoundPoint(PathPoint current, PathPoint neighbour)
    {
        var way = current.ValG + Vector3.Distance(current.Pos, neighbour.Pos);
        if (way >= neighbour.ValG)
            return;
        _open.Remove(neighbour);
        neighbour.ParentPoint = current;
        neighbour.ValG = way;
        neighbour.CalcF();
        AddToOpenList(neighbour);
    }

    /// <summary>Of equally promising ones the newest comes first.</summary>
    private void AddToOpenList(PathPoint point)
    {
        var place = _open.FindIndex(other => other.ValF >= point.ValF);
        _open.Insert(place < 0 ? _open.Count : place, point);
    }

    /// <summary>The last stretch begins at the earliest point that still sees the target.</summary>
    private void OptimizePathEnd(PathPoint end)
    {
        for (var earlier = end.ParentPoint?.ParentPoint; earlier is not null && Sees(earlier, end); earlier = earlier.ParentPoint)
            end.ParentPoint = earlier;
    }

    /// <summary>Without the entry, when the second point can be seen from the beginning.</summary>
    private void OptimizePathBegin(PathPoint end, PathPoint start, PathPoint begin)
    {
        var second = end;
        while (second is not null && second.ParentPoint != start)
            second = second.ParentPoint;
        if (second is not null && !CanRayCast(begin.Pos, second.Pos))
            second.ParentPoint = begin;
    }

    private List<Vector3> GeneratePathList(PathPoint end, bool mustFind)
    {
        var way = new List<Vector3>();
        if (end.ParentPoint is null && mustFind)
            GameDebug.LogWarning(Tag, "not path?");
        // The place where it begins is left out.
        for (var point = end; point.ParentPoint is not null; point = point.ParentPoint)
            way.Add(point.Pos);
        way.Reverse();
        for (var i = 1; i < way.Count; i++)
        {
            if (!CanRayCast(way[i - 1], way[i]))
                continue;
            GameDebug.Log(Tag, "can run here");
            return [];
        }
        return way;
    }
}
