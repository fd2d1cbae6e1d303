using System.Text;
using Zvk.Client.Core;

namespace Zvk.Client.Net.Http;

/// <summary>
/// Both directions of one connection, with a time-out for each wait. It reads ahead: what one reply leaves over stays
/// here for the next reader. One reader and one writer at a time.
/// </summary>
public sealed class ConnectionStream(Stream stream) : IDisposable
{
    private const int InitialBuffer = 16384;

    /// <summary>Milliseconds that a single read may wait; -1 waits for ever.</summary>
    public int ReadTimeout { get; set; } = Timeout.Infinite;

    /// <inheritdoc cref="ReadTimeout"/>
    public int WriteTimeout { get; set; } = Timeout.Infinite;

    /// <summary>Received and not yet consumed. Valid until the next read.</summary>
    public ReadOnlySpan<byte> Received => _buffer.AsSpan(_start, _end - _start);

    private readonly CancellationTokenSource _readTimer = new(Timeout.InfiniteTimeSpan, GameTime.Device);
    private readonly CancellationTokenSource _writeTimer = new(Timeout.InfiniteTimeSpan, GameTime.Device);
    private byte[] _buffer = new byte[InitialBuffer];
    private int _start;
    private int _end;

    public void Consume(int count) => _start += count;

    /// <summary>Adds what arrives next to <see cref="Received"/>; false at the end of the stream.</summary>
    public async ValueTask<bool> ReceiveAsync()
    {
        MakeRoom();
        var reading = stream.ReadAsync(_buffer.AsMemory(_end), _readTimer.Token);
        var count = reading.IsCompletedSuccessfully ? reading.Result : await Within(ReadTimeout, _readTimer, reading.AsTask()).ConfigureAwait(false);
        _end += count;
        return count > 0;
    }

    public async ValueTask SendAsync(ReadOnlyMemory<byte> data)
    {
        var writing = stream.WriteAsync(data, _writeTimer.Token);
        if (!writing.IsCompletedSuccessfully)
            await Within(WriteTimeout, _writeTimer, Sent(writing)).ConfigureAwait(false);

        static async Task<int> Sent(ValueTask writing)
        {
            await writing.ConfigureAwait(false);
            return 0;
        }
    }

    /// <summary>The next line without its end and without white space around it.</summary>
    public async ValueTask<string> ReadLineAsync()
    {
        var searched = 0;
        int length;
        while ((length = Received[searched..].IndexOf((byte)'\n')) < 0)
        {
            searched = Received.Length;
            if (!await ReceiveAsync().ConfigureAwait(false))
                throw new HTTPException("Unterminated Stream Encountered.");
        }
        length += searched;

        var line = Encoding.UTF8.GetString(Received[..length]).Trim();
        Consume(length + 1);
        return line;
    }

    public void Dispose() => stream.Dispose();

    private static async Task<int> Within(int milliseconds, CancellationTokenSource timer, Task<int> work)
    {
        try
        {
            timer.CancelAfter(milliseconds);
            return await work.ConfigureAwait(false);
        }
        catch (OperationCanceledException) when (timer.IsCancellationRequested)
        {
            throw new TimeoutException($"The server was silent for {milliseconds} ms.");
        }
        finally
        {
            timer.CancelAfter(Timeout.Infinite);
        }
    }

    private void MakeRoom()
    {
        if (_start == _end)
        {
            _start = _end = 0;
            if (_buffer.Length > InitialBuffer)
                _buffer = new byte[InitialBuffer];
        }
        if (_end < _buffer.Length)
            return;

        var unread = Received;
        var roomy = unread.Length > _buffer.Length / 2 ? new byte[_buffer.Length * 2] : _buffer;
        unread.CopyTo(roomy);
        (_buffer, _start, _end) = (roomy, 0, unread.Length);
    }
}
