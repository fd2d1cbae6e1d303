using System.Diagnostics;
using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Films;

/// <summary>
/// Decodes a film on a thread of its own, a few pictures ahead of the one that is due. Pictures are counted on through all rounds, and whoever
/// wants an earlier one asks for it in the next round. Thread and memory go after <see cref="Dispose"/>, as soon as the picture in work is done.
/// </summary>
internal sealed class Projector : IDisposable
{
    /// <summary>One is on show, the others lie ready.</summary>
    private const int Places = 4;

    /// <summary>A late picture is left out, unless nothing has moved for so long: better late than never.</summary>
    private static readonly TimeSpan _longestStill = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan _longestWait = TimeSpan.FromSeconds(5);

    private readonly object _lock = new();
    private readonly Film _film;
    private readonly int _size;
    private readonly long[] _numbers = new long[Places];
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

    /// <summary>The pixels on show. They stay as they are until <see cref="Show"/> is called again.</summary>
    public ReadOnlySpan<byte> Pixels => _pixels!.GetSpan().Slice(_first * _size, _size);

    /// <summary>
    /// Goes on to the picture that is due, or to the last before it that is there: gives its number, −1 before the first. A stepped game waits for it.
    /// </summary>
    /// <param name="isDamaged">None after this one can be decoded.</param>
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

    /// <summary>Decodes further pictures where <see cref="Show"/> made room. Call it after the upload, which the other thread may slow down.</summary>
    public void GoOn()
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

    /// <summary>What comes before the picture that is due.</summary>
    private void Drop()
    {
        while (_count > 1 && _numbers[(_first + 1) % Places] <= _due)
        {
            _first = (_first + 1) % Places;
            _count--;
        }
    }

    private void Run()
    {
        try
        {
            using var reel = new Reel(_film);
            _pixels = new(_size * Places);
            Decode(reel);
        }
        catch (Exception error)
        {
            // Too little memory, for one.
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
        for (long number = 0; WaitForRoom(ref number, out var place, out var isLate); number++)
        {
            if (!reel.Turn((int)(number % _film.Count)))
            {
                Fail();
                return;
            }
            if (isLate && Stopwatch.GetElapsedTime(lastShown) < _longestStill)
                continue;
            reel.CopyTo(_pixels!.GetSpan().Slice(place * _size, _size));
            lastShown = Stopwatch.GetTimestamp();
            Add(number);
        }
    }

    /// <summary>False at the end of all.</summary>
    /// <param name="number">The next picture. It leaps on if the one that is due can be reached without those between.</param>
    private bool WaitForRoom(ref long number, out int place, out bool isLate)
    {
        lock (_lock)
        {
            while (_count == Places && !_closing)
                Monitor.Wait(_lock);
            var picture = (int)(_due % _film.Count);
            number = Math.Max(number, _due - picture + _film.BeginningOf(picture));
            isLate = number < _due;
            place = (_first + _count) % Places;
            return !_closing;
        }
    }

    private void Add(long number)
    {
        lock (_lock)
        {
            _numbers[(_first + _count) % Places] = number;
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
