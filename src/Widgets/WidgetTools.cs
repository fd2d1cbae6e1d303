using System.Numerics;

namespace Zvk.Widgets;

/// <summary>What windows do with widgets all the time.</summary>
public static class WidgetTools
{
    /// <summary>A new widget of that class below the object, on top of what is there.</summary>
    public static T AddWidget<T>(SceneObject parent) where T : Widget, new() => AddWidget<T>(parent, NextDepth(parent));

    public static T AddWidget<T>(SceneObject parent, int depth) where T : Widget, new() =>
        AddChild(parent, typeof(T).Name).Add<T>(widget => widget.depth = depth);

    /// <summary>An empty object below the parent, on its layer.</summary>
    public static SceneObject AddChild(SceneObject parent, string name = "") => new(name, parent) { Layer = parent.Layer };

    /// <summary>The first depth above all widgets on and below the object.</summary>
    public static int NextDepth(SceneObject place)
    {
        var next = 0;
        foreach (var widget in place.GetAllBelow<Widget>(includeInactive: true))
            next = Math.Max(next, widget.depth + 1);
        return next;
    }

    public static void SetActive(SceneObject? place, bool on)
    {
        if (place.IsAlive())
            place.Active = on;
    }

    /// <summary>Takes the object out of its parent at once, so that nobody counts it any more, and destroys it.</summary>
    public static void Destroy(SceneObject? place)
    {
        if (!place.IsAlive())
            return;
        place.Active = false;
        place.SetParent(null);
        place.Destroy();
    }

    /// <summary>Draws every widget of a tree anew before the next picture.</summary>
    public static void MarkChanged(SceneObject place)
    {
        foreach (var widget in place.GetAllBelow<Widget>(includeInactive: true))
            widget.MarkChanged();
    }

    /// <summary>The upright box around the widgets of a tree, in the space of another object.</summary>
    public static Bounds CalculateRelativeWidgetBounds(SceneObject space, SceneObject content, bool considerInactive = false)
    {
        var (low, high) = (new Vector3(float.MaxValue), new Vector3(float.MinValue));
        Enclose(content, considerInactive, Way(content.Transform, space.Transform), ref low, ref high);
        return low.X > high.X ? default : Bounds.Between(low, high);
    }

    public static Bounds CalculateRelativeWidgetBounds(SceneObject content) => CalculateRelativeWidgetBounds(content, content);

    /// <summary>Makes the object's box collider as large as its widget.</summary>
    public static void UpdateWidgetCollider(SceneObject place) => place.Get<Widget>()?.FitCollider();

    /// <summary>
    /// From one space into another. Where the other lies above, the way doesn't lead through the world: a window that grows
    /// out of nothing has no size there yet, but its content has.
    /// </summary>
    internal static Matrix4x4 Way(Transform from, Transform to)
    {
        var way = Matrix4x4.Identity;
        for (var place = from; place is not null; place = place.Parent)
        {
            if (place == to)
                return way;
            way *= place.Local;
        }
        return Matrix4x4.Invert(to.World, out var inverse) ? way * inverse : default;
    }

    private static void Enclose(SceneObject place, bool inactive, in Matrix4x4 way, ref Vector3 low, ref Vector3 high)
    {
        if (!inactive && !place.ActiveInHierarchy)
            return;
        if (place.Get<Widget>() is { } widget && (inactive || widget.Enabled))
        {
            var bounds = widget.Bounds.Transform(way);
            low = Vector3.Min(low, bounds.Min);
            high = Vector3.Max(high, bounds.Max);
        }
        for (var i = 0; i < place.Children.Count; i++)
            Enclose(place.Children[i], inactive, place.Children[i].Transform.Local * way, ref low, ref high);
    }
}
