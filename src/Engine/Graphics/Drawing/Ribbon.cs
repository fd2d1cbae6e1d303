using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>A band through points that always faces the camera.</summary>
internal sealed class Ribbon
{
    private readonly record struct Edge(Vector3 Left, Vector3 Right, float U, Color32 Color);

    private readonly QuadBatch _quads = new() { InWorld = true };
    private readonly List<(Vector3 Position, float Width, Color Color)> _points = [];

    public void Clear() => _points.Clear();

    /// <summary>Adds a point in world space.</summary>
    public void Add(Vector3 position, float width, Color color)
    {
        // A point at the same position is left out, since there is no direction between the two.
        if (_points.Count == 0 || !_points[^1].Position.Near(position))
            _points.Add((position, width, color));
    }

    /// <param name="tile">The length that one texture covers; 0 stretches it over the whole.</param>
    public void Draw(Renderer renderer, DrawList list, float tile)
    {
        _quads.Clear();
        if (_points.Count < 2)
            return;
        var length = tile;
        if (tile <= 0)
        {
            for (var i = 1; i < _points.Count; i++)
                length += Vector3.Distance(_points[i - 1].Position, _points[i].Position);
        }
        var done = 0f;
        var corners = _quads.Add(_points.Count - 1);
        var last = EdgeAt(0, list, 0);
        for (var i = 1; i < _points.Count; i++)
        {
            done += Vector3.Distance(_points[i - 1].Position, _points[i].Position);
            var edge = EdgeAt(i, list, done / length);
            var quad = corners[(i * 4 - 4)..];
            quad[0] = new(last.Right, new(last.U, 0), last.Color);
            quad[1] = new(last.Left, new(last.U, 1), last.Color);
            quad[2] = new(edge.Left, new(edge.U, 1), edge.Color);
            quad[3] = new(edge.Right, new(edge.U, 0), edge.Color);
            last = edge;
        }
        list.Add(renderer, _quads);
    }

    private Edge EdgeAt(int index, DrawList list, float u)
    {
        var (position, width, color) = _points[index];
        var directionIn = index == 0 ? default : Vector3.Normalize(position - _points[index - 1].Position);
        var directionOut = index == _points.Count - 1 ? default : Vector3.Normalize(_points[index + 1].Position - position);
        var along = directionIn + directionOut;
        var sideways = Vector3.Cross(list.Towards(position), along);
        // Seen exactly along its direction, a band has no width.
        var half = sideways.LengthSquared() < 1e-8f ? Vector3.Zero : Vector3.Normalize(sideways) * width / 2;
        // In a bend the edge is diagonal, and must be longer for the band to keep its width: up to 2.5 times.
        if (directionIn != default && directionOut != default)
            half /= Math.Max(along.Length() / 2, 0.4f);
        return new(position + half, position - half, u, color);
    }
}
