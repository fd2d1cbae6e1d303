using System.Numerics;
using Zvk.Engine.Templates;

namespace Zvk.Widgets;

/// <summary>
/// Anchors one side of a rectangle: to the fraction <see cref="relative"/> between two opposite sides of the target (0 is left or bottom, 1
/// is right or top), plus <see cref="absolute"/> units.
/// </summary>
[OwnedData]
public sealed class AnchorSide
{
    /// <summary>The object that the side follows. Without a widget or panel its position counts as a point.</summary>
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

    /// <summary>
    /// The coordinate of the side in the space of <paramref name="parent"/>; <paramref name="axis"/> is 0 for x, 1 for y.
    /// </summary>
    internal float Locate(Transform? parent, int axis)
    {
        var transform = target!.Transform;
        if (rectangle is not { } followed)
            return ToLocal(parent, transform.Position)[axis] + absolute;
        var box = followed.Box;
        var centre = box.Centre;
        var (low, high) = axis == 0
            ? (new Vector2(box.X, centre.Y), new Vector2(box.Right, centre.Y))
            : (new Vector2(centre.X, box.Y), new Vector2(centre.X, box.Top));
        var point = Vector2.Lerp(low, high, relative);
        return ToLocal(parent, transform.ToWorld(new(point, 0)))[axis] + absolute;
    }

    private static Vector3 ToLocal(Transform? parent, Vector3 point) => parent?.ToLocal(point) ?? point;
}
