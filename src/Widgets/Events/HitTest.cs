using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Physics;

namespace Zvk.Widgets.Events;

/// <summary>Finds what lies on top under a point of the screen.</summary>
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
            var place = colliders[i].Owner;
            if ((layers >> place.Layer & 1) != 0 && Meet(ray, colliders[i]) is { } hit)
                Compare(place, hit, colliders[i].InstanceId, ref best, ref highest);
        }
        _boxes.Clear();
        Space.RayAll(ray.Origin, ray.Direction, camera.Far, layers, _boxes);
        foreach (var hit in _boxes)
            Compare(hit.Object, hit.Point, hit.Collider.InstanceId, ref best, ref highest);
        return best;
    }

    private static void Compare(SceneObject place, Vector3 hit, int age, ref SceneObject? best, ref Rank highest)
    {
        if (RankOf(place, hit, age) is { } rank && (best is null || rank.IsAbove(highest)))
            (best, highest) = (place, rank);
    }

    /// <summary>Where the ray goes through the area. What is parked behind the camera is never met.</summary>
    private static Vector3? Meet(Ray ray, BoxCollider2D collider)
    {
        var world = collider.Transform.World;
        // Most areas are nowhere near: a look at the distance spares them the exact way.
        var middle = Vector3.Transform(new Vector3(collider.offset, 0), world);
        var along = Vector3.Dot(middle - ray.Origin, ray.Direction);
        var scale = MathF.Max(new Vector3(world.M11, world.M12, world.M13).LengthSquared(), new Vector3(world.M21, world.M22, world.M23).LengthSquared());
        var beside = Vector3.DistanceSquared(middle, ray.Origin + ray.Direction * along);
        if (along < 0 || beside > collider.size.LengthSquared() / 4 * scale || !Matrix4x4.Invert(world, out var inverse))
            return null;

        var origin = Vector3.Transform(ray.Origin, inverse);
        var way = Vector3.TransformNormal(ray.Direction, inverse);
        if (way.Z == 0 || -origin.Z / way.Z is not (>= 0 and var distance))
            return null;
        var local = origin + way * distance;
        var off = Vector2.Abs(new Vector2(local.X, local.Y) - collider.offset) * 2;
        return off.X <= collider.size.X && off.Y <= collider.size.Y ? ray.Origin + ray.Direction * distance : null;
    }

    /// <summary>Null for what can't be touched there: clipped away, or not to be seen at all.</summary>
    private static Rank? RankOf(SceneObject place, Vector3 point, int age)
    {
        var panel = place.GetAbove<Panel>();
        if (panel is null)
            return new(int.MinValue + 1, 0, age);
        if (!panel.IsActive || place.GetAbove<WidgetRectangle>() is { finalAlpha: <= 0 } || !panel.Shows(point))
            return null;
        return new(panel.sortingOrder, DepthOf(place), age);
    }

    /// <summary>An object without a widget lies as high as the highest one below it, but a panel's own below all that it draws.</summary>
    private static int DepthOf(SceneObject place)
    {
        if (place.Get<Widget>() is { } widget)
            return widget.depth;
        var depth = int.MinValue;
        if (place.Get<Panel>() is not null)
            return depth;
        for (var i = 0; i < place.Children.Count; i++)
        {
            if (place.Children[i].ActiveInHierarchy && place.Children[i].Get<Panel>() is null)
                depth = Math.Max(depth, DepthOf(place.Children[i]));
        }
        return depth;
    }
}
