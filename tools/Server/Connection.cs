using System.Net.Sockets;
using System.Threading.Channels;

namespace Zvk.Server;

/// <summary>
/// The WebSocket of a session. Frames are sent in their order by a task of its own, so a client that doesn't read blocks nobody.
/// </summary>
internal sealed class Connection(Socket socket, Stream output)
{
    /// <summary>Milliseconds between the halves of a split frame.</summary>
    private const int SplitPause = 20;

    /// <summary>Frames that may wait. A client that reads none of them would fill the memory otherwise.</summary>
    private const int MostWaiting = 2000;

    private readonly Channel<(byte[] Bytes, bool Pause)> _waiting = Channel.CreateBounded<(byte[], bool)>(MostWaiting);

    /// <summary>Whether everything is dropped, in both directions, though the connection stays open.</summary>
    public volatile bool Dead;

    public void Write(Frame frame) => Write(frame.ToBytes(), false);

    /// <summary>Sends a frame in two writes with a pause between them, so that the client first reads half of it.</summary>
    public void WriteSplit(Frame frame)
    {
        var bytes = frame.ToBytes();
        Write(bytes[..(bytes.Length / 2)], true);
        Write(bytes[(bytes.Length / 2)..], false);
    }

    /// <summary>Says that nothing more will be written. Frames that wait are still sent.</summary>
    public void End() => _waiting.Writer.TryComplete();

    public void Reset() => socket.Close(0);

    private void Write(byte[] bytes, bool pause)
    {
        if (!_waiting.Writer.TryWrite((bytes, pause)))
            Reset();
    }

    /// <summary>Runs until <see cref="End"/>, or until the client has gone.</summary>
    public async Task WriteAll(CancellationToken stop)
    {
        try
        {
            await foreach (var (bytes, pause) in _waiting.Reader.ReadAllAsync(stop))
            {
                if (Dead)
                    continue;
                await output.WriteAsync(bytes, stop);
                if (pause || !_waiting.Reader.TryPeek(out _))
                    await output.FlushAsync(stop);
                if (pause)
                    await Task.Delay(SplitPause, stop);
            }
        }
        catch (Exception e) when (e is IOException or ObjectDisposedException or OperationCanceledException)
        {
            // The client has gone. Its session keeps what was not acknowledged.
        }
    }
}
