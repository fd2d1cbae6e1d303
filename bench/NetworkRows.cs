/*
 * Measures the HTTP client's speed, memory and start of parallel requests against a server in the
 * same process, so no outside network distorts the numbers. PlainServer accepts connections on one
 * thread and serves each on another, choosing its answer by the start of the path: a short text, a
 * large file, or nothing at all. The rows send through Send, which waits for the answer and throws
 * unless it is a 200. Each row disposes of its servers, and the download rows delete the file they
 * wrote.
 */
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Zvk.Client.Net.Http;
using Zvk.Engine.Platform;

namespace Zvk.Bench;

/// <summary>The HTTP client against the platform's own and against bare sockets, all on this machine.</summary>
internal static class NetworkRows
{
    /// <summary>
    /// Must be a multiple of the server's chunk, which is always written whole: 2,000 chunks of
    /// 50,000 bytes give exactly the announced length.
    /// </summary>
    private const int FileLength = 100_000_000;
    private const int BufferSize = 4096;

    public static readonly Row[] All =
    [
        new("1,000 small requests on one connection", 1.1, SmallRequests),
        new("download to a file, against a bare loop with 4,096 B", 1.25, Download),
        new("memory of a download to a file, against 1 MB", 1, DownloadMemory),
        new("25 requests to 5 slow servers: until the last is sent, against 50 ms", 1, ManyStarts),
    ];

    private static Result SmallRequests()
    {
        using var server = new PlainServer();
        using var stock = new HttpClient();
        // Both clients wait for each answer before the next request, so neither gains by sending
        // in parallel.
        return Result.Compare(
            () =>
            {
                for (var i = 0; i < 1000; i++)
                    Send(new Request("GET", server.Url));
            },
            () =>
            {
                for (var i = 0; i < 1000; i++)
                    stock.GetByteArrayAsync(server.Url).GetAwaiter().GetResult();
            });
    }

    /// <summary>
    /// Creates an empty file, which the caller must delete. The temporary folder is registered with
    /// Folders before a request is given a path in it.
    /// </summary>
    private static string NewFile()
    {
        Folders.Use(Path.GetTempPath());
        return Path.GetTempFileName();
    }

    private static Result Download()
    {
        using var server = new PlainServer();
        var path = NewFile();
        try
        {
            return Result.Compare(() => Send(new Request("GET", server.Url + "file") { outputPath = path }), () => CopyBare(server, path), 5);
        }
        finally
        {
            File.Delete(path);
        }
    }

    private static Result DownloadMemory()
    {
        using var server = new PlainServer();
        var path = NewFile();
        try
        {
            // A small request first, so that what the client allocates only once, on first use,
            // doesn't count for the download.
            Send(new Request("GET", server.Url));
            var before = GC.GetTotalAllocatedBytes(true);
            Send(new Request("GET", server.Url + "file") { outputPath = path });
            // The counter covers all threads of the process, the server's included. In megabytes
            // the value is also the ratio to 1 MB: 400,000 bytes give 0.4.
            var used = (GC.GetTotalAllocatedBytes(true) - before) / 1e6;
            return new($"{used:0.00} MB", "1 MB", used);
        }
        finally
        {
            File.Delete(path);
        }
    }

    private static Result ManyStarts()
    {
        var servers = Enumerable.Range(0, 5).Select(_ => new PlainServer()).ToArray();
        var best = double.MaxValue;
        for (var round = 0; round < 5; round++)
        {
            // Five requests go to each server, and none is answered, so all 25 have to be open at
            // the same time.
            var requests = Enumerable.Range(0, 25).Select(i => new Request("GET", servers[i % 5].Url + "silence") { maxRetryCount = 0 }).ToArray();
            var watch = Stopwatch.StartNew();
            Array.ForEach(requests, request => request.Send());
            // A request in state Reading has been sent and waits for its answer. If some don't get
            // there, the wait ends after five seconds and the round counts as at least 5 s, a
            // ratio of 100.
            SpinWait.SpinUntil(() => Array.TrueForAll(requests, request => request.state == RequestState.Reading), 5000);
            // The best of five rounds counts, since other work on the machine can only make a
            // round slower.
            best = Math.Min(best, watch.Elapsed.TotalSeconds);
            // These requests would never end by themselves, so they are aborted before the next
            // round starts its own.
            Array.ForEach(requests, request => request.Abort());
        }
        Array.ForEach(servers, server => server.Dispose());
        return new(Result.Text(best), "50 ms", best / 0.05);
    }

    private static void Send(Request request)
    {
        request.synchronous = true;
        request.Send();
        // A missing response fails here too, since null is not 200. Otherwise a request that
        // failed early would pass for a fast one.
        if (request.response?.status != 200)
            throw new InvalidOperationException(request.InfoString());
    }

    private static void CopyBare(PlainServer server, string path)
    {
        using var client = new TcpClient("127.0.0.1", new Uri(server.Url).Port);
        // A buffer size of 0 turns off the stream's own buffering, so each read is followed by a
        // plain write of the same bytes.
        using var file = new FileStream(path, FileMode.Create, FileAccess.Write, FileShare.None, 0);
        var stream = client.GetStream();
        stream.Write("GET /file HTTP/1.1\r\n\r\n"u8);
        var buffer = new byte[BufferSize];
        for (var left = FileLength; left > 0;)
        {
            var count = stream.Read(buffer);
            file.Write(buffer, 0, count);
            left -= count;
        }
    }

    /// <summary>Answers as fast as a thread can, so that the clients make the difference.</summary>
    private sealed class PlainServer : IDisposable
    {
        private static readonly byte[] _small = Encoding.ASCII.GetBytes("HTTP/1.1 200 OK\r\ncontent-length: 5\r\n\r\nhello");
        private static readonly byte[] _head = Encoding.ASCII.GetBytes($"HTTP/1.1 200 OK\r\ncontent-length: {FileLength}\r\n\r\n");

        public string Url => $"http://127.0.0.1:{((IPEndPoint)_listener.LocalEndpoint).Port}/";

        /// <summary>
        /// Port 0 lets the system choose a free one, so several servers can run side by side. Url
        /// can tell the port only once the listener has started.
        /// </summary>
        private readonly TcpListener _listener = new(IPAddress.Loopback, 0);

        public PlainServer()
        {
            _listener.Start();
            Work(() =>
            {
                while (true)
                {
                    var client = _listener.AcceptTcpClient();
                    // Sends small answers at once instead of holding them back to join them with
                    // later data.
                    client.NoDelay = true;
                    Work(() => Serve(client));
                }
            });
        }

        /// <summary>
        /// Closing the listener makes the waiting accept throw, which ends that thread through the
        /// catch in Work.
        /// </summary>
        public void Dispose() => _listener.Dispose();

        private void Serve(TcpClient client)
        {
            using var stream = client.GetStream();
            var request = new byte[BufferSize];
            var chunk = new byte[50_000];
            int length;
            // A connection serves any number of requests until the client closes it and the read
            // returns 0. Each read is taken as one request.
            while ((length = stream.Read(request)) > 0)
            {
                // Goes back to reading without an answer, which keeps the connection open and the
                // client waiting.
                if (request.AsSpan(0, length).StartsWith("GET /silence"u8))
                    continue;
                if (!request.AsSpan(0, length).StartsWith("GET /file"u8))
                {
                    stream.Write(_small);
                    continue;
                }
                stream.Write(_head);
                for (var i = 0; i < FileLength; i += chunk.Length)
                    stream.Write(chunk);
            }
        }

        /// <summary>
        /// Closed connections and listeners are the normal end of these threads; uncaught, their
        /// exceptions would end the process. As background threads they don't keep it alive either.
        /// </summary>
        private static void Work(Action work) => new Thread(() =>
        {
            try
            {
                work();
            }
            catch (Exception e) when (e is IOException or SocketException or InvalidOperationException)
            {
            }
        })
        { IsBackground = true }.Start();
    }
}
