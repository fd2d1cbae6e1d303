/*
 * Checks how GameEvent brings named events to the callbacks of components, and how WeakEvent holds
 * such callbacks. RegisterGameEvent hands a callback the whole argument array, while
 * RegisterGameEventAuto spreads the arguments over its parameters. Listener writes down what it
 * hears, so the tests compare calls, order and converted values. Subscriptions don't keep a bare
 * callback in memory; one registered through a component lasts as long as the component.
 */
using System.Reflection;
using System.Runtime.CompilerServices;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;

namespace Zvk.Tests.Client.Core;

public class EventTests : GameTest
{
    private sealed class Listener : DelegatedBehaviour
    {
        public List<string> Heard { get; } = [];

        public void OnWhole(object?[] param) => Heard.Add($"whole {string.Join(",", param)}");
        public void OnNothing() => Heard.Add("nothing");
        public void OnNumbers(int count, float share) => Heard.Add($"{count} {share}");
        public void OnText(string? text) => Heard.Add($"text {text}");
        /// <summary>
        /// Has a return value, which the event ignores. It takes an entry out of Heard, so a call
        /// shows as a missing line.
        /// </summary>
        public bool OnAsked(string text) => Heard.Remove(text);
    }

    private readonly GameEvent _bus = Make<GameEvent>();
    private readonly Listener _listener = Make<Listener>();

    [Fact]
    public void Callbacks_with_any_parameters_get_the_arguments_of_an_event()
    {
        _listener.RegisterGameEvent("Loaded", _listener.OnWhole);
        _listener.RegisterGameEventAuto("Loaded", _listener.OnNumbers);
        _listener.RegisterGameEventAuto("Told", _listener.OnText);
        _listener.RegisterGameEventAuto("Done", _listener.OnNothing);
        _listener.RegisterGameEventAuto("Asked", _listener.OnAsked);

        _bus.Broadcast("Loaded", 3, 0.5f);
        // Scripts send 64-bit integers and doubles.
        _bus.Broadcast("Loaded", 4L, 0.25);
        // The brackets make an array holding one null. A bare null would be taken as the array
        // itself.
        _bus.Broadcast("Told", [null]);
        _bus.Broadcast("Done");
        // Removes the "nothing" that the event Done has just added, which is why it is absent from
        // the expected list.
        _bus.Broadcast("Asked", "nothing");
        _bus.Broadcast("Nobody listens");

        Assert.Equal(["whole 3,0.5", "3 0.5", "whole 4,0.25", "4 0.25", "text "], _listener.Heard);
    }

    /// <summary>
    /// One argument fits OnText only: OnNothing takes none and OnNumbers takes two. Each of these
    /// two is logged once, and the callback registered after them is still called.
    /// </summary>
    [Fact]
    public void A_callback_whose_parameters_do_not_fit_an_event_is_skipped_and_logged()
    {
        _listener.RegisterGameEventAuto("Done", _listener.OnNothing);
        _listener.RegisterGameEventAuto("Done", _listener.OnNumbers);
        _listener.RegisterGameEventAuto("Done", _listener.OnText);
        _bus.Broadcast("Done", "x");

        Assert.Equal(["text x"], _listener.Heard);
        Assert.All(Logged, line => Assert.Contains("|CS-Error|WeakEvent]", line));
        Assert.Equal(2, Logged.Count);
    }

    [Fact]
    public void A_method_can_be_unregistered_from_an_event()
    {
        _listener.RegisterGameEvent("Done", _listener.OnWhole);
        _listener.RegisterGameEventAuto("Done", _listener.OnNothing);
        // Naming an instance method creates a new delegate each time, so unregistering has to
        // match by object and method, not by reference.
        _listener.UnregisterGameEvent("Done", _listener.OnWhole);
        _listener.UnregisterGameEventAuto("Done", _listener.OnNothing);
        _bus.Broadcast("Done");
        Assert.Empty(_listener.Heard);
    }

    [Fact]
    public void Callbacks_added_or_removed_during_an_event_count_from_the_next_one()
    {
        var heard = new List<string>();
        Action added = () => heard.Add("added");
        Action second = () => heard.Add("second");
        // Assigned in two steps because the lambda refers to itself.
        Action first = null!;
        first = () =>
        {
            heard.Add("first");
            _listener.UnregisterGameEventAuto("Go", first);
            _listener.UnregisterGameEventAuto("Go", second);
            _listener.RegisterGameEventAuto("Go", added);
        };
        _listener.RegisterGameEventAuto("Go", first);
        _listener.RegisterGameEventAuto("Go", second);

        // The callbacks of a broadcast are settled when it starts: second still runs after being
        // unregistered, and added waits for the next broadcast.
        _bus.Broadcast("Go");
        Assert.Equal(["first", "second"], heard);
        _bus.Broadcast("Go");
        Assert.Equal(["first", "second", "added"], heard);
    }

    [Fact]
    public void A_destroyed_component_gets_no_more_events()
    {
        _listener.RegisterGameEventAuto("Done", _listener.OnNothing);
        _listener.DestroyNow();
        _bus.Broadcast("Done");
        Assert.Empty(_listener.Heard);
    }

    /// <summary>
    /// The bare callback adds 1 and the one registered through the component adds 10. A total of 11
    /// would mean that the event itself kept the bare callback alive.
    /// </summary>
    [Fact]
    public void Events_keep_only_the_callbacks_of_components_in_memory()
    {
        var calls = new StrongBox<int>();
        RegisterBare(_bus, calls);
        _listener.RegisterGameEvent("Done", _ => calls.Value += 10);
        GC.Collect();
        _bus.Broadcast("Done");
        Assert.Equal(10, calls.Value);

        // Kept out of line so that no temporary of the test method still refers to the delegate
        // when the collection runs.
        [MethodImpl(MethodImplOptions.NoInlining)]
        static void RegisterBare(GameEvent bus, StrongBox<int> calls) => bus.Register("Done", _ => calls.Value++);
    }

    [Fact]
    public void No_event_is_declared_twice()
    {
        // Reads the static fields whose type name starts with NamedEvent, which covers generic
        // variants as well. The check for one known event guards against a search that finds
        // nothing, because an empty list would count as distinct.
        var names = typeof(GameEvent).Assembly.GetTypes()
            .SelectMany(type => type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
            .Where(field => field.FieldType.Name.StartsWith("NamedEvent", StringComparison.Ordinal))
            .Select(field => field.GetValue(null)!.ToString())
            .ToArray();
        Assert.Contains("NamedEvent { Name = LoadingDetailStart }", names);
        Assert.Distinct(names);
    }

    [Fact]
    public void Removing_a_callback_removes_all_its_entries_and_no_equal_callback()
    {
        var list = new WeakEvent<Action>();
        // Two separate delegates that compare as equal. Subtracting twice removes both of its
        // entries but leaves equal, so WeakEvent compares by reference.
        Action twice = _listener.OnNothing, equal = _listener.OnNothing;
        list = list + twice + twice + equal - twice;
        list.Invoke(static (call, _) => call(), 0);
        Assert.Single(_listener.Heard);
        Assert.True(list);
        Assert.False(list - equal);
        // The list holds its callbacks weakly, so equal must stay reachable until the checks are
        // over.
        GC.KeepAlive(equal);
    }
}
