using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Editors;

/// <summary>
/// Thin lines that editors draw for their authors. They are drawn again in each frame, between <see cref="Begin"/> and <see cref="End"/>.
/// </summary>
public sealed class HelpLines : Component
{
    private const int CirclePoints = 24;

    /// <summary>The corners of a box, from −1 to 1, in an order that passes each of its edges.</summary>
    private static readonly Vector3[] _boxPath =
    [
        new(-1, -1, -1), new(1, -1, -1), new(1, 1, -1), new(-1, 1, -1), new(-1, -1, -1),
        new(-1, -1, 1), new(1, -1, 1), new(1, 1, 1), new(-1, 1, 1), new(-1, -1, 1),
        new(-1, 1, 1), new(-1, 1, -1), new(1, 1, -1), new(1, 1, 1), new(1, -1, 1), new(1, -1, -1),
    ];

    private readonly List<LineRenderer> _lines = [];
    private int _used;

    /// <summary>The colour of the lines that are drawn after it is set.</summary>
    public Color Color { get; set; } = Color.White;

    public float Width { get; set; } = 0.04f;

    public string SortingLayer { get; set; } = "Default";

    public void Begin() => _used = 0;

    public void Line(Vector3 from, Vector3 to)
    {
        var line = NextLine(2);
        line.SetPosition(0, from);
        line.SetPosition(1, to);
    }

    /// <summary>Draws a box whose edges are parallel to the axes.</summary>
    public void Box(Vector3 centre, Vector3 size)
    {
        var line = NextLine(_boxPath.Length);
        for (var i = 0; i < _boxPath.Length; i++)
            line.SetPosition(i, centre + _boxPath[i] * size / 2);
    }

    /// <summary>Drawn as three circles.</summary>
    public void Ball(Vector3 centre, float radius)
    {
        Circle(centre, new(radius, 0, 0), new(0, radius, 0));
        Circle(centre, new(radius, 0, 0), new(0, 0, radius));
        Circle(centre, new(0, radius, 0), new(0, 0, radius));
    }

    public void End()
    {
        for (var i = _used; i < _lines.Count; i++)
            _lines[i].Enabled = false;
    }

    private void Circle(Vector3 centre, Vector3 across, Vector3 along)
    {
        var line = NextLine(CirclePoints + 1);
        for (var i = 0; i <= CirclePoints; i++)
        {
            var (sine, cosine) = MathF.SinCos(i * MathF.Tau / CirclePoints);
            line.SetPosition(i, centre + across * cosine + along * sine);
        }
    }

    private LineRenderer NextLine(int points)
    {
        if (_used == _lines.Count)
            _lines.Add(new SceneObject("Line", Owner) { Layer = Owner.Layer }.Add<LineRenderer>(line => (line.Width, line.SortingLayer) = (Width, SortingLayer)));
        var line = _lines[_used++];
        line.Enabled = true;
        line.VertexCount = points;
        line.Colors = new(Color);
        return line;
    }
}
