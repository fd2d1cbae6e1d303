namespace Zvk.Engine.Objects;

/// <summary>Which idle object a <see cref="Pool{T}"/> hands out next.</summary>
public enum PoolOrder
{
    /// <summary>The one that has been idle longest.</summary>
    LongestIdle,

    /// <summary>The one that was made first.</summary>
    FirstMade,
}

/// <summary>
/// Reuses objects that come and go often: what was given back is handed out again, and a new one is made only when none is idle.
/// The owner of the pool activates and deactivates them. An object must not be given back twice.
/// </summary>
public sealed class Pool<T>(Func<T> make, PoolOrder order = PoolOrder.LongestIdle) where T : class
{
    private readonly PriorityQueue<T, long> _idle = new();
    private readonly Dictionary<T, long> _creationNumbers = new(ReferenceEqualityComparer.Instance);
    private long _returnCount;
    private long _madeCount;

    /// <summary>How many objects there are, idle or lent out.</summary>
    public int Count => _creationNumbers.Count;

    public int Idle => _idle.Count;

    public T Take() => _idle.TryDequeue(out var thing, out _) ? thing : Make();

    public void Give(T thing) => _idle.Enqueue(thing, order == PoolOrder.FirstMade ? _creationNumbers[thing] : _returnCount++);

    /// <summary>Forgets an object that was lent out and has been destroyed.</summary>
    public void Drop(T thing) => _creationNumbers.Remove(thing);

    /// <summary>Makes objects in advance, until this many are idle.</summary>
    public void Fill(int count)
    {
        while (_idle.Count < count)
            Give(Make());
    }

    /// <summary>Forgets all objects and returns them. Those that are lent out must not be given back any more.</summary>
    public IReadOnlyCollection<T> Clear()
    {
        T[] all = [.. _creationNumbers.Keys];
        _creationNumbers.Clear();
        _idle.Clear();
        return all;
    }

    private T Make()
    {
        var thing = make();
        _creationNumbers.Add(thing, _madeCount++);
        return thing;
    }
}
