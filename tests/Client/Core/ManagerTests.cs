/*
 * Checks the life of singletons and of the managers that AppFacade owns. The constructor clears
 * the trace and gives the facade a root object; Build then adds managers, whose start, reset and
 * end are written to _trace by Tracer. The remaining tests replace or destroy instances and look
 * at what Instance returns.
 */
using System.Collections;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Core;

public class ManagerTests : GameTest
{
    /// <summary>
    /// Static because the facade creates the managers itself and cannot hand them a list; the
    /// constructor empties it for each test.
    /// </summary>
    private static readonly List<string> _trace = [];

    private abstract class Tracer<T> : SingletonBehaviour<T> where T : Tracer<T>
    {
        /// <summary>
        /// Records whether Instance already points to this object, as code called from
        /// InitSingleton may rely on it.
        /// </summary>
        protected override void InitSingleton() => _trace.Add($"{typeof(T).Name} up, {(Instance == this ? "seen" : "unseen")}");
        protected override void DestroySingleton() => _trace.Add($"{typeof(T).Name} down");

        /// <summary>
        /// Spreads over several frames, so resets that overlapped would show as a second "reset"
        /// before the first "ready".
        /// </summary>
        protected internal override IEnumerator ResetSingleton()
        {
            _trace.Add($"{typeof(T).Name} reset");
            yield return null;
            yield return null;
            _trace.Add($"{typeof(T).Name} ready");
        }
    }

    private sealed class First : Tracer<First>;

    private sealed class Second : Tracer<Second>;

    /// <summary>Tears all managers down and builds them again from inside an event.</summary>
    private sealed class Rebuilder : DelegatedBehaviour
    {
        public void OnRebuild()
        {
            AppFacade.Instance.ClearAllManagers();
            Build();
        }
    }

    public ManagerTests()
    {
        _trace.Clear();
        AppFacade.Instance.StartUp(new SceneObject("root"));
    }

    private static void Build()
    {
        AppFacade.Instance.AddManager<GameEvent>();
        AppFacade.Instance.AddManager<First>();
        AppFacade.Instance.AddManager<Second>();
        // Adding a manager again must not create another one: the trace expects a single "First
        // up".
        AppFacade.Instance.AddManager<First>();
    }

    [Fact]
    public void Managers_start_and_reset_in_their_order_and_end_in_reverse()
    {
        Build();
        Assert.Equal("(Singleton)_First", First.Instance!.Owner.Name);
        Assert.Equal("root", First.Instance.Owner.Parent!.Name);

        First.Instance.StartRoutine(AppFacade.Instance.ResetManagers());
        Frames(6);
        AppFacade.Instance.ClearAllManagers();

        Assert.Equal(
        [
            "First up, seen", "Second up, seen",
            "First reset", "First ready", "Second reset", "Second ready",
            "Second down", "First down",
        ], _trace);
        Assert.Null(First.Instance);
        Assert.Null(AppFacade.Instance.GetManager<First>());
    }

    [Fact]
    public void Managers_can_be_rebuilt_inside_a_callback_that_one_of_them_runs()
    {
        Build();
        var (bus, first) = (GameEvent.Instance!, First.Instance);
        var rebuilder = Make<Rebuilder>();
        rebuilder.RegisterGameEventAuto("Rebuild", rebuilder.OnRebuild);
        var later = 0;
        // Registered after the handler that destroys the bus, and still expected to run once: the
        // broadcast under way finishes on the old bus, which is why the test keeps it in a local.
        rebuilder.RegisterGameEventAuto("Rebuild", () => later++);

        bus.Broadcast("Rebuild");

        Assert.Equal(1, later);
        Assert.NotSame(bus, GameEvent.Instance);
        Assert.NotSame(first, First.Instance);
        Assert.True(first!.IsDestroyed);
        Assert.True(First.Instance.IsAlive());
        Assert.Empty(Logged);
    }

    [Fact]
    public void Destroying_an_older_manager_leaves_the_newer_one_in_place()
    {
        var old = Make<First>();
        // The newer object takes over Instance, so the end of the older one must not clear it.
        var young = Make<First>();
        old.DestroyNow();
        Assert.Same(young, First.Instance);
    }

    private sealed class OnDemand : LazySingleton<OnDemand>;

    [Fact]
    public void A_lazy_singleton_is_found_or_made_when_it_is_asked_for()
    {
        var placed = Make<OnDemand>();
        Assert.Same(placed, OnDemand.Instance);
        placed.DestroyNow();

        var made = OnDemand.Instance!;
        Assert.NotSame(placed, made);
        // A singleton made on demand outlives scene changes, so the test destroys it itself.
        Assert.True(made.Owner.SurvivesSceneLoads);
        made.DestroyNow();
    }
}
