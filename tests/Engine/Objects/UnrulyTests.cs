using System.Collections;
using Zvk.Engine.Frame;

namespace Zvk.Tests.Engine.Objects;

/// <summary>Components that do anything to anybody in any callback: the tree stays whole, and everybody hears of all that concerns him.</summary>
public class UnrulyTests : EngineTest
{
    private const int Most = 60;

    private static Random _random = new(0);
    private static readonly List<Unruly> _all = [];
    private static readonly List<string> _wrong = [];

    private sealed class Unruly : Component
    {
        private bool _enabled;
        private bool _started;
        private bool _over;
        private int _routines;

        public bool WasCreated { get; private set; }

        public Unruly() => _all.Add(this);

        protected override void OnCreated()
        {
            Expect(!WasCreated && !_over, "created");
            WasCreated = true;
            Act();
        }

        protected override void OnEnabled()
        {
            Expect(WasCreated && !_enabled && !_over && Owner.ActiveInHierarchy, "enabled");
            _enabled = true;
            Act();
        }

        protected override void OnStart()
        {
            Expect(_enabled && !_started && !_over, "start");
            _started = true;
            Act();
        }

        protected override void OnFixedStep() => Go("fixed");
        protected override void OnFrame() => Go("frame");
        protected override void OnLateFrame() => Go("late");
        protected override void OnParentChanged() => Act();

        protected override void OnDisabled()
        {
            Expect(_enabled && !_over, "disabled");
            _enabled = false;
            Act();
        }

        protected override void OnDestroyed()
        {
            Expect(WasCreated && !_enabled && !_over, "destroyed");
            _over = true;
            Act();
        }

        public void Check()
        {
            Expect(IsActive == _enabled, $"told of its activity: {IsActive} {_enabled}");
            Expect(IsDestroyed || IsActive == (Enabled && Owner.ActiveInHierarchy), $"active {IsActive} {Enabled} {Owner.ActiveInHierarchy}");
            Expect(IsDestroyed == Owner.IsDestroyed || !Owner.IsDestroyed, "outlives its object");
            Expect(!IsDestroyed || _over == WasCreated, "told of its end");
            Expect(_routines == 0 || IsActive, "runs routines while inactive");
        }

        private void Go(string what)
        {
            Expect(_enabled && _started && !_over, what);
            Act();
        }

        private IEnumerator Wait()
        {
            _routines++;
            try
            {
                yield return null;
                Expect(_enabled && !_over, "routine");
                Act();
                yield return new Seconds(0.1f);
                Act();
            }
            finally
            {
                _routines--;
            }
        }

        private void Expect(bool holds, string what)
        {
            if (!holds)
                _wrong.Add($"{InstanceId} {what}");
        }

        private void Act()
        {
            while (_random.Next(4) == 0)
                ActOnce();
        }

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
                case 6 when _all.Count(it => !it.IsDestroyed) < Most: other.Owner?.Add<Unruly>(); break;
                case 7 or 8 when _all.Count(it => !it.IsDestroyed) < Most: new SceneObject("made", other.Owner).Add<Unruly>(); break;
                case 9: Owner.SetParent(other.Owner); break;
                case 10: Owner.SiblingIndex = _random.Next(5); break;
                case 11 or 12: StartRoutine(Wait()); break;
                case 13: other.StopAllRoutines(); break;
                case 14: throw new InvalidOperationException("on purpose");
            }
        }
    }

    [Fact]
    public void The_tree_stays_whole_whatever_callbacks_do()
    {
        for (var seed = 0; seed < 200; seed++)
        {
            _random = new Random(seed);
            _all.Clear();
            for (var frame = 0; frame < 20; frame++)
            {
                StirUp();
                Frames(1);
                foreach (var one in _all.Where(it => it.Owner is not null))
                    one.Check();
                foreach (var root in World.Roots)
                    CheckTree(root, true);
                Assert.True(_wrong.Count == 0, $"seed {seed}, frame {frame}: {string.Join(", ", _wrong.Take(5))}");
            }
            World.Clear();
        }
    }

    /// <summary>Left alone, they soon have switched each other off.</summary>
    private static void StirUp()
    {
        while (_all.Count(it => it.Owner is not null && !it.IsDestroyed) < Most / 2)
            new SceneObject("first", World.Roots.ElementAtOrDefault(_random.Next(10))).Add<Unruly>();
        foreach (var one in _all.ToArray())
        {
            if (!one.IsDestroyed && one.Owner is { } owner && _random.Next(3) == 0)
                one.Enabled = owner.Active = true;
        }
    }

    private static void CheckTree(SceneObject place, bool active)
    {
        active &= place.Active;
        if (place.IsDestroyed || place.Transform.IsDestroyed || place.ActiveInHierarchy != active)
            _wrong.Add($"object {place.InstanceId} {place} {active}");
        foreach (var component in place.Components)
        {
            if (component.IsDestroyed || component.Owner != place)
                _wrong.Add($"object {place.InstanceId} keeps {component}");
        }
        foreach (var child in place.Children)
        {
            if (child.Parent != place)
                _wrong.Add($"{child} is told another parent");
            CheckTree(child, active);
        }
    }
}
