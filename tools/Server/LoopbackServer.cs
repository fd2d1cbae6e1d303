using System.Collections.Concurrent;
using System.IO.Pipelines;
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Text;

namespace Zvk.Server;

/// <summary>
/// All game servers of one player on this machine: HTTP and persistent connections behind one listener, which only this machine reaches.
/// Every member may be used from any thread.
/// </summary>
public sealed class LoopbackServer : IDisposable
{
    /// <summary>Fewer than most systems allow. At their limit, .NET would never tell the server of a new connection again.</summary>
    internal const int MostConnections = 10_000;

    private readonly CancellationTokenSource _stop = new();
    private readonly ServerOptions _options;
    private readonly string _address;
    private readonly Accounts _accounts;
    private readonly Fixtures _fixtures;
    private readonly Routes _routes;
    private readonly Sessions _sessions;
    private readonly ConcurrentQueue<HttpRequest> _requests = new();
    private readonly ConcurrentDictionary<Socket, bool> _open = new();
    private Socket? _listener;

    /// <summary>As "http://127.0.0.1:12345", without a slash at the end.</summary>
    public string Address { get; }

    /// <summary>The address for persistent connections.</summary>
    public string PushAddress => Fixtures.PushAddressOf(Address);

    public Faults Faults { get; } = new();

    /// <summary>The last thousand requests, oldest first.</summary>
    public IReadOnlyList<HttpRequest> Requests => [.. _requests];

    /// <summary>Raised with a line for each request and each failure, without secrets, on the connection's own task.</summary>
    public event Action<string>? Logged;

    /// <summary>
    /// Raised with a line of <see cref="Logged"/> that somebody has to look at: most often about a mistake in a fixture file.
    /// </summary>
    public event Action<string>? Failed;

    /// <summary>
    /// Raised when something that a player has just done couldn't be saved. It is lost when the server ends. On the connection's own task.
    /// </summary>
    public event Action? Unkept;

    /// <summary>Every client that has come in over a persistent connection, oldest first, connected or not, until it has been away for too long.</summary>
    public IReadOnlyList<Session> Sessions => _sessions.All;

    private LoopbackServer(ServerOptions options)
    {
        _options = options;
        Listen(options.Port);
        Address = $"{(options.Certificate is null ? "http" : "https")}://{_listener!.LocalEndPoint}";
        _accounts = new Accounts(options, Kept("accounts.json"));
        _address = options.Address ?? Address;
        _fixtures = new Fixtures(options.Fixtures, _address, Kept("players.json"));
        _routes = new Routes(options, _address, _accounts, _fixtures);
        _sessions = new Sessions(_accounts, _fixtures);
        _routes.Add("chat", _sessions.Say);
    }

    public static LoopbackServer Start(ServerOptions? options = null) => new(options ?? new ServerOptions());

    /// <summary>
    /// Whether clients reach the server. Switched off, it closes all connections and refuses new ones, as if it were gone; then it comes
    /// back at the same address.
    /// </summary>
    public bool Reachable
    {
        get => _listener is not null;
        set
        {
            if (value == Reachable)
                return;
            if (value)
                Listen(new Uri(Address).Port);
            else
                Close();
        }
    }

    /// <summary>Answers a path with the caller's own code. A last segment "*" stands for any.</summary>
    public void Answer(string path, Func<HttpRequest, HttpReply> answer) => _routes.Add(path, answer);

    /// <summary>A session key without a password, for tests and tools in this process.</summary>
    public SessionKey SignIn() => _accounts.SignIn(_options.Account);

    public void Dispose()
    {
        _stop.Cancel();
        Close();
        SaveRest();
    }

    /// <inheritdoc cref="Accounts.SaveRest"/>
    public void SaveRest()
    {
        _accounts.SaveRest();
        _fixtures.SaveRest();
    }

    private KeptFile Kept(string name) => new(_options.Keep, name, Report) { Unwritten = () => Unkept?.Invoke() };

    private void Listen(int port)
    {
        _listener = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        _listener.Bind(new IPEndPoint(IPAddress.Loopback, port));
        _listener.Listen();
        _ = Accept(_listener);
    }

    private void Close()
    {
        _listener?.Dispose();
        _listener = null;
        foreach (var socket in _open.Keys)
            socket.Dispose();
    }

    private async Task Accept(Socket listener)
    {
        try
        {
            while (true)
            {
                var socket = await listener.AcceptAsync(_stop.Token);
                if (_open.Count < MostConnections)
                    _ = Serve(socket);
                else
                    socket.Dispose();
            }
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException or OperationCanceledException)
        {
            // The listener was closed.
        }
    }

    private async Task Serve(Socket socket)
    {
        _open[socket] = true;
        try
        {
            socket.NoDelay = true;
            Stream stream = new NetworkStream(socket);
            if (_options.Certificate is not null)
            {
                var secure = new SslStream(stream);
                await secure.AuthenticateAsServerAsync(_options.Certificate);
                stream = secure;
            }
            var reader = PipeReader.Create(stream);
            var output = new BufferedStream(stream, 64 * 1024);
            while (await HttpRequest.Read(reader, _stop.Token) is { } request && await Reply(socket, reader, output, request))
            {
            }
        }
        catch (Exception e) when (e is IOException or SocketException or ObjectDisposedException or OperationCanceledException)
        {
            // The client has gone.
        }
        catch (Exception e)
        {
            // Most often a mistake in a file for the push connection.
            Report($"Connection closed: {e.Message}");
        }
        finally
        {
            _open.TryRemove(socket, out _);
            socket.Dispose();
        }
    }

    private void Report(string line)
    {
        Log(line);
        Failed?.Invoke(Readable(line));
    }

    private void Log(string line) => Logged?.Invoke(Readable(line));

    /// <summary>The line without control characters. Anybody can send some, and the terminal that shows the line would obey them.</summary>
    private static string Readable(string line) => string.Concat(line.Where(static letter => !char.IsControl(letter)));

    /// <summary>Answers one request. False when the connection is to close.</summary>
    private async Task<bool> Reply(Socket socket, PipeReader reader, Stream output, HttpRequest request)
    {
        _requests.Enqueue(request);
        if (_requests.Count > 1000)
            _requests.TryDequeue(out _);

        var faults = Faults.Take(request.Route);
        if (faults.ContainsKey(Fault.Refuse))
        {
            socket.Close(0);
            return false;
        }

        // Browsers name the site whose page sends a request. Pages of others could spend what the player owns.
        var isForeign = request.Header("origin") is not "" and var origin && origin != _address;
        var reply = isForeign ? HttpReply.Error(403, "Pages of other sites get no answer")
            : faults.TryGetValue(Fault.Status, out var fault) ? HttpReply.Error(fault.Number, "Asked to fail")
            : faults.TryGetValue(Fault.Redirect, out fault) ? new HttpReply(fault.Number, "", []) { Location = fault.Address }
            : request.Header("upgrade") == "websocket" ? HttpReply.Upgrade(request)
            : _routes.Answer(request);
        if (reply.Status == 500)
            Report($"{reply.Status} {request} {Encoding.UTF8.GetString(reply.Body)}");
        else
            Log($"{reply.Status} {request}");
        if (faults.TryGetValue(Fault.Delay, out fault))
            await Task.Delay(fault.Number, _stop.Token);
        if (faults.ContainsKey(Fault.NoReply))
            return false;

        var open = await reply.Write(output, request, faults, _stop.Token);
        await output.FlushAsync(_stop.Token);
        if (reply.Status == 101)
            await _sessions.Run(request.Route, reader, new Connection(socket, output), _stop.Token);
        if (faults.ContainsKey(Fault.Stall))
            await HttpRequest.Read(reader, _stop.Token);
        return open && request.Header("connection") != "close";
    }
}
