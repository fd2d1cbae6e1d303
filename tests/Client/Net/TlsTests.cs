/*
 * Checks that HTTPS requests go only to a server whose certificate is trusted and names the
 * requested host, and that a connection is used again. The test makes two self-signed certificates
 * for the same name, puts one of them into a file of trusted roots and starts a small TLS server
 * with each. Get then sends one blocking request at a time, and the servers count what they
 * answer.
 */
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Security.Authentication;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using Zvk.Client.Net.Http;

namespace Zvk.Tests.Client.Net;

public class TlsTests : GameTest
{
    public static bool ReadsRootsFromFile => OperatingSystem.IsLinux();

    /// <summary>All in one test, since a process reads its trusted root certificates only once.</summary>
    [Fact(Skip = "this system trusts no certificates from a file", SkipUnless = nameof(ReadsRootsFromFile))]
    public void Only_a_trusted_server_with_the_right_name_gets_requests()
    {
        // Both certificates carry the same name but have different keys, so only trust can tell
        // them apart.
        using var certificate = Certify("localhost");
        using var forged = Certify("localhost");
        using var server = new TlsServer(certificate);
        using var impostor = new TlsServer(forged);
        var roots = Path.GetTempFileName();
        File.WriteAllText(roots, certificate.ExportCertificatePem());
        // Has to happen before the first request, because the roots are read once and later
        // changes go unnoticed.
        _ = SetEnvironment("SSL_CERT_FILE", roots, 1);
        try
        {
            Assert.IsType<AuthenticationException>(Get("localhost", impostor).exception);
            // The certificate is trusted here, but it lists only localhost, so the address fails
            // on the name alone.
            Assert.IsType<AuthenticationException>(Get("127.0.0.1", server).exception);
            Assert.Equal("1"u8, Get("localhost", server).response!.bytes!);
            Assert.Equal("2"u8, Get("localhost", server).response!.bytes!);
            // Answered rises only when data arrives after the handshake, so 0 means that the
            // impostor never saw a request.
            Assert.Equal(0, impostor.Answered);
        }
        finally
        {
            File.Delete(roots);
        }
    }

    /// <summary>Environment.SetEnvironmentVariable changes only .NET's own copy, which native libraries don't see.</summary>
    [DllImport("libc", EntryPoint = "setenv")]
    private static extern int SetEnvironment(string name, string value, int overwrite);

    /// <summary>
    /// Send blocks until the request is over, and a failure is left in the exception property
    /// instead of being thrown, so callers can look at either outcome.
    /// </summary>
    private static Request Get(string host, TlsServer server)
    {
        var request = new Request("GET", $"https://{host}:{server.Port}/") { synchronous = true, maxRetryCount = 0 };
        request.Send();
        return request;
    }

    private static X509Certificate2 Certify(string host)
    {
        using var key = RSA.Create(2048);
        var request = new CertificateRequest($"CN={host}", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
        var names = new SubjectAlternativeNameBuilder();
        names.AddDnsName(host);
        request.CertificateExtensions.Add(names.Build());
        // A self-signed certificate is its own root, which is why writing it to the roots file is
        // enough. A day on either side allows for clocks that differ.
        return request.CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(-1), DateTimeOffset.UtcNow.AddDays(1));
    }

    /// <summary>Numbers the replies of each connection, so that a second "1" would show a second handshake.</summary>
    private sealed class TlsServer : IDisposable
    {
        public int Port => ((IPEndPoint)_listener.LocalEndpoint).Port;
        public int Answered { get; private set; }

        /// <summary>
        /// Port 0 lets the system choose a free one, which Port can report once the listener has
        /// started.
        /// </summary>
        private readonly TcpListener _listener = new(IPAddress.Loopback, 0);

        public TlsServer(X509Certificate2 certificate)
        {
            _listener.Start();
            // Runs in the background until the server is disposed. It must follow Start, since the
            // loop ends at once on a listener that is not bound.
            _ = ServeAsync(certificate);
        }

        public void Dispose() => _listener.Dispose();

        private async Task ServeAsync(X509Certificate2 certificate)
        {
            while (_listener.Server.IsBound)
            {
                // A client that refuses the certificate breaks the handshake with an exception.
                // Catching it inside the loop lets the same server take the next client, as the
                // test needs after the request by address.
                try
                {
                    using var client = await _listener.AcceptTcpClientAsync();
                    using var stream = new SslStream(client.GetStream());
                    await stream.AuthenticateAsServerAsync(certificate);
                    var request = new byte[4096];
                    // Takes each read as one request, which holds for the small requests sent here
                    // one after the other.
                    for (var number = 1; await stream.ReadAsync(request) > 0; number++)
                    {
                        Answered++;
                        await stream.WriteAsync(Encoding.ASCII.GetBytes(RawServer.Ok($"{number}")));
                    }
                }
                catch (Exception e) when (e is IOException or AuthenticationException or SocketException or ObjectDisposedException)
                {
                }
            }
        }
    }
}
