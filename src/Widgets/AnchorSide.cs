using System.Numerics;
using Zvk.Engine.Templates;

namespace Zvk.Widgets;

/// <summary>
/// What one side of a rectangle follows: a place between two opposite sides of the target (0 left or bottom, 1 right or top),
/// and a distance from there.
/// </summary>
[OwnedData]
public sealed class AnchorSide
{
    /// <summary>The object followed. One without a widget or panel is followed as a point.</summary>
    public SceneObject? target;

    public float relative;
    public int absolute;

    /// <summary>The target's rectangle, if it has one.</summary>
    public WidgetRectangle? rectangle => target.Alive()?.Get<WidgetRectangle>();

    public void Set(SceneObject? newTarget, float newRelative, int newAbsolute)
    {
        target = newTarget;
        relative = newRelative;
        absolute = newAbsolute;
    }

    /// <summary>Where the side lies in the space of <paramref name="parent"/>; <paramref name="axis"/> is 0 for x, 1 for y.</summary>
    internal float Locate(Transform? parent, int axis)
    {
        var place = target!.Transform;
        if (rectangle is not { } followed)
            return ToLocal(parent, place.Position)[axis] + absolute;
        var box = followed.Box;
        var middle = box.Centre;
        var (low, high) = axis == 0
            ? (new Vector2(box.X, middle.Y), new Vector2(box.Right, middle.Y))
            : (new Vector2(middle.X, box.Y), new Vector2(middle.X, box.Top));
        var point = Vector2.Lerp(low, high, relative);
        return ToLocal(parent, place.ToWorld(new(point, 0)))[axis] + absolute;
    }

    private static Vector3 ToLocal(Transform? parent, Vector3 point) => parent?.ToLocal(point) ?? point;
}
