/*
 * Runs 200 seeds of 20 frames each, in which Unruly components act at random from their callbacks,
 * and checks the whole world after each frame. An Unruly notes what it has been told and compares
 * that with what the engine says about it. Faults are collected in _wrong, which the test looks at
 * once a frame. The state is static, as the engine makes the components and they have to find each
 * other.
 */
using System.Collections;
using Zvk.Engine.Frame;

namespace Zvk.Tests.Engine.Objects;

/// <summary>
/// Components that enable, disable, move, add and destroy each other at random, in every callback. The tree of objects has to stay consistent,
/// and each component has to get the callbacks that it is due, and no others.
/// </summary>
public class UnrulyTests : EngineTest
{
    /// <summary>
    /// Cases 6 to 8 of ActOnce add nothing from this number on, and StirUp fills up to half of it.
    /// </summary>
    private const int MostAlive = 60;

    /// <summary>
    /// Set anew for each seed and used for all choices, so a seed that fails can be run again. One
    /// more or one fewer draw anywhere changes the whole run.
    /// </summary>
    private static Random _random = new(0);
    /// <summary>
    /// Holds destroyed components too, until the next seed, so that others go on acting upon them.
    /// </summary>
    private static readonly List<Unruly> _all = [];
    private static readonly List<string> _wrong = [];

    private sealed class Unruly : Component
    {
        private bool _enabled;
        private bool _started;
        private bool _ended;
        /// <summary>
        /// Counts the routines between the start of Wait and its finally block.
        /// </summary>
        private int _routines;

        public bool WasCreated { get; private set; }

        /// <summary>
        /// Runs before the component has an Owner, so the list can hold some without one. Code that
        /// picks from it has to allow for null.
        /// </summary>
        public Unruly() => _all.Add(this);

        protected override void OnCreated()
        {
            Expect(!WasCreated && !_ended, "created");
            WasCreated = true;
            Act();
        }

        protected override void OnEnabled()
        {
            Expect(WasCreated && !_enabled && !_ended && Owner.ActiveInHierarchy, "enabled");
            _enabled = true;
            Act();
        }

        protected override void OnStart()
        {
            Expect(_enabled && !_started && !_ended, "start");
            _started = true;
            Act();
        }

        protected override void OnFixedStep() => Go("fixed");
        protected override void OnFrame() => Go("frame");
        protected override void OnLateFrame() => Go("late");
        protected override void OnParentChanged() => Act();

        /// <summary>
        /// The state is noted before Act, here as in the other callbacks: Act may throw, or enable
        /// this component again and so call OnEnabled before this method returns.
        /// </summary>
        protected override void OnDisabled()
        {
            Expect(_enabled && !_ended, "disabled");
            _enabled = false;
            Act();
        }

        protected override void OnDestroyed()
        {
            Expect(WasCreated && !_enabled && !_ended, "destroyed");
            _ended = true;
            Act();
        }

        /// <summary>
        /// Compares the engine's view with the callbacks that came. A component whose object is
        /// destroyed must be destroyed as well, though it may end before its object. One that was
        /// never created must not have been told of its end.
        /// </summary>
        public void Check()
        {
            Expect(IsActive == _enabled, $"told of its activity: {IsActive} {_enabled}");
            Expect(IsDestroyed || IsActive == (Enabled && Owner.ActiveInHierarchy), $"active {IsActive} {Enabled} {Owner.ActiveInHierarchy}");
            Expect(IsDestroyed == Owner.IsDestroyed || !Owner.IsDestroyed, "outlives its object");
            Expect(!IsDestroyed || _ended == WasCreated, "told of its end");
            Expect(_routines == 0 || IsActive, "runs routines while inactive");
        }

        private void Go(string callback)
        {
            Expect(_enabled && _started && !_ended, callback);
            Act();
        }

        /// <summary>
        /// The first part runs at once within StartRoutine. The finally block lowers the count
        /// whether the routine ends, throws in Act or is stopped, so a count above 0 on an inactive
        /// component means a routine that was left running.
        /// </summary>
        private IEnumerator Wait()
        {
            _routines++;
            try
            {
                yield return null;
                Expect(_enabled && !_ended, "routine");
                Act();
                yield return new Seconds(0.1f);
                Act();
            }
            finally
            {
                _routines--;
            }
        }

        /// <summary>
        /// Collects complaints and does not throw, because the engine catches and logs exceptions
        /// from callbacks, and the test would pass.
        /// </summary>
        private void Expect(bool holds, string complaint)
        {
            if (!holds)
                _wrong.Add($"{InstanceId} {complaint}");
        }

        /// <summary>
        /// One call in four acts at all, and an action is followed by another with the same chance.
        /// An action can set off further callbacks that act in turn, so a higher chance makes the
        /// chains much longer.
        /// </summary>
        private void Act()
        {
            while (_random.Next(4) == 0)
                ActOnce();
        }

        /// <summary>
        /// Picks itself a third of the time, otherwise any component made under this seed, dead
        /// ones included. When the condition of a case fails, nothing happens, as there is no
        /// default.
        /// </summary>
        private void ActOnce()
        {
            var other = _random.Next(3) == 0 ? this : _all[_random.Next(_all.Count)];
            switch (_random.Next(15))
            {
                case 0: other.Enabled = !other.Enabled; break;
                case 1: other.Owner?.Active = !other.Owner.Active; break;
                case 2: other.Owner?.Destroy(); break;
                case 3: other.Owner?.DestroyNow(); break;
                case 4: other.Destroy(); break;
                case 5 when other.Owner is not null: other.DestroyNow(); break;
                case 6 when _all.Count(component => !component.IsDestroyed) < MostAlive: other.Owner?.Add<Unruly>(); break;
                case 7 or 8 when _all.Count(component => !component.IsDestroyed) < MostAlive: new SceneObject("made", other.Owner).Add<Unruly>(); break;
                // The new parent may be the object itself, one below it, a destroyed one or none.
                case 9: Owner.SetParent(other.Owner); break;
                case 10: Owner.SiblingIndex = _random.Next(5); break;
                case 11 or 12: StartRoutine(Wait()); break;
                case 13: other.StopAllRoutines(); break;
                case 14: throw new InvalidOperationException("on purpose");
            }
        }
    }

    [Fact]
    public void The_tree_of_objects_stays_consistent_whatever_callbacks_do()
    {
        for (var seed = 0; seed < 200; seed++)
        {
            // What components did while the world was last cleared used the old generator and
            // list, so both are replaced only here.
            _random = new Random(seed);
            _all.Clear();
            for (var frame = 0; frame < 20; frame++)
            {
                StirUp();
                Frames(1);
                // Check reads Owner, so components without one are left out. Destroyed ones are
                // checked too.
                foreach (var unruly in _all.Where(component => component.Owner is not null))
                    unruly.Check();
                foreach (var root in World.Roots)
                    CheckTree(root, true);
                Assert.True(_wrong.Count == 0, $"seed {seed}, frame {frame}: {string.Join(", ", _wrong.Take(5))}");
            }
            World.Clear();
        }
    }

    /// <summary>Adds and enables some components: left alone, they would soon have switched each other off.</summary>
    private static void StirUp()
    {
        // With fewer roots than the number drawn, the parent is null and the object becomes a root
        // itself.
        while (_all.Count(component => component.Owner is not null && !component.IsDestroyed) < MostAlive / 2)
            new SceneObject("first", World.Roots.ElementAtOrDefault(_random.Next(10))).Add<Unruly>();
        // Goes through a copy, as enabling runs callbacks that may add to _all. They may also
        // destroy components further on, so each is tested when its turn comes.
        foreach (var unruly in _all.ToArray())
        {
            if (!unruly.IsDestroyed && unruly.Owner is { } owner && _random.Next(3) == 0)
                unruly.Enabled = owner.Active = true;
        }
    }

    /// <summary>
    /// Carries down whether all objects above are active, and compares that with ActiveInHierarchy.
    /// An object that is reached from a root must be alive, and its components and children must
    /// point back to it.
    /// </summary>
    private static void CheckTree(SceneObject obj, bool active)
    {
        active &= obj.Active;
        if (obj.IsDestroyed || obj.Transform.IsDestroyed || obj.ActiveInHierarchy != active)
            _wrong.Add($"object {obj.InstanceId} {obj} {active}");
        foreach (var component in obj.Components)
        {
            if (component.IsDestroyed || component.Owner != obj)
                _wrong.Add($"object {obj.InstanceId} keeps {component}");
        }
        foreach (var child in obj.Children)
        {
            if (child.Parent != obj)
                _wrong.Add($"{child} is told another parent");
            CheckTree(child, active);
        }
    }
}
