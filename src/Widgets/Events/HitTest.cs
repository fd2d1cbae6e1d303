using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Physics;

namespace Zvk.Widgets.Events;

/// <summary>Finds the topmost object under a point of the screen.</summary>
internal static class HitTest
{
    private readonly record struct Rank(int Panel, int Widget, int Age)
    {
        public bool IsAbove(Rank other) =>
            Panel != other.Panel ? Panel > other.Panel : Widget != other.Widget ? Widget > other.Widget : Age > other.Age;
    }

    private static readonly List<RayHit> _boxes = [];

    public static SceneObject? Find(Camera camera, Vector2 point, int layers)
    {
        var ray = camera.ScreenToRay(point);
        SceneObject? best = null;
        var highest = new Rank(int.MinValue, 0, 0);
        var colliders = BoxCollider2D.All;
        for (var i = 0; i < colliders.Count; i++)
        {
            var obj = colliders[i].Owner;
            if ((layers >> obj.Layer & 1) != 0 && Intersect(ray, colliders[i]) is { } hit)
                Compare(obj, hit, colliders[i].InstanceId, ref best, ref highest);
        }
        _boxes.Clear();
        Space.RayAll(ray.Origin, ray.Direction, camera.Far, layers, _boxes);
        foreach (var hit in _boxes)
            Compare(hit.Object, hit.Point, hit.Collider.InstanceId, ref best, ref highest);
        return best;
    }

    private static void Compare(SceneObject obj, Vector3 hit, int age, ref SceneObject? best, ref Rank highest)
    {
        if (RankOf(obj, hit, age) is { } rank && (best is null || rank.IsAbove(highest)))
            (best, highest) = (obj, rank);
    }

    /// <summary>
    /// Where the ray crosses the rectangle, if it does. Objects behind the camera, where unused ones are parked, are never hit.
    /// </summary>
    private static Vector3? Intersect(Ray ray, BoxCollider2D collider)
    {
        var world = collider.Transform.World;
        // Most rectangles are far from the ray: a comparison of distances spares them the exact test.
        var middle = Vector3.Transform(new Vector3(collider.offset, 0), world);
        var along = Vector3.Dot(middle - ray.Origin, ray.Direction);
        var scale = MathF.Max(new Vector3(world.M11, world.M12, world.M13).LengthSquared(), new Vector3(world.M21, world.M22, world.M23).LengthSquared());
        var distanceSquared = Vector3.DistanceSquared(middle, ray.Origin + ray.Direction * along);
        if (along < 0 || distanceSquared > collider.size.LengthSquared() / 4 * scale || !Matrix4x4.Invert(world, out var inverse))
            return null;

        var origin = Vector3.Transform(ray.Origin, inverse);
        var direction = Vector3.TransformNormal(ray.Direction, inverse);
        if (direction.Z == 0 || -origin.Z / direction.Z is not (>= 0 and var distance))
            return null;
        var local = origin + direction * distance;
        var off = Vector2.Abs(new Vector2(local.X, local.Y) - collider.offset) * 2;
        return off.X <= collider.size.X && off.Y <= collider.size.Y ? ray.Origin + ray.Direction * distance : null;
    }

    /// <summary>Null if the object can't be touched at that point because it is clipped there or invisible.</summary>
    private static Rank? RankOf(SceneObject obj, Vector3 point, int age)
    {
        var panel = obj.GetAbove<Panel>();
        if (panel is null)
            return new(int.MinValue + 1, 0, age);
        if (!panel.IsActive || obj.GetAbove<WidgetRectangle>() is { finalAlpha: <= 0 } || !panel.Shows(point))
            return null;
        return new(panel.sortingOrder, DepthOf(obj), age);
    }

    /// <summary>
    /// An object without a widget has the greatest depth among those below it. One with a panel lies below all that the panel draws.
    /// </summary>
    private static int DepthOf(SceneObject obj)
    {
        if (obj.Get<Widget>() is { } widget)
            return widget.depth;
        var depth = int.MinValue;
        if (obj.Get<Panel>() is not null)
            return depth;
        for (var i = 0; i < obj.Children.Count; i++)
        {
            if (obj.Children[i].ActiveInHierarchy && obj.Children[i].Get<Panel>() is null)
                depth = Math.Max(depth, DepthOf(obj.Children[i]));
        }
        return depth;
    }
}
