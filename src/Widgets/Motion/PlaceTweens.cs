using System.Numerics;
using Zvk.Engine.Templates;

namespace Zvk.Widgets.Motion;

public sealed class TweenPosition : Tween<Vector3>
{
    /// <summary>Tweens the world position instead of the local one.</summary>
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

/// <summary>Tweens Euler angles in degrees, so that more than a full turn is possible.</summary>
public sealed class TweenRotation : Tween<Vector3>
{
    [Momentary]
    public override Vector3 value { get => Transform.LocalEuler; set => Transform.LocalEuler = value; }

    protected override Vector3 Mix(float part) => from + (to - from) * part;
}

/// <summary>Moves, turns and scales its object from the pose of one object to that of another.</summary>
public sealed class TweenTransform : Tween
{
    /// <summary>Null for the pose of this object when the tween starts.</summary>
    public SceneObject? from;

    public SceneObject? to;

    /// <summary>Makes <see cref="to"/> the parent of the object at the end.</summary>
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
