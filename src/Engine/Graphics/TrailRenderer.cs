using System.Numerics;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>The way its object came, fading out behind it.</summary>
public sealed class TrailRenderer : Renderer
{
    private readonly record struct Print(Vector3 Place, float Time);

    private readonly Ribbon _ribbon = new();
    private readonly List<Print> _prints = [];
    private float _now;
    private float _opacity = 1;
    private float _fade;

    /// <summary>Seconds until a place that was passed is forgotten.</summary>
    public float Time { get; set; } = 0.5f;

    /// <summary>Whether the object leaves a trail now. What is there already goes on fading.</summary>
    public bool Emitting { get; set; } = true;

    /// <summary>Shorter ways are not noted.</summary>
    public float Step { get; set; } = 0.05f;

    /// <summary>In units.</summary>
    public float Width { get; set; } = 0.2f;

    /// <summary>Factors on the width from the object to the end; empty for one that runs to a point.</summary>
    public AnimationCurve WidthAlong { get; set; } = new();

    /// <summary>From the object to the end; empty for white that fades out.</summary>
    public Gradient Colors { get; set; } = new();

    /// <summary>Forgets the way so far: call it after moving the object elsewhere.</summary>
    public void Clear() => _prints.Clear();

    /// <summary>Starts anew with this life, appearing over some seconds.</summary>
    public void Begin(float time, float fadeIn = 0)
    {
        Clear();
        Time = time;
        Emitting = true;
        (_opacity, _fade) = fadeIn > 0 ? (0, 1 / fadeIn) : (1, 0);
    }

    /// <summary>Leaves no more trail and lets the rest vanish over some seconds.</summary>
    public void End(float fadeOut = 0)
    {
        Emitting = false;
        if (fadeOut > 0)
            _fade = -1 / fadeOut;
        else
            Clear();
    }

    protected override void OnLateFrame()
    {
        _now += Clock.Delta;
        _opacity = Math.Clamp(_opacity + _fade * Clock.Delta, 0, 1);
        var gone = 0;
        while (gone < _prints.Count && _now - _prints[gone].Time >= Time)
            gone++;
        _prints.RemoveRange(0, gone);
        if (Emitting && (_prints.Count == 0 || Vector3.Distance(_prints[^1].Place, Transform.Position) >= Step))
            _prints.Add(new(Transform.Position, _now));
    }

    protected internal override void Draw(DrawList list)
    {
        if (_prints.Count == 0 || _opacity <= 0)
            return;
        _ribbon.Clear();
        if (Emitting)
            Add(new(Transform.Position, _now));
        for (var i = _prints.Count - 1; i >= 0; i--)
            Add(_prints[i]);
        _ribbon.Draw(this, list, tile: 0);
    }

    private void Add(Print print)
    {
        var age = Math.Clamp((_now - print.Time) / Time, 0, 1);
        var color = Colors.Colors.Count == 0 ? new Color(1, 1, 1, 1 - age) : Colors.Evaluate(age);
        var width = WidthAlong.Keys.Count == 0 ? 1 - age : WidthAlong.Evaluate(age);
        _ribbon.Add(print.Place, Width * width, color with { A = color.A * _opacity });
    }
}
