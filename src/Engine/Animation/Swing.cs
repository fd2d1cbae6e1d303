using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Animation;

/// <summary>
/// Keeps its object moving to and fro around where it stands: boats that roll, clouds that drift, lamps that glow. Each
/// movement is a sine: how far to either side, the seconds of a round, and which part of the round it begins with.
/// </summary>
public sealed class Swing : Component
{
    private Pose _rest;
    private Renderer? _renderer;

    public Vector3 MoveX { get; set; }
    public Vector3 MoveY { get; set; }

    /// <summary>In degrees.</summary>
    public Vector3 Turn { get; set; }

    /// <summary>A share of the width: 0.04 makes it 4 % wider and narrower.</summary>
    public Vector3 Width { get; set; }
    public Vector3 Height { get; set; }

    /// <summary>The opacity that a round begins with, the one in the middle of it, then seconds and beginning.</summary>
    public Vector4 Opacity { get; set; }

    /// <summary>The place on the object, in its own space, about which it turns and stretches.</summary>
    public Vector2 About { get; set; }

    protected override void OnCreated()
    {
        _rest = Transform.LocalPose;
        _renderer = Get<Renderer>();
    }

    protected override void OnFrame()
    {
        var scale = _rest.Scale * new Vector3(1 + At(Width), 1 + At(Height), 1);
        var rotation = _rest.Rotation * Angles.FromEuler(0, 0, At(Turn));
        var about = new Vector3(About, 0);
        var held = Vector3.Transform(about * _rest.Scale, _rest.Rotation) - Vector3.Transform(about * scale, rotation);
        Transform.LocalPose = new(_rest.Position + held + new Vector3(At(MoveX), At(MoveY), 0), rotation, scale);
        if (_renderer is not null && Opacity.Z > 0)
            _renderer.Opacity = float.Lerp(Opacity.X, Opacity.Y, (1 - MathF.Cos(Round(Opacity.Z, Opacity.W))) / 2);
    }

    private static float At(Vector3 wave) => wave.Y > 0 ? wave.X * MathF.Sin(Round(wave.Y, wave.Z)) : 0;

    private static float Round(float seconds, float begun) => MathF.Tau * (Clock.Time / seconds + begun);
}
