using System.Numerics;
using Zvk.Engine.Templates;

namespace Zvk.Widgets.Motion;

public sealed class TweenPosition : Tween<Vector3>
{
    /// <summary>Counts in the world instead of from the parent.</summary>
    public bool worldSpace;

    [Momentary]
    public override Vector3 value
    {
        get => worldSpace ? Transform.Position : Transform.LocalPosition;
        set
        {
            if (worldSpace)
                Transform.Position = value;
            else
                Transform.LocalPosition = value;
        }
    }

    protected override Vector3 Mix(float part) => from + (to - from) * part;
}

public sealed class TweenScale : Tween<Vector3>
{
    public TweenScale() => from = to = Vector3.One;

    [Momentary]
    public override Vector3 value { get => Transform.LocalScale; set => Transform.LocalScale = value; }

    protected override Vector3 Mix(float part) => from + (to - from) * part;
}

/// <summary>Turns by degrees, so that more than a full turn is possible.</summary>
public sealed class TweenRotation : Tween<Vector3>
{
    [Momentary]
    public override Vector3 value { get => Transform.LocalEuler; set => Transform.LocalEuler = value; }

    protected override Vector3 Mix(float part) => from + (to - from) * part;
}

/// <summary>From the place, facing and size of one object to those of another.</summary>
public sealed class TweenTransform : Tween
{
    /// <summary>Where it stands when it starts, if none is set.</summary>
    public SceneObject? from;

    public SceneObject? to;

    /// <summary>Puts the object below the one it goes to when it has arrived.</summary>
    public bool parentWhenFinished;

    private Pose? _start;

    protected override void Sample(float part)
    {
        if (!to.IsAlive())
            return;
        if (part == 0)
            _start = null;
        var start = from.IsAlive() ? from.Transform.WorldPose : _start ??= Transform.WorldPose;
        var end = to.Transform.WorldPose;
        Transform.WorldPose = new(
            start.Position + (end.Position - start.Position) * part,
            Quaternion.Slerp(start.Rotation, end.Rotation, part),
            start.Scale + (end.Scale - start.Scale) * part);
        if (parentWhenFinished && part >= 1)
            Owner.SetParent(to);
    }
}
