using System.Diagnostics;
using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Films;

/// <summary>
/// Decodes a film on its own thread, a few pictures ahead of the one that is due. Picture numbers go on increasing when the film loops: to
/// go back, ask for the picture's number in the next loop. Thread and memory are freed after <see cref="Dispose"/>, when the current
/// picture is decoded.
/// </summary>
internal sealed class Projector : IDisposable
{
    /// <summary>How many decoded pictures are kept: the one on show, and those that come next.</summary>
    private const int Slots = 4;

    /// <summary>Pictures that are late are skipped, unless the film has stood still for this long.</summary>
    private static readonly TimeSpan _longestStill = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan _longestWait = TimeSpan.FromSeconds(5);

    private readonly object _lock = new();
    private readonly Film _film;
    private readonly int _size;
    private readonly long[] _numbers = new long[Slots];
    private Scratch? _pixels;
    private int _first;
    private int _count;
    private long _due;
    private bool _failed;
    private bool _closing;

    public Projector(Film film)
    {
        _film = film;
        _size = film.Width * film.Height * 4;
        new Thread(Run) { IsBackground = true, Name = "Film" }.Start();
    }

    /// <summary>The pixels of the picture on show. They don't change until <see cref="Show"/> is called again.</summary>
    public ReadOnlySpan<byte> Pixels => _pixels!.GetSpan().Slice(_first * _size, _size);

    /// <summary>
    /// Advances to the picture that is due, or to the last one before it that is decoded, and returns its number; −1 if there is none yet. In a
    /// stepped game it waits until the picture is decoded.
    /// </summary>
    /// <param name="isDamaged">True if no picture after this one can be decoded.</param>
    public long Show(long due, out bool isDamaged)
    {
        lock (_lock)
        {
            _due = due;
            Drop();
            while (GameLoop.Stepped && !_failed && (_count == 0 || _numbers[_first] < due))
            {
                Monitor.PulseAll(_lock);
                if (!Monitor.Wait(_lock, _longestWait))
                    break;
                Drop();
            }
            isDamaged = _failed && _count <= 1;
            return _count == 0 ? -1 : _numbers[_first];
        }
    }

    /// <summary>
    /// Lets the thread decode more pictures in place of those that <see cref="Show"/> left behind. Call it after the upload, which decoding
    /// may slow down.
    /// </summary>
    public void Continue()
    {
        lock (_lock)
            Monitor.PulseAll(_lock);
    }

    public void Dispose()
    {
        lock (_lock)
        {
            _closing = true;
            Monitor.PulseAll(_lock);
        }
    }

    /// <summary>Drops the pictures before the one that is due.</summary>
    private void Drop()
    {
        while (_count > 1 && _numbers[(_first + 1) % Slots] <= _due)
        {
            _first = (_first + 1) % Slots;
            _count--;
        }
    }

    private void Run()
    {
        try
        {
            using var reel = new Reel(_film);
            _pixels = new(_size * Slots);
            Decode(reel);
        }
        catch (Exception error)
        {
            // For example for lack of memory.
            Log.Exception(error);
            Fail();
        }
        lock (_lock)
        {
            while (!_closing)
                Monitor.Wait(_lock);
        }
        (_pixels as IDisposable)?.Dispose();
    }

    private void Decode(Reel reel)
    {
        var lastShown = Stopwatch.GetTimestamp();
        for (long number = 0; WaitForRoom(ref number, out var slot, out var isLate); number++)
        {
            if (!reel.Decode((int)(number % _film.Count)))
            {
                Fail();
                return;
            }
            if (isLate && Stopwatch.GetElapsedTime(lastShown) < _longestStill)
                continue;
            reel.CopyTo(_pixels!.GetSpan().Slice(slot * _size, _size));
            lastShown = Stopwatch.GetTimestamp();
            Add(number);
        }
    }

    /// <summary>Waits until there is a free slot for another picture; false when the projector was disposed.</summary>
    /// <param name="number">The next picture to decode. Jumps ahead to the last key frame before the picture that is due.</param>
    private bool WaitForRoom(ref long number, out int slot, out bool isLate)
    {
        lock (_lock)
        {
            while (_count == Slots && !_closing)
                Monitor.Wait(_lock);
            var picture = (int)(_due % _film.Count);
            number = Math.Max(number, _due - picture + _film.KeyFrameOf(picture));
            isLate = number < _due;
            slot = (_first + _count) % Slots;
            return !_closing;
        }
    }

    private void Add(long number)
    {
        lock (_lock)
        {
            _numbers[(_first + _count) % Slots] = number;
            _count++;
            Monitor.PulseAll(_lock);
        }
    }

    private void Fail()
    {
        lock (_lock)
        {
            _failed = true;
            Monitor.PulseAll(_lock);
        }
    }
}
