using Zvk.Client.Core.Logging;
namespace Zvk.Client.Core.Events;

/// <summary>
/// A list of callbacks that it doesn't keep alive: somebody else must hold them. Changes made during an invocation apply from the next
/// one on, so callbacks may add, remove and invoke as they like.
/// </summary>
public sealed class WeakEvent<T> where T : Delegate
{
    private List<WeakReference<T>> _callbacks = [];
    private List<WeakReference<T>>? _edited;

    /// <summary>Whether there are callbacks. Those that were garbage-collected count until a change or an invocation drops them.</summary>
    public static implicit operator bool(WeakEvent<T> list) => (list._edited ?? list._callbacks).Count > 0;

    public static WeakEvent<T> operator +(WeakEvent<T> list, T item)
    {
        list.Add(item);
        return list;
    }

    public static WeakEvent<T> operator -(WeakEvent<T> list, T item)
    {
        list.Remove(item);
        return list;
    }

    public void Add(T item) => Edit().Add(new(item));

    /// <summary>Removes this very delegate, each time it was added. An equal one, which calls the same method, stays.</summary>
    public void Remove(T item) => Edit().RemoveAll(entry => !entry.TryGetTarget(out var callback) || ReferenceEquals(callback, item));

    /// <summary>
    /// Passes each callback to <paramref name="call"/>, which should be static, together with the argument. When one throws, the error is
    /// logged and the others are still called.
    /// </summary>
    public void Invoke<TArgument>(Action<T, TArgument> call, TArgument argument)
    {
        TakeEdits();
        var next = 0;
        while (next < _callbacks.Count)
        {
            // One try block for many calls: entering one for each costs as much as the call.
            try
            {
                // The field is read each time, since a nested invocation may have replaced the list.
                while (next < _callbacks.Count)
                {
                    if (!_callbacks[next].TryGetTarget(out var callback))
                    {
                        _callbacks.RemoveAt(next);
                        continue;
                    }
                    next++;
                    call(callback, argument);
                }
            }
            catch (Exception error)
            {
                GameDebug.LogError("WeakEvent", error);
            }
        }
    }

    private List<WeakReference<T>> Edit() => _edited ??= _callbacks.FindAll(static entry => entry.TryGetTarget(out _));

    private void TakeEdits()
    {
        if (_edited is null)
            return;
        _callbacks = _edited;
        _edited = null;
    }
}
