namespace Zvk.Client.Core.Data;

/// <summary>
/// A dictionary that doesn't keep its values alive. A value that was garbage-collected reads as null, like a missing one.
/// </summary>
public sealed class WeakReferenceDictionary<TKey, TValue> where TKey : notnull where TValue : class
{
    private readonly Dictionary<TKey, WeakReference<TValue>> _values = [];

    /// <summary>Writing null removes the key.</summary>
    public TValue? this[TKey key]
    {
        get => _values.TryGetValue(key, out var entry) && entry.TryGetTarget(out var value) ? value : null;
        set
        {
            if (value is null)
                _values.Remove(key);
            else
                _values[key] = new(value);
        }
    }
}
