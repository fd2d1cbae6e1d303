using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Animation;

/// <summary>
/// Moves its object to and fro around its initial pose: boats that roll, clouds that drift, lamps that glow. Each property is a sine
/// wave: its amplitude, its period in seconds, and its phase as a fraction of the period.
/// </summary>
public sealed class Swing : Component
{
    private Pose _rest;
    private Renderer? _renderer;

    public Vector3 MoveX { get; set; }
    public Vector3 MoveY { get; set; }

    /// <summary>Rotation in the picture's plane; the amplitude is in degrees.</summary>
    public Vector3 Turn { get; set; }

    /// <summary>The amplitude is a fraction of the width: 0.04 makes the object up to 4 % wider and narrower.</summary>
    public Vector3 Width { get; set; }
    public Vector3 Height { get; set; }

    /// <summary>The opacity at the start of a period, that in the middle of it, the period in seconds, and the phase.</summary>
    public Vector4 Opacity { get; set; }

    /// <summary>The point about which the object turns and stretches, in its own space.</summary>
    public Vector2 About { get; set; }

    // Whoever has made the object has put it in its place by now.
    protected override void OnStart()
    {
        _rest = Transform.LocalPose;
        _renderer = Get<Renderer>();
    }

    protected override void OnFrame()
    {
        var scale = _rest.Scale * new Vector3(1 + Wave(Width), 1 + Wave(Height), 1);
        var rotation = _rest.Rotation * Angles.FromEuler(0, 0, Wave(Turn));
        var about = new Vector3(About, 0);
        var shift = Vector3.Transform(about * _rest.Scale, _rest.Rotation) - Vector3.Transform(about * scale, rotation);
        Transform.LocalPose = new(_rest.Position + shift + new Vector3(Wave(MoveX), Wave(MoveY), 0), rotation, scale);
        if (_renderer is not null && Opacity.Z > 0)
            _renderer.Opacity = float.Lerp(Opacity.X, Opacity.Y, (1 - MathF.Cos(Angle(Opacity.Z, Opacity.W))) / 2);
    }

    private static float Wave(Vector3 wave) => wave.Y > 0 ? wave.X * MathF.Sin(Angle(wave.Y, wave.Z)) : 0;

    private static float Angle(float seconds, float phase)
    {
        // Computed as a double: a float is too coarse for a game that has run for some days, which would jerk.
        var periods = Clock.ExactTime / seconds + phase;
        return MathF.Tau * (float)(periods - Math.Floor(periods));
    }
}
