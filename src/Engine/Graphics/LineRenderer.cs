using System.Numerics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>Draws a line through points, which always faces the camera.</summary>
public sealed class LineRenderer : Renderer
{
    private readonly Ribbon _ribbon = new();

    public List<Vector3> Positions { get; set; } = [];

    /// <summary>Setting it removes points from the end, or adds points at the origin.</summary>
    public int VertexCount
    {
        get => Positions.Count;
        set
        {
            while (Positions.Count < value)
                Positions.Add(default);
            Positions.RemoveRange(value, Positions.Count - value);
        }
    }

    /// <summary>Whether the positions are in world space, not in the object's own.</summary>
    public bool InWorld { get; set; } = true;

    /// <summary>In units.</summary>
    public float Width { get; set; } = 0.1f;

    public Gradient Colors { get; set; } = new();

    /// <summary>The length that one texture covers; 0 stretches it over the whole line.</summary>
    public float Tile { get; set; }

    public void SetPosition(int index, Vector3 position) => Positions[index] = position;

    protected internal override void Draw(DrawList list)
    {
        _ribbon.Clear();
        for (var i = 0; i < Positions.Count; i++)
        {
            var along = Positions.Count < 2 ? 0 : i / (Positions.Count - 1f);
            _ribbon.Add(PointAt(i), Width, Colors.Evaluate(along));
        }
        _ribbon.Draw(this, list, Tile);
    }

    private Vector3 PointAt(int index) => InWorld ? Positions[index] : Transform.ToWorld(Positions[index]);
}
