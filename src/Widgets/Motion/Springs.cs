using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Widgets.Layout;

namespace Zvk.Widgets.Motion;

/// <summary>Pulls something to a place, fast at first, and switches itself off there.</summary>
public abstract class Spring : Component
{
    public Vector3 target;

    /// <summary>How hard it pulls: at 10, a tenth of a second covers two thirds of the way.</summary>
    public float strength = 10;

    public bool ignoreTimeScale = true;

    public CallbackList onFinished = new();

    protected abstract Vector3 Place { get; set; }

    /// <summary>Within this distance the place counts as reached.</summary>
    protected abstract float Slack { get; }

    protected override void BaseFrame()
    {
        var passed = ignoreTimeScale ? RealTime.deltaTime : Clock.Delta;
        var left = (target - Place) * MathF.Exp(-strength * passed);
        var arrived = left.Length() < Slack;
        Place = arrived ? target : target - left;
        if (!arrived)
            return;
        Enabled = false;
        onFinished.Run();
    }

    private protected static T Begin<T>(SceneObject place, Vector3 target, float strength) where T : Spring, new()
    {
        var spring = place.GetOrAdd<T>();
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

    /// <summary>Sends the object there; calling it again changes the target.</summary>
    public static SpringPosition Begin(SceneObject place, Vector3 target, float strength = 10) => Begin<SpringPosition>(place, target, strength);
}

/// <summary>Scrolls a panel: it moves one way and its clip area the other.</summary>
public sealed class SpringPanel : Spring
{
    protected override Vector3 Place
    {
        get => Transform.LocalPosition;
        set
        {
            var way = value - Transform.LocalPosition;
            if (Get<ScrollView>() is { } view)
                view.Move(way);
            else if (Get<Panel>() is { } panel)
                (Transform.LocalPosition, panel.clipOffset) = (value, panel.clipOffset - new Vector2(way.X, way.Y));
        }
    }

    protected override float Slack => 0.5f;

    /// <summary>Sends the panel there; calling it again changes the target.</summary>
    public static SpringPanel Begin(SceneObject place, Vector3 target, float strength = 10) => Begin<SpringPanel>(place, target, strength);

    /// <summary>Leaves the panel where it is.</summary>
    public static void Stop(SceneObject place)
    {
        if (place.Get<SpringPanel>() is { } spring)
            spring.Enabled = false;
    }
}
