using System.Text;
using Zvk.Client.Core.Time;

namespace Zvk.Client.Net.Http;

/// <summary>
/// A network connection with time-outs for reading and writing. It reads ahead: data that arrives behind a reply stays here for the next
/// reader. One reader and one writer at a time.
/// </summary>
public sealed class ConnectionStream(Stream stream) : IDisposable
{
    private const int InitialBuffer = 16384;
    private const int MaxLineLength = 1 << 20;

    /// <summary>Milliseconds that a single read may wait; -1 waits for ever.</summary>
    public int ReadTimeout { get; set; } = Timeout.Infinite;

    /// <inheritdoc cref="ReadTimeout"/>
    public int WriteTimeout { get; set; } = Timeout.Infinite;

    /// <summary>How many bytes have arrived in all.</summary>
    public long ReceivedCount { get; private set; }

    /// <summary>Bytes that have arrived and were not consumed yet. Valid until the next read.</summary>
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
        if (!reading.IsCompleted)
            _readTimer.CancelAfter(ReadTimeout);
        try
        {
            var count = await reading.ConfigureAwait(false);
            _end += count;
            ReceivedCount += count;
            return count > 0;
        }
        catch (OperationCanceledException) when (_readTimer.IsCancellationRequested)
        {
            throw new TimeoutException($"The server was silent for {ReadTimeout} ms.");
        }
        finally
        {
            _readTimer.CancelAfter(Timeout.Infinite);
        }
    }

    public async ValueTask SendAsync(ReadOnlyMemory<byte> data)
    {
        var writing = stream.WriteAsync(data, _writeTimer.Token);
        if (!writing.IsCompleted)
            _writeTimer.CancelAfter(WriteTimeout);
        try
        {
            await writing.ConfigureAwait(false);
        }
        catch (OperationCanceledException) when (_writeTimer.IsCancellationRequested)
        {
            throw new TimeoutException($"The server took nothing for {WriteTimeout} ms.");
        }
        finally
        {
            _writeTimer.CancelAfter(Timeout.Infinite);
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
            if (searched > MaxLineLength)
                throw new HTTPException("The server sent a line without an end.");
            if (!await ReceiveAsync().ConfigureAwait(false))
                throw new HTTPException("Unterminated Stream Encountered.");
        }
        length += searched;

        var line = Encoding.UTF8.GetString(Received[..length]).Trim();
        Consume(length + 1);
        return line;
    }

    public void Dispose() => stream.Dispose();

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
        var target = unread.Length > _buffer.Length / 2 ? new byte[_buffer.Length * 2] : _buffer;
        unread.CopyTo(target);
        (_buffer, _start, _end) = (target, 0, unread.Length);
    }
}
