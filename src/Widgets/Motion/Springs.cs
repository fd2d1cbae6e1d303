using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Widgets.Layout;

namespace Zvk.Widgets.Motion;

/// <summary>Moves something to a target, fast at first, and disables itself there.</summary>
public abstract class Spring : Component
{
    public Vector3 target;

    /// <summary>How fast it moves: at 10, it covers two thirds of the distance in a tenth of a second.</summary>
    public float strength = 10;

    public bool ignoreTimeScale = true;

    public CallbackList onFinished = new();

    protected abstract Vector3 Place { get; set; }

    /// <summary>The distance at which the target counts as reached.</summary>
    protected abstract float Slack { get; }

    protected override void BaseFrame()
    {
        var seconds = ignoreTimeScale ? RealTime.deltaTime : Clock.Delta;
        var remaining = (target - Place) * MathF.Exp(-strength * seconds);
        var arrived = remaining.Length() < Slack;
        Place = arrived ? target : target - remaining;
        if (!arrived)
            return;
        Enabled = false;
        onFinished.Run();
    }

    private protected static T Begin<T>(SceneObject obj, Vector3 target, float strength) where T : Spring, new()
    {
        var spring = obj.GetOrAdd<T>();
        spring.target = target;
        spring.strength = strength;
        spring.Enabled = true;
        return spring;
    }
}

public sealed class SpringPosition : Spring
{
    public bool worldSpace;

    protected override Vector3 Place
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

    protected override float Slack => worldSpace ? 0.001f : 0.5f;

    /// <summary>Moves the object to the target. Calling it again changes the target.</summary>
    public static SpringPosition Begin(SceneObject obj, Vector3 target, float strength = 10) => Begin<SpringPosition>(obj, target, strength);
}

/// <summary>Scrolls a panel: the panel moves to the target, and its clip area the opposite way.</summary>
public sealed class SpringPanel : Spring
{
    protected override Vector3 Place
    {
        get => Transform.LocalPosition;
        set
        {
            var delta = value - Transform.LocalPosition;
            if (Get<ScrollView>() is { } view)
                view.Move(delta);
            else if (Get<Panel>() is { } panel)
                (Transform.LocalPosition, panel.clipOffset) = (value, panel.clipOffset - new Vector2(delta.X, delta.Y));
        }
    }

    protected override float Slack => 0.5f;

    /// <summary>Scrolls the panel until it is at the target. Calling it again changes the target.</summary>
    public static SpringPanel Begin(SceneObject panel, Vector3 target, float strength = 10) => Begin<SpringPanel>(panel, target, strength);

    /// <summary>Stops the movement where the panel is.</summary>
    public static void Stop(SceneObject panel)
    {
        if (panel.Get<SpringPanel>() is { } spring)
            spring.Enabled = false;
    }
}
