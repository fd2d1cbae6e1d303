/*
 * Listens on a free loopback port and plays back a script of HTTP replies over real sockets. The
 * constructor starts an accept loop, which hands each connection to a ServeAsync task of its own.
 * The connections share one reply queue, so replies are taken in the order in which whole requests
 * arrive, whichever connection they come on.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Zvk.Tests.Client.Net;

/// <summary>
/// Answers one request after the other with the given bytes, on whatever connection it comes, and keeps what clients have
/// sent. "{url}" stands for its own address. An empty reply drops the connection, a null one leaves the client waiting.
/// </summary>
internal sealed class RawServer : IDisposable
{
    public string Url => $"http://127.0.0.1:{((IPEndPoint)_listener.LocalEndpoint).Port}";
    public int Connections => _connections;
    public string[] Requests => [.. _requests.Select(Encoding.Latin1.GetString)];

    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    private readonly ConcurrentQueue<string?> _replies;
    private readonly ConcurrentQueue<byte[]> _requests = [];
    private int _connections;

    public RawServer(params string?[] replies)
    {
        _replies = new(replies);
        _listener.Start();
        _ = AcceptAsync();
    }

    /// <summary>
    /// Counts characters, which equals the bytes sent only as long as the body stays within
    /// Latin-1. Extra headers have to bring their own line breaks.
    /// </summary>
    public static string Ok(string body, string headers = "") => $"HTTP/1.1 200 OK\r\n{headers}content-length: {body.Length}\r\n\r\n{body}";

    /// <summary>
    /// Ends the accept loop through the exception of the pending accept; connections already
    /// accepted stay open.
    /// </summary>
    public void Dispose() => _listener.Dispose();

    private async Task AcceptAsync()
    {
        try
        {
            while (true)
            {
                var client = await _listener.AcceptTcpClientAsync();
                _connections++;
                _ = ServeAsync(client);
            }
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
        }
    }

    private async Task ServeAsync(TcpClient client)
    {
        using var _ = client;
        var stream = client.GetStream();
        var received = new List<byte>();
        var buffer = new byte[4096];
        try
        {
            while (true)
            {
                while (!IsWhole(received))
                {
                    var count = await stream.ReadAsync(buffer);
                    if (count == 0)
                        return;
                    received.AddRange(buffer.AsSpan(0, count));
                }
                // Recorded before the answer goes out, so a client that has its reply also finds
                // its request in Requests.
                _requests.Enqueue([.. received]);
                received.Clear();

                // A script that has run out closes the connection just as an empty reply does.
                if (!_replies.TryDequeue(out var reply) || reply == "")
                    return;
                if (reply is not null)
                    await stream.WriteAsync(Encoding.Latin1.GetBytes(reply.Replace("{url}", Url)));
                if (reply?.Contains("connection: close") == true)
                    return;
            }
        }
        catch (IOException)
        {
        }
    }

    /// <summary>
    /// Needs a lower-case content-length line in each request, even in one without a body. With the
    /// blank line at 33 and a length of 2, the request is whole at 33 + 4 + 2 = 39 bytes.
    /// </summary>
    private static bool IsWhole(List<byte> received)
    {
        var text = Encoding.Latin1.GetString([.. received]);
        var head = text.IndexOf("\r\n\r\n", StringComparison.Ordinal);
        if (head < 0)
            return false;
        var length = text[..head].Split("content-length: ")[1].Split('\r')[0];
        return text.Length == head + 4 + int.Parse(length);
    }
}
