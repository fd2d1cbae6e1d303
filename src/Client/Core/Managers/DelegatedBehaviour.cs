using System.Collections;
using System.Numerics;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Scripting;
using Zvk.Widgets;

namespace Zvk.Client.Core.Managers;

/// <summary>
/// Base of every component that binds data or listens to events. The event bus and the data table hold callbacks weakly; the records kept
/// here hold them strongly, so a subscription lives until <see cref="ClearUp"/> and no longer.
/// </summary>
public abstract partial class DelegatedBehaviour : Component, IDisposable
{
    private const string Letters = "1234567890abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";

    private readonly List<DataBindingContext> _dataBindings = [];
    private readonly List<GameEventContext> _gameEvents = [];

    // By callback. Two delegates of one method and target are equal, so whoever unregisters a method finds the wrapper made for it.
    private readonly Dictionary<Delegate, DataBindingCallback> _dataBindingWrappers = [];
    private readonly Dictionary<Delegate, GameEventCallback> _gameEventWrappers = [];

    /// <summary>Ends every subscription made through this component. It may subscribe again afterwards.</summary>
    public virtual void ClearUp()
    {
        Release(_dataBindings, static record => record.Delete());
        Release(_gameEvents, static record => GameEvent.Instance?.Unregister(record.Key, record.Callback));
        Release(_requests, static request => request.Detach());
        Release(_webSocketListeners, static entry => entry.Record.Delete());
        _dataBindingWrappers.Clear();
        _gameEventWrappers.Clear();
    }

    public virtual void Dispose()
    {
        ClearUp();
        GC.SuppressFinalize(this);
    }

    protected override void BaseDestroyed() => ClearUp();

    /// <summary>
    /// Calls back whenever the path is written, and at once with the current value if <paramref name="autoTrigger"/> is set. Keys in
    /// braces stand for the values stored under them, in this and every other path.
    /// </summary>
    public void Bind(string path, DataBindingCallback callback, bool autoTrigger = false)
    {
        if (DataBindingManager.Instance is not { } manager)
            return;
        // The record is added first: the callback may unbind itself in its first call.
        var record = new DataBindingContext(DataBindingManager.PerformSubstitution(path), callback);
        _dataBindings.Add(record);
        manager.DefaultDataBinding.Bind(record.Key, record.Callback, autoTrigger);
    }

    public void Unbind(string path, DataBindingCallback callback)
    {
        if (DataBindingManager.Instance is not { } manager)
            return;
        var record = Take(_dataBindings, new(DataBindingManager.PerformSubstitution(path), callback));
        manager.DefaultDataBinding.Unbind(record.Key, record.Callback);
    }

    /// <summary>The callback gets the default of T when the value is not a T.</summary>
    public void BindAs<T>(string path, Action<T?> callback, bool autoTrigger = false) => Bind(path, Wrap(callback), autoTrigger);

    public void UnbindAs<T>(string path, Action<T?> callback) => Unbind(path, Wrap(callback));

    public void SetData(string path, object? data) =>
        DataBindingManager.Instance?.DefaultDataBinding.SetData(DataBindingManager.PerformSubstitution(path), data);

    public void SetDataAs<T>(string path, T? data) => SetData(path, data);

    public object? GetData(string path) =>
        DataBindingManager.Instance?.DefaultDataBinding.GetData(DataBindingManager.PerformSubstitution(path));

    /// <summary>The default of T when there is no value or it is not a T: nothing is converted.</summary>
    public T? GetDataAs<T>(string path) => GetData(path) is T data ? data : default;

    /// <summary>
    /// Whether the server's table of switches at this path has the switch set to true. Any other value counts as off, though Lua takes
    /// even 0 and "off" as true.
    /// </summary>
    private protected bool IsOn(string path, string name) => GetDataAs<LuaTable>(path)?.Get<object>(name) is true;

    public bool IsBinded(string path) =>
        DataBindingManager.Instance?.DefaultDataBinding.IsBinded(DataBindingManager.PerformSubstitution(path)) == true;

    /// <summary>Empties the shared data table: all values and all subscribers, also those of other components.</summary>
    public void ClearDataBinding() => DataBindingManager.Instance?.DefaultDataBinding.Clear();

    public void RegisterGameEvent(string eventName, GameEventCallback callback) =>
        _gameEvents.Add(GameEvent.Instance!.Register(eventName, callback));

    public void UnregisterGameEvent(string eventName, GameEventCallback callback)
    {
        var record = Take(_gameEvents, new(eventName, callback));
        GameEvent.Instance!.Unregister(record.Key, record.Callback);
    }

    /// <summary>For a callback of any signature: it gets the event's arguments one by one.</summary>
    public void RegisterGameEventAuto(string eventName, Delegate? callback)
    {
        if (callback is null)
            return;
        if (!_gameEventWrappers.TryGetValue(callback, out var wrapper))
            _gameEventWrappers[callback] = wrapper = ArgumentList.Spread(callback);
        RegisterGameEvent(eventName, wrapper);
    }

    public void UnregisterGameEventAuto(string eventName, Delegate? callback)
    {
        if (callback is not null && _gameEventWrappers.TryGetValue(callback, out var wrapper))
            UnregisterGameEvent(eventName, wrapper);
    }

    /// <summary>
    /// Calls back when the event is raised. Scripts may raise it too: their numbers are converted to the types of the callback's
    /// parameters.
    /// </summary>
    private protected void Listen(NamedEvent gameEvent, Action callback) => RegisterGameEventAuto(gameEvent.Name, callback);
    private protected void Listen<T>(NamedEvent<T> gameEvent, Action<T> callback) => RegisterGameEventAuto(gameEvent.Name, callback);
    private protected void Listen<T1, T2>(NamedEvent<T1, T2> gameEvent, Action<T1, T2> callback) => RegisterGameEventAuto(gameEvent.Name, callback);
    private protected void Listen<T1, T2, T3>(NamedEvent<T1, T2, T3> gameEvent, Action<T1, T2, T3> callback) => RegisterGameEventAuto(gameEvent.Name, callback);
    private protected void Listen<T1, T2, T3, T4>(NamedEvent<T1, T2, T3, T4> gameEvent, Action<T1, T2, T3, T4> callback) => RegisterGameEventAuto(gameEvent.Name, callback);

    public void BroadcastGameEvent(string eventName, params object?[] param) => GameEvent.Instance?.Broadcast(eventName, param);

    // Scripts call these to turn a Lua function into a delegate of that type.
    public Action MakeDelegate(Action method) => method;
    public Action<T1> MakeDelegate<T1>(Action<T1> method) => method;
    public Action<T1, T2> MakeDelegate<T1, T2>(Action<T1, T2> method) => method;
    public Action<T1, T2, T3> MakeDelegate<T1, T2, T3>(Action<T1, T2, T3> method) => method;
    public Action<T1, T2, T3, T4> MakeDelegate<T1, T2, T3, T4>(Action<T1, T2, T3, T4> method) => method;

    /// <summary>Calls back after that many frames; for 0, before this method returns.</summary>
    public Routine DelayInvokeInFrames(int frames, Action callback)
    {
        return StartRoutine(Steps());

        IEnumerator Steps()
        {
            for (var i = 0; i < frames; i++)
                yield return null;
            callback();
        }
    }

    /// <summary>Calls back after this frame has been drawn.</summary>
    public Routine DelayInvokeEndOfFrame(Action callback)
    {
        return StartRoutine(Steps());

        IEnumerator Steps()
        {
            yield return EndOfFrame.Instance;
            callback();
        }
    }

    public Routine DelayInvokeInSeconds(float seconds, Action callback) => StartRoutine(After(seconds, callback, scaled: false));

    public Routine DelayInvokeInScaledSeconds(float seconds, Action callback) => StartRoutine(After(seconds, callback, scaled: true));

    /// <summary>
    /// Calls back at once, and again after each of <paramref name="times"/> waits. Never calls for 0; never ends for a negative number.
    /// </summary>
    public Routine RepeatInvokeInSeconds(float seconds, Action callback, int times) =>
        StartRoutine(Repeat(seconds, callback, times, scaled: false));

    public Routine RepeatInvokeInScaledSeconds(float seconds, Action callback, int times) =>
        StartRoutine(Repeat(seconds, callback, times, scaled: true));

    /// <summary>
    /// The bounds of all widgets below <paramref name="trans"/>, also of hidden ones, in the space of <paramref name="rootTrans"/>.
    /// </summary>
    public Bounds CalculateRelativeWidgetBounds(Transform trans, Transform rootTrans) =>
        WidgetTools.CalculateRelativeWidgetBounds(rootTrans.Owner, trans.Owner, considerInactive: true);

    public Quaternion Euler2Quaternion(float x, float y, float z) => Angles.FromEuler(x, y, z);

    /// <summary>Random letters and digits, fewer than <paramref name="maxLen"/> but at least one.</summary>
    public string RandomChar(int maxLen)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(maxLen, 1);
        return Random.Shared.GetString(Letters, Random.Shared.Next(1, Math.Max(2, maxLen)));
    }

    // Adds up frame times, which are capped, instead of reading the clock: one long frame must not use up the whole wait.
    private static IEnumerator After(float seconds, Action callback, bool scaled)
    {
        for (var elapsed = 0f; elapsed < seconds;)
        {
            elapsed += scaled ? GameTime.deltaTime : GameTime.unscaledDeltaTime;
            yield return null;
        }
        callback();
    }

    private static IEnumerator Repeat(float seconds, Action callback, int times, bool scaled)
    {
        if (times != 0)
            callback();
        // An endless repetition without any wait would never let the frame end.
        if (times < 0)
            seconds = Math.Max(seconds, float.Epsilon);
        for (var i = 0; times < 0 || i < times; i++)
            yield return After(seconds, callback, scaled);
    }

    private DataBindingCallback Wrap<T>(Action<T?> callback)
    {
        if (!_dataBindingWrappers.TryGetValue(callback, out var wrapper))
            _dataBindingWrappers[callback] = wrapper = data => callback(data is T value ? value : default);
        return wrapper;
    }

    /// <summary>
    /// Removes the record that equals the given one from the list and returns it. It has the delegate that was registered; naming a
    /// method again creates a new, equal object, which the weak lists don't know.
    /// </summary>
    private static T Take<T>(List<T> records, T equal)
    {
        var index = records.IndexOf(equal);
        if (index < 0)
            return equal;
        var record = records[index];
        records.RemoveAt(index);
        return record;
    }

    /// <summary>Releases all records. When one fails, the others are released all the same.</summary>
    private static void Release<T>(List<T> records, Action<T> release)
    {
        foreach (var record in records.ToArray())
        {
            try
            {
                release(record);
            }
            catch (Exception error)
            {
                GameDebug.LogError("ClearUp", error);
            }
        }
        records.Clear();
    }
}
