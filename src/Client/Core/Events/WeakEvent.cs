using Zvk.Client.Core.Logging;
namespace Zvk.Client.Core.Events;

/// <summary>
/// Callbacks that live only as long as somebody else holds them. Edits made while an invocation runs wait in a copy for
/// the next one, so callbacks may add, remove and invoke as they like.
/// </summary>
public sealed class WeakEvent<T> where T : Delegate
{
    private List<WeakReference<T>> _callbacks = [];
    private List<WeakReference<T>>? _edited;

    /// <summary>Entries whose callback is gone count until an edit or an invocation drops them.</summary>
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

    /// <summary>Drops every entry of this very object, not of one that calls the same method.</summary>
    public void Remove(T item) => Edit().RemoveAll(entry => !entry.TryGetTarget(out var callback) || ReferenceEquals(callback, item));

    /// <summary>
    /// Hands each callback with the argument to <paramref name="call"/>, which should be static. One that throws is
    /// logged; the others follow.
    /// </summary>
    public void Invoke<TArgument>(Action<T, TArgument> call, TArgument argument)
    {
        TakeEdits();
        var next = 0;
        while (next < _callbacks.Count)
        {
            // One guard for a run of calls: setting one up for each costs as much as the call.
            try
            {
                // The list is read anew each time: a nested invocation may have put another in its place.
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
