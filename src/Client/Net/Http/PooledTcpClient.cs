using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography.X509Certificates;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;

namespace Zvk.Client.Net.Http;

/// <summary>
/// One TCP or TLS connection of the pool. Whoever acquired it is its only user until <see cref="InUse"/> is cleared; a
/// closed one is never handed out again.
/// </summary>
public sealed class PooledTcpClient(AddressFamily addressFamily)
{
    public bool InUse { get => _inUse; set => _inUse = value; }
    public bool Discarded => _discarded;

    /// <summary>For reading and writing. Exists only after a successful <see cref="ConnectAsync"/>.</summary>
    public ConnectionStream Stream => _stream ?? throw new InvalidOperationException("Not connected.");

    /// <summary>How many bytes have arrived in all; 0 before the first reply.</summary>
    public long ReceivedCount => _stream?.ReceivedCount ?? 0;

    /// <summary>Whether the connection is open and no data is waiting: that would belong to no later reply.</summary>
    public bool Reusable
    {
        get
        {
            try
            {
                return !_discarded && _stream is { Received.IsEmpty: true } && !_socket.Poll(0, SelectMode.SelectRead);
            }
            catch (Exception e) when (e is SocketException or ObjectDisposedException)
            {
                return false;
            }
        }
    }

    public string UriInfo => $"{_uri?.Scheme}://{_uri?.Host}:{_uri?.Port}({_uri?.IPAddress})";

    private readonly System.Net.Sockets.Socket _socket = new(addressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
    private ConnectionStream? _stream;
    private UriEx? _uri;
    private volatile bool _inUse;
    private volatile bool _discarded;

    /// <summary>
    /// False when the server does not accept within the time-out, in milliseconds, which from then on also bounds each
    /// read and write. Refusals and failed handshakes throw.
    /// </summary>
    public async Task<bool> ConnectAsync(UriEx uri, int timeout)
    {
        _uri = uri;
        if (_stream is null)
        {
            using var timeLimit = new CancellationTokenSource(TimeSpan.FromMilliseconds(timeout), GameTime.Device);
            try
            {
                _stream = new ConnectionStream(await OpenAsync(uri, timeLimit.Token).ConfigureAwait(false));
            }
            catch (OperationCanceledException) when (timeLimit.IsCancellationRequested)
            {
                return false;
            }
        }
        _stream.ReadTimeout = _stream.WriteTimeout = timeout;
        return true;
    }

    public void Close()
    {
        _discarded = true;
        _stream?.Dispose();
        _socket.Dispose();
    }

    private async Task<Stream> OpenAsync(UriEx uri, CancellationToken timeLimit)
    {
        GameDebug.LogInfo("TCP", $"Connecting to: {uri.LogText}");
        var address = await uri.ResolveAsync().ConfigureAwait(false) ?? throw new HTTPException("No usable address");
        try
        {
            await _socket.ConnectAsync(new IPEndPoint(address, uri.Port), timeLimit).ConfigureAwait(false);
        }
        catch when (!_discarded)
        {
            uri.GiveUpAddress();
            throw;
        }
        GameDebug.LogInfo("TCP", $"Connected as: {_socket.LocalEndPoint} <-> {UriInfo}");

        var plain = new NetworkStream(_socket, ownsSocket: true);
        if (uri.Scheme is not ("https" or "wss"))
            return plain;

        GameDebug.LogInfo("TCP", $"Upgrade to SSL connection: {UriInfo}");
        var secure = new SslStream(plain, leaveInnerStreamOpen: false, ValidateServerCertificate);
        await secure.AuthenticateAsClientAsync(new SslClientAuthenticationOptions { TargetHost = uri.IdnHost }, timeLimit).ConfigureAwait(false);
        return secure;
    }

    private static bool ValidateServerCertificate(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors)
    {
        if (errors != SslPolicyErrors.None)
            GameDebug.LogWarning("HTTP", $"Server certificate refused: {errors}");
        return errors == SslPolicyErrors.None;
    }
}
