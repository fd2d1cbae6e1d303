using System.Numerics;

namespace Zvk.Widgets;

/// <summary>Operations on widgets and their objects that windows often need.</summary>
public static class WidgetTools
{
    /// <summary>Adds a widget in a new object below the parent, above all widgets that are there.</summary>
    public static T AddWidget<T>(SceneObject parent) where T : Widget, new() => AddWidget<T>(parent, NextDepth(parent));

    public static T AddWidget<T>(SceneObject parent, int depth) where T : Widget, new() =>
        AddChild(parent, typeof(T).Name).Add<T>(widget => widget.depth = depth);

    /// <summary>Adds an empty object below the parent, on the same layer.</summary>
    public static SceneObject AddChild(SceneObject parent, string name = "") => new(name, parent) { Layer = parent.Layer };

    /// <summary>The lowest depth that is above all widgets on and below the object.</summary>
    public static int NextDepth(SceneObject obj)
    {
        var next = 0;
        foreach (var widget in obj.GetAllBelow<Widget>(includeInactive: true))
            next = Math.Max(next, widget.depth + 1);
        return next;
    }

    public static void SetActive(SceneObject? obj, bool on)
    {
        if (obj.IsAlive())
            obj.Active = on;
    }

    /// <summary>Destroys an object. It leaves its parent at once, so that it no longer counts as a child.</summary>
    public static void Destroy(SceneObject? obj)
    {
        if (!obj.IsAlive())
            return;
        obj.Active = false;
        obj.SetParent(null);
        obj.Destroy();
    }

    /// <summary>Rebuilds the geometry of all widgets on and below an object before the next frame is drawn.</summary>
    public static void MarkChanged(SceneObject obj)
    {
        foreach (var widget in obj.GetAllBelow<Widget>(includeInactive: true))
            widget.MarkChanged();
    }

    /// <summary>
    /// The box around all widgets on and below <paramref name="content"/>, in the local space of another object. If the content itself is
    /// hidden, this is the box that it will fill: lists are also filled and scrolled before their page is shown.
    /// </summary>
    public static Bounds CalculateRelativeWidgetBounds(SceneObject space, SceneObject content, bool considerInactive = false)
    {
        var (low, high) = (new Vector3(float.MaxValue), new Vector3(float.MinValue));
        Enclose(content, considerInactive, ToSpace(content.Transform, space.Transform), ref low, ref high);
        return low.X > high.X ? default : Bounds.Between(low, high);
    }

    public static Bounds CalculateRelativeWidgetBounds(SceneObject content) => CalculateRelativeWidgetBounds(content, content);

    /// <summary>Makes the object's box collider as large as its widget.</summary>
    public static void UpdateWidgetCollider(SceneObject obj) => obj.Get<Widget>()?.FitCollider();

    /// <summary>
    /// The matrix from one local space into another. If <paramref name="to"/> is a parent, world space isn't involved: while a window grows
    /// from a scale of 0, its world matrix can't be inverted.
    /// </summary>
    internal static Matrix4x4 ToSpace(Transform from, Transform to)
    {
        var matrix = Matrix4x4.Identity;
        for (var step = from; step is not null; step = step.Parent)
        {
            if (step == to)
                return matrix;
            matrix *= step.Local;
        }
        return Matrix4x4.Invert(to.World, out var inverse) ? matrix * inverse : default;
    }

    private static void Enclose(SceneObject obj, bool inactive, in Matrix4x4 toSpace, ref Vector3 low, ref Vector3 high)
    {
        if (obj.Get<Widget>() is { } widget && (inactive || widget.Enabled))
        {
            var bounds = widget.Bounds.Transform(toSpace);
            low = Vector3.Min(low, bounds.Min);
            high = Vector3.Max(high, bounds.Max);
        }
        for (var i = 0; i < obj.Children.Count; i++)
        {
            if (inactive || obj.Children[i].Active)
                Enclose(obj.Children[i], inactive, obj.Children[i].Transform.Local * toSpace, ref low, ref high);
        }
    }
}
