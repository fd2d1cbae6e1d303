using System.Numerics;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>Draws the path of its object as a trail that fades out behind it.</summary>
public sealed class TrailRenderer : Renderer
{
    private readonly record struct TrailPoint(Vector3 Position, float Time);

    private readonly Ribbon _ribbon = new();
    private readonly List<TrailPoint> _points = [];
    private float _clock;
    private float _opacity = 1;
    private float _fade;

    /// <summary>How long each point of the trail lasts, in seconds.</summary>
    public float Time { get; set; } = 0.5f;

    /// <summary>Whether the object leaves a trail now. What is there already goes on fading.</summary>
    public bool Emitting { get; set; } = true;

    /// <summary>The smallest distance between two points of the trail, in units.</summary>
    public float Step { get; set; } = 0.05f;

    /// <summary>In units.</summary>
    public float Width { get; set; } = 0.2f;

    /// <summary>Multiplies the width, from the object to the trail's end; empty for a trail that ends in a point.</summary>
    public AnimationCurve WidthAlong { get; set; } = new();

    /// <summary>From the object to the end; empty for white that fades out.</summary>
    public Gradient Colors { get; set; } = new();

    /// <summary>Removes the trail so far. Call it after moving the object elsewhere.</summary>
    public void Clear() => _points.Clear();

    /// <summary>Starts a new trail whose points last this long, and which may fade in over some seconds.</summary>
    public void Begin(float time, float fadeIn = 0)
    {
        Clear();
        Time = time;
        Emitting = true;
        (_opacity, _fade) = fadeIn > 0 ? (0, 1 / fadeIn) : (1, 0);
    }

    /// <summary>Ends the trail. The rest of it fades out over some seconds.</summary>
    public void End(float fadeOut = 0)
    {
        Emitting = false;
        if (fadeOut > 0)
            _fade = -1 / fadeOut;
        else
            Clear();
    }

    // It may be somewhere else when it is shown again.
    protected override void OnDisabled() => Clear();

    protected override void OnLateFrame()
    {
        _clock += Clock.Delta;
        _opacity = Math.Clamp(_opacity + _fade * Clock.Delta, 0, 1);
        var expired = 0;
        while (expired < _points.Count && _clock - _points[expired].Time >= Time)
            expired++;
        _points.RemoveRange(0, expired);
        if (Emitting && (_points.Count == 0 || Vector3.Distance(_points[^1].Position, Transform.Position) >= Step))
            _points.Add(new(Transform.Position, _clock));
    }

    protected internal override void Draw(DrawList list)
    {
        if (_points.Count == 0 || _opacity <= 0)
            return;
        _ribbon.Clear();
        if (Emitting)
            Add(new(Transform.Position, _clock));
        for (var i = _points.Count - 1; i >= 0; i--)
            Add(_points[i]);
        _ribbon.Draw(this, list, tile: 0);
    }

    private void Add(TrailPoint point)
    {
        var age = Math.Clamp((_clock - point.Time) / Time, 0, 1);
        var color = Colors.Colors.Count == 0 ? new Color(1, 1, 1, 1 - age) : Colors.Evaluate(age);
        var width = WidthAlong.Keys.Count == 0 ? 1 - age : WidthAlong.Evaluate(age);
        _ribbon.Add(point.Position, Width * width, color with { A = color.A * _opacity });
    }
}
