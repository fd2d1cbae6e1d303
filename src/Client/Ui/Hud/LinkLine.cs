using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Hud;

/// <summary>
/// Draws a smooth line from object to object with the line renderer on its own object. A path between two objects begins at the
/// origin, so this object has to stand at the first one, with a line renderer in local space.
/// </summary>
public sealed class LinkLine : Component
{
    private const int SamplesPerPoint = 20;

    /// <summary>How far the connector runs past the second object.</summary>
    private const float Overrun = 50;

    public List<Transform> m_targets = [];

    /// <summary>True: the line goes through all targets. False: it leads around from the first to the second.</summary>
    public bool m_useFixedTransform;

    /// <summary>How many points of the line are drawn for each point of the path. Every drawing resets it.</summary>
    public int SmoothSens = SamplesPerPoint;

    /// <summary>How many points an elliptic path has.</summary>
    public int m_precision = 5;

    // The half-width of an ellipse: the factor by which the height counts for it, and its limits.
    public float param1 = 0.38f;
    public int maxA = 500;
    public int minA = 100;

    /// <summary>The line begins and ends exactly where the path does.</summary>
    public bool fixBeginEnd = true;

    private Vector3[] _path = [];
    private Vector3[] _controls = [];
    private Vector3 _lastFrom;
    private Vector3 _lastTo;

    /// <summary>Sets a path that leads to the right past the second point, and back to it.</summary>
    public void SetPathsAsRect(Vector3 pp1, Vector3 pp2)
    {
        var offset = Remember(pp1, pp2);
        _path = [new(0, 0, pp1.Z), new(offset.X + Overrun, 0, 0), new(offset.X + Overrun, offset.Y, 0), new(offset.X, offset.Y, pp2.Z)];
    }

    /// <summary>Sets a path along an arc of an ellipse. If none leads through both points, the path stays as it was.</summary>
    public void SetPathsAsOval(Vector3 pp1, Vector3 pp2)
    {
        var offset = Remember(pp1, pp2);
        var a = MathF.Min(maxA, MathF.Max(minA, offset.X + offset.Y * param1));
        if (m_precision <= 2)
        {
            GameDebug.LogWarning("LinkLine", "Precision is less than 2");
            return;
        }
        if (offset.X == 0 || offset.Y == 0 || MathF.Abs(offset.X) > MathF.Abs(a))
        {
            GameDebug.LogWarning("LinkLine", $"No ellipse leads from {pp1} to {pp2}");
            return;
        }
        var sine = Math.Sqrt(1 - Math.Pow(offset.X / a, 2));
        var b = offset.Y / (sine - 1);
        var distance = Math.Sqrt(offset.X * offset.X + Math.Pow(offset.Y + b, 2));
        var cosine = b * (offset.Y + b) / (Math.Abs(b) * distance);
        var range = (1 - cosine) * 0.5;
        var path = new Vector3[m_precision];
        for (var i = 0; i < path.Length; i++)
        {
            var angle = Math.PI / 2 - Math.PI * range * i / path.Length;
            path[i] = new((float)(Math.Cos(angle) * a), (float)(Math.Sin(angle) * b - b), 0);
        }
        _path = path;
        GameDebug.LogWarning($"sinTheta : {sine}", "");
        GameDebug.LogWarning($"a:{a},b:{b}", "");
        GameDebug.LogWarning($"cx : 0, cy : {-b}", "");
        GameDebug.LogWarning($"distance A : {Math.Abs(b)}, distance B : {distance}", "");
        GameDebug.LogWarning($"PI range : {range}, CosTheta : {cosine}", "");
        foreach (var point in path)
            GameDebug.LogWarning("paths", point);
    }

    /// <summary>Draws a curve through the points of a path.</summary>
    public void DrawPathHelper(Vector3[]? path)
    {
        if (path is not { Length: >= 2 } || Get<LineRenderer>() is not { } line)
            return;
        if (_controls.Length != path.Length + 2)
            _controls = new Vector3[path.Length + 2];
        AddEndPoints(path, _controls);
        SmoothSens = SamplesPerPoint;
        var last = SmoothSens * path.Length;
        line.VertexCount = last + 1;
        for (var i = 0; i <= last; i++)
            line.SetPosition(i, Interp(_controls, (float)i / last));
        if (!fixBeginEnd)
            return;
        line.SetPosition(0, path[0]);
        line.SetPosition(last, path[^1]);
    }

    /// <summary>Returns the path with one more point at each end, which the curve needs.</summary>
    public Vector3[] PathControlPointGenerator(Vector3[] path)
    {
        var points = new Vector3[path.Length + 2];
        AddEndPoints(path, points);
        return points;
    }

    /// <summary>The point on the curve at <paramref name="t"/>, from 0 at its beginning to 1 at its end.</summary>
    public Vector3 Interp(Vector3[] pts, float t)
    {
        var sections = pts.Length - 3;
        var at = t * sections;
        var i = Math.Min((int)MathF.Floor(at), sections - 1);
        var u = at - i;
        var (a, b, c, d) = (pts[i], pts[i + 1], pts[i + 2], pts[i + 3]);
        return 0.5f * ((-a + 3 * b - 3 * c + d) * (u * u * u) + (2 * a - 5 * b + 4 * c - d) * (u * u) + (c - a) * u + 2 * b);
    }

    protected override void OnFrame()
    {
        if (m_useFixedTransform)
        {
            if (_path.Length != m_targets.Count)
                _path = new Vector3[m_targets.Count];
            for (var i = 0; i < _path.Length; i++)
                _path[i] = m_targets[i].LocalPosition;
        }
        else if (m_targets is [var first, var second, ..] && HasMoved(first.LocalPosition, second.LocalPosition))
        {
            SetPathsAsRect(first.LocalPosition, second.LocalPosition);
        }
        DrawPathHelper(_path);
    }

    private static void AddEndPoints(Vector3[] path, Vector3[] points)
    {
        path.CopyTo(points, 1);
        // A closed path continues at its other end.
        var isClosed = path[0] == path[^1];
        points[0] = isClosed ? path[^2] : 2 * path[0] - path[1];
        points[^1] = isClosed ? path[1] : 2 * path[^1] - path[^2];
    }

    private bool HasMoved(Vector3 from, Vector3 to) =>
        from.X != _lastFrom.X || from.Y != _lastFrom.Y || to.X != _lastTo.X || to.Y != _lastTo.Y;

    private Vector3 Remember(Vector3 from, Vector3 to)
    {
        (_lastFrom, _lastTo) = (from, to);
        return to - from;
    }
}
