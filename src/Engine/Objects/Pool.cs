namespace Zvk.Engine.Objects;

/// <summary>Which of the idle things a <see cref="Pool{T}"/> hands out.</summary>
public enum PoolOrder
{
    /// <summary>The one that has rested longest.</summary>
    LongestIdle,

    /// <summary>The one that was made first.</summary>
    FirstMade,
}

/// <summary>
/// Things that come and go without garbage: what was given back is handed out again, and a new one is made only when none is idle.
/// Switching them on and off is the business of whoever owns the pool. Give nothing back twice.
/// </summary>
public sealed class Pool<T>(Func<T> make, PoolOrder order = PoolOrder.LongestIdle) where T : class
{
    private readonly PriorityQueue<T, long> _idle = new();
    private readonly Dictionary<T, long> _numbers = new(ReferenceEqualityComparer.Instance);
    private long _returns;
    private long _made;

    /// <summary>How many there are, idle or lent out.</summary>
    public int Count => _numbers.Count;

    public int Idle => _idle.Count;

    public T Take() => _idle.TryDequeue(out var thing, out _) ? thing : Make();

    public void Give(T thing) => _idle.Enqueue(thing, order == PoolOrder.FirstMade ? _numbers[thing] : _returns++);

    /// <summary>Forgets something that was lent out and has been destroyed.</summary>
    public void Drop(T thing) => _numbers.Remove(thing);

    /// <summary>Makes some beforehand, until so many are idle.</summary>
    public void Fill(int count)
    {
        while (_idle.Count < count)
            Give(Make());
    }

    /// <summary>Forgets everything, and tells what there was: what is lent out must not be given back any more.</summary>
    public IReadOnlyCollection<T> Clear()
    {
        T[] all = [.. _numbers.Keys];
        _numbers.Clear();
        _idle.Clear();
        return all;
    }

    private T Make()
    {
        var thing = make();
        _numbers.Add(thing, _made++);
        return thing;
    }
}
