using System.Diagnostics;
using Zvk.Engine.Frame;

namespace Zvk.Engine.Assets;

/// <summary>
/// An asset whose loading is being finished on the game's thread, bit by bit. All of them together take about a millisecond of a frame:
/// after half a millisecond, no further step begins.
/// </summary>
public sealed class AssetLoad : Pending
{
    private static readonly TimeSpan _budget = TimeSpan.FromMilliseconds(0.5);
    private static readonly Queue<AssetLoad> _queue = new();

    private readonly Bundle _bundle;
    private bool _done;

    internal AssetLoad(Bundle bundle)
    {
        _bundle = bundle;
        _queue.Enqueue(this);
    }

    public override bool IsDone => _done;

    /// <summary>Null while it is under way, and for an empty bundle.</summary>
    public Asset? Result { get; private set; }

    internal static void Advance()
    {
        var start = Stopwatch.GetTimestamp();
        // In a stepped game each frame finishes all loads, however slow the machine is.
        while (_queue.TryPeek(out var load) && (GameLoop.Stepped || Stopwatch.GetElapsedTime(start) < _budget))
        {
            load._done = load._bundle.TakeSlice(out var asset);
            load.Result = asset;
            if (load._done)
                _queue.Dequeue();
        }
    }
}
