/*
 * Measures the physics step in a scene with a floor, 49 boxes and 20 walkers that each carry a
 * trigger box, and the allocations of switching such a trigger. Box and Walker build the scene,
 * Stroll keeps the walkers moving, and GameLoop.Frame advances it by one fixed step at a time. The
 * bare way tests copied bounds against each other in a plain double loop.
 */
using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Bench;

public static class PhysicsRows
{
    public static readonly Row[] All =
    [
        new("physics: a step of 20 armed walkers among 50 boxes", 3, () =>
        {
            var hits = 0;
            // Centred at -0.5 and 1 high, so the top of the floor lies at y = 0. It is the first
            // of the 50 boxes; the loop adds the other 49, such as number 23 at x = 3 * 4 - 20 =
            // -8 and z = 2 * 4 - 10 = -2.
            Box(new(0, -0.5f, 0), null).Size = new(100, 1, 100);
            for (var i = 1; i < 50; i++)
                Box(new(i % 10 * 4 - 20, 0.5f, i / 10 * 4 - 10), null);
            var walkers = Enumerable.Range(0, 20).Select(i => Walker(new(i * 2 - 19, 0.02f, i % 5 * 4 - 6.9f))).ToArray();
            foreach (var walker in walkers)
                Box(new(1.1f, 1, 0), walker.Owner).Touching += _ => hits++;
            GameLoop.Frame(Clock.FixedStep);

            // Here all layers can touch each other, so the bare way compares each walker and each blade with everything.
            var all = World.FindComponents<Collider>().Select(collider => (collider.Bounds.Min, collider.Bounds.Max)).ToArray();
            // Skips the floor and the boxes, which relies on FindComponents listing colliders in
            // the order in which they were made. Whoever changes the number of boxes must change
            // this 50 too.
            var moving = all[50..];
            var overlaps = 0;
            var result = Result.Compare(
                () =>
                {
                    for (var i = 0; i < 10; i++)
                        GameLoop.Frame(Clock.FixedStep);
                },
                () =>
                {
                    for (var i = 0; i < 10; i++)
                    {
                        foreach (ref var a in moving.AsSpan())
                        {
                            foreach (ref var b in all.AsSpan())
                            {
                                if (a.Min.X < b.Max.X && b.Min.X < a.Max.X && a.Min.Y < b.Max.Y && b.Min.Y < a.Max.Y && a.Min.Z < b.Max.Z && b.Min.Z < a.Max.Z)
                                    overlaps++;
                            }
                        }
                    }
                });
            World.Clear();
            return hits > 0 && overlaps > 0 ? result : throw new InvalidOperationException("Nothing touched");
        }),
        new("switching: bytes allocated by an attack box, 100 times off and on", 0, () =>
        {
            var box = Box(Vector3.Zero, new SceneObject("owner"));
            box.Touching += static _ => { };
            return ObjectRows.Switch(box.Owner);
        }),
    ];

    /// <summary>Walks to and fro, pressed to the floor like every actor.</summary>
    private sealed class Stroll : Component
    {
        private static readonly Vector3 _way = new(0.1f, 0, 0.03f);
        private static readonly Vector3 _down = new(0, -0.9f, 0);

        private CapsuleMover _mover = null!;
        private int _steps;

        protected override void OnStart() => _mover = Owner.Get<CapsuleMover>()!;

        /// <summary>
        /// Bit 16 flips every 16 steps: steps 0 to 15 go forward, 16 to 31 back, so an unhindered
        /// walker returns to its start after 32 steps and the load stays alike however long the
        /// measurement runs.
        /// </summary>
        protected override void OnFixedStep() => _mover.Move((_steps++ & 16) == 0 ? _way + _down : _down - _way);
    }

    private static BoxCollider Box(Vector3 at, SceneObject? parent)
    {
        var obj = new SceneObject("box", parent);
        obj.Transform.LocalPosition = at;
        // Only a box with a parent is a trigger; the floor and the standing boxes are solid.
        return obj.Add<BoxCollider>(box => box.IsTrigger = parent is not null);
    }

    private static CapsuleMover Walker(Vector3 at)
    {
        var walker = new SceneObject("walker");
        walker.Transform.Position = at;
        // Stroll is added before the mover that its OnStart looks up, so this relies on OnStart
        // running only after Walker has returned.
        walker.Add<Stroll>();
        return walker.Add<CapsuleMover>(mover => mover.Centre = new(0, 1, 0));
    }
}
