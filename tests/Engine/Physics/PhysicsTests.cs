/*
 * Checks the engine's collisions: capsules that walk and slide, boxes that report what they touch,
 * and rays. Box and Walker build the scene. A walker acts at once when Move is called, while
 * contacts are reported only as Frames runs steps of the game. Which layers collide is held in
 * LayerPairs, which outlives a test, so Dispose allows all pairs again.
 */
using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Physics;

namespace Zvk.Tests.Engine.Physics;

public class PhysicsTests : EngineTest
{
    /// <summary>
    /// The gap that a walker keeps to whatever stops it. Expected positions subtract it from the
    /// point of contact.
    /// </summary>
    private const float Rest = CapsuleMover.Skin;

    public override void Dispose()
    {
        base.Dispose();
        LayerPairs.SetAll(true);
    }

    /// <summary>
    /// The position is the middle of the box: a floor at y −0.5 that is 1 high has its top at 0.
    /// </summary>
    private static BoxCollider Box(Vector3 at, Vector3 size, int layer = 0, bool trigger = false)
    {
        var obj = new SceneObject("box") { Layer = layer };
        obj.Transform.Position = at;
        return obj.Add<BoxCollider>(box => (box.Size, box.IsTrigger) = (size, trigger));
    }

    /// <summary>Adds a capsule two units high and one wide, which stands on the origin of its object.</summary>
    private static CapsuleMover Walker(Vector3 at, int layer = 0)
    {
        var walker = new SceneObject("walker") { Layer = layer };
        walker.Transform.Position = at;
        return walker.Add<CapsuleMover>(mover => mover.Centre = new(0, 1, 0));
    }

    [Fact]
    public void A_walker_rests_just_above_its_floor_and_stays_grounded()
    {
        Box(new(0, -0.5f, 0), new(50, 1, 20));
        var walker = Walker(new(0, 3, 0));
        var steps = 0;
        // The limit of 100 moves ends the loop if the walker never lands, and the asserts below
        // fail then.
        while (!walker.IsGrounded && steps++ < 100)
            walker.Move(new(0, -0.3f, 0));

        // 300 moves of 0.07 make the 21 expected below, and stay on a floor that reaches to x 25
        // and z 10. Each move also presses down by almost 0.9, which must neither sink the walker
        // nor hold it back.
        for (var i = 0; i < 300; i++)
        {
            Assert.Equal(CollisionFlags.Below, walker.Move(new(0.07f, -0.899991f, 0.01f)));
            Assert.Equal(Rest, walker.Transform.Position.Y, 1e-5f);
        }
        Assert.Equal(21, walker.Transform.Position.X, 0.01f);

        // Setting the position doesn't look for a floor: the walker stays grounded until its next
        // Move finds nothing below it.
        walker.Transform.Position = new(0, 5, 0);
        Assert.True(walker.IsGrounded);
        walker.Move(new(1, 0, 0));
        Assert.False(walker.IsGrounded);
    }

    [Theory]
    [InlineData(1f, 0f, 0f, CollisionFlags.Sides)]
    [InlineData(-1f, 0f, 0f, CollisionFlags.Sides)]
    [InlineData(0f, 0f, 1f, CollisionFlags.Sides)]
    [InlineData(0f, 1f, 0f, CollisionFlags.Above)]
    [InlineData(0f, -1f, 0f, CollisionFlags.Below)]
    public void Far_moves_stop_at_thin_walls_and_slide_along_them(float x, float y, float z, CollisionFlags flags)
    {
        var direction = new Vector3(x, y, z);
        // Standing at y −1 puts the middle of the capsule at the origin, so the five directions
        // can be measured alike.
        var walker = Walker(new(0, -1, 0));
        // Makes the box 0.01 thick along the direction and 30 wide across it. For (1, 0, 0) the
        // size is (0.01, 30, 30).
        Box(direction * 4, Vector3.One * 30 - Vector3.Abs(direction) * 29.99f);
        var aside = y == 0 ? Vector3.UnitY * 3 : Vector3.UnitX * 3;

        // The wall stops the walker after less than 4 of 1000 units, yet the whole 3 units aside
        // must remain. A mover that only tested its end point would pass through the wall.
        Assert.Equal(flags, walker.Move(direction * 1000 + aside));
        // From its middle, the capsule reaches 0.5 to the side but 1 up or down.
        var half = y == 0 ? 0.5f : 1;
        Assert.Equal(4 - 0.005f - half - Rest, Vector3.Dot(walker.Transform.Position + Vector3.UnitY, direction), 1e-3f);
        Assert.Equal(3, Vector3.Dot(walker.Transform.Position + Vector3.UnitY, Vector3.Normalize(aside)), 1e-3f);
    }

    [Fact]
    public void Only_solid_colliders_on_layers_that_collide_stop_a_walker()
    {
        LayerPairs.Set(1, 2, false);
        var walker = Walker(Vector3.Zero, layer: 1);
        Walker(new(2, 0, 0), layer: 2);
        // The trigger shares layer 3 with the walker added later, which does stop the move. So it
        // is being a trigger, and not its layer, that lets the walker pass here.
        Box(new(4, 1, 0), Vector3.One, layer: 3, trigger: true);
        Assert.Equal(CollisionFlags.None, walker.Move(new(6, 0, 0)));

        Walker(new(9, 0, 0), layer: 3);
        Assert.Equal(CollisionFlags.Sides, walker.Move(new(6, 0, 0)));
        // Two radii of 0.5 before the other walker at 9.
        Assert.Equal(8 - Rest, walker.Transform.Position.X, 1e-4f);
    }

    [Fact]
    public void A_walker_that_stands_inside_another_can_leave()
    {
        var walker = Walker(Vector3.Zero);
        // At a distance of 0.3 the capsules overlap, as their radii add up to 1. The overlap must
        // neither block the way out nor push the walker, so −3 is exact.
        Walker(new(0.3f, 0, 0));
        walker.Move(new(-3, 0, 0));
        Assert.Equal(-3, walker.Transform.Position.X);
    }

    [Fact]
    public void A_plane_turned_on_its_side_is_a_wall()
    {
        var wall = Box(new(5, 0, 0), new(10, 0.1f, 10));
        // A quarter turn makes the 0.1 of height the thickness along x, which gives a face at 5 −
        // 0.05. Such a turn logs nothing.
        wall.Transform.Euler = new(0, 0, 90);
        var walker = Walker(Vector3.Zero);
        Assert.Equal(CollisionFlags.Sides, walker.Move(new(20, 0, 0)));
        Assert.Equal(5 - 0.05f - 0.5f - Rest, walker.Transform.Position.X, 1e-4f);
        Assert.Empty(Logged);

        // A box at 80 degrees is reported, but once and not again for the second move.
        wall.Transform.Euler = new(0, 0, 80);
        walker.Move(new(1, 0, 0));
        walker.Move(new(1, 0, 0));
        Assert.Single(Logged);
    }

    [Fact]
    public void Colliders_that_touch_are_reported_in_every_step_the_oldest_first()
    {
        var contacts = new List<string>();
        // Despite its name, this box is the first to be created, and so the oldest. That is why
        // "wall" leads each step below.
        var second = Box(new(0.5f, 0, 0), Vector3.One);
        var first = Box(Vector3.Zero, Vector3.One, trigger: true);
        Box(new(9, 0, 0), Vector3.One);
        second.Name = "wall";
        first.Name = "blade";
        Box(new(0, 0.5f, 0), Vector3.One, layer: 4).Name = "late";
        first.Touching += other => contacts.Add($"{first.Name}-{other.Name}");
        second.Touching += other => contacts.Add($"{second.Name}-{other.Name}");

        Frames(2);
        // Ordered by the age of the collider that is told, then by the age of the other one. The
        // box "late" has no handler, so it appears only as the other, and the box at 9 touches
        // nothing.
        string[] step = ["wall-blade", "wall-late", "blade-wall", "blade-late"];
        Assert.Equal([.. step, .. step], contacts);

        contacts.Clear();
        LayerPairs.Set(0, 4, false);
        // With time standing still no step is run, so even colliders that still overlap report
        // nothing.
        Clock.TimeScale = 0;
        Frames(1);
        Assert.Empty(contacts);
        Clock.TimeScale = 1;
        Frames(1);
        Assert.Equal(["wall-blade", "blade-wall"], contacts);
    }

    [Fact]
    public void A_pooled_attack_box_inherits_no_contact_from_its_last_use()
    {
        var blade = Box(Vector3.Zero, Vector3.One);
        Box(new(0.1f, 0, 0), Vector3.One);
        Box(new(0.2f, 0, 0), Vector3.One);
        var hits = 0;
        blade.Touching += _ =>
        {
            hits++;
            // As after a hit: the pooled box is closed, and opened at once for the next action.
            blade.Owner.Active = false;
            blade.Owner.Active = true;
        };
        Frames(1);
        // The blade overlaps two boxes, but closing it at the first hit must drop the second
        // contact of that step, even though it is open again by then. The next step finds contacts
        // afresh and adds one more hit.
        Assert.Equal(1, hits);
        Frames(1);
        Assert.Equal(2, hits);
    }

    /// <summary>
    /// The direction given has a length of 2, yet distances come out in units: the near box at 5 is
    /// met at 4.5. Triggers are hit too, and a mask has one bit for each layer, with −1 for all.
    /// </summary>
    [Fact]
    public void A_ray_hits_the_nearest_collider_on_the_given_layers()
    {
        Box(new(0, 0, 5), Vector3.One, layer: 1).Name = "near";
        Box(new(0, 0, 8), Vector3.One, layer: 2, trigger: true).Name = "trigger";
        Walker(new(0, -1, 12), layer: 3).Name = "walker";
        var tilted = Box(new(10, 0, 5), new(10, 0.2f, 1), layer: 1);
        tilted.Transform.Euler = new(0, 0, 45);

        Assert.Equal("near 4.5", Meet(Vector3.Zero, -1));
        Assert.Equal("trigger 7.5", Meet(Vector3.Zero, 1 << 2 | 1 << 3));
        Assert.Equal("walker 11.5", Meet(Vector3.Zero, 1 << 3));
        Assert.Equal("none", Meet(Vector3.Zero, 1 << 3, length: 11));
        // A ray that begins inside a collider doesn't hit it.
        Assert.Equal("none", Meet(new(0, 0, 5), 1 << 1));
        // The tilted box runs through (10, 0) at 45 degrees, so it misses (12, 0) but covers (12,
        // 2). Lying flat, or taken by its bounds, it would be hit at (12, 0) as well.
        Assert.Equal("none", Meet(new(12, 0, 0), -1));
        Assert.Equal("box 4.5", Meet(new(12, 2, 0), -1));

        static string Meet(Vector3 from, int mask, float length = float.PositiveInfinity) =>
            Space.Ray(from, new(0, 0, 2), length, mask, out var hit) ? $"{hit.Object.Name} {hit.Distance:0.0}" : "none";
    }
}
