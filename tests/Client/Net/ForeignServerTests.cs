/*
 * Runs a real nginx on a free local port, with its files and settings in a temporary folder, and
 * fetches from it through the game's Request. The test writes the files first, then Start launches
 * the server and waits until it accepts connections. Get sends one blocking request at a time, and
 * Dispose ends the process before it deletes the folder.
 */
using System.Diagnostics;
using System.IO.Compression;
using System.Net;
using System.Net.Sockets;
using Zvk.Client.Net.Http;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Client.Net;

/// <summary>Tries the HTTP client with a server that isn't ours.</summary>
public sealed class ForeignServerTests : GameTest
{
    private const string Nginx = "/usr/sbin/nginx";

    /// <summary>
    /// Public and static because xUnit looks it up by name for SkipWhen.
    /// </summary>
    public static bool Missing => !File.Exists(Nginx);

    private readonly string _folder = Directory.CreateTempSubdirectory("zvk-nginx-").FullName;
    private readonly int _port = FreePort();
    private Process? _nginx;

    public override void Dispose()
    {
        base.Dispose();
        _nginx?.Kill();
        // Kill doesn't wait for the end, and until then the server may still use files in the
        // folder.
        _nginx?.WaitForExit();
        Directory.Delete(_folder, true);
    }

    [Fact(Skip = "nginx is not installed", SkipWhen = nameof(Missing))]
    public void The_client_understands_nginx()
    {
        var big = new byte[20_000_000];
        // A fixed seed gives the same bytes in every run.
        new Random(1).NextBytes(big);
        File.WriteAllBytes(Path.Combine(_folder, "big"), big);
        File.WriteAllText(Path.Combine(_folder, "page.html"), string.Concat(Enumerable.Repeat("<p>again and again</p>\n", 500)));
        File.WriteAllText(Path.Combine(_folder, "part.html"), "!");
        // The block closes the stream before the server starts; only then is the gzip data
        // complete. There is no unpacked packed.html beside it.
        using (var packer = new GZipStream(File.Create(Path.Combine(_folder, "packed.html.gz")), CompressionMode.Compress))
            packer.Write("small and often"u8);
        Start();

        Assert.Equal(big, Get("big").response!.bytes);

        var packed = Get("packed.html").response!;
        Assert.Equal("gzip", packed.GetHeader("Content-Encoding"));
        // The header still names the packing, but the text has already been unpacked.
        Assert.Equal("small and often", packed.Text);

        // This page is put together while it is sent, so its length isn't known beforehand.
        var chunked = Get("chunked.html").response!;
        Assert.Equal("chunked", chunked.GetHeader("Transfer-Encoding"));
        Assert.Equal(File.ReadAllText(Path.Combine(_folder, "page.html")) + "!", chunked.Text);

        // The client follows the redirect itself, so the answer is the big file and not the 301.
        Assert.Equal(big.Length, Get("moved").response!.bytes!.Length);
        Assert.Equal(404, Get("nothing").response!.status);
        Assert.Equal(200, Get("page.html", keepAlive: false).response!.status);
        // The request before asked not to keep its connection; this one must still succeed at the
        // first attempt.
        Assert.Equal(0, Get("big").retryCount);

        var path = Path.Combine(Folders.Persistent, "download");
        Assert.Equal(200, Get("big", outputPath: path).response!.status);
        Assert.Equal(big, File.ReadAllBytes(path));
    }

    private Request Get(string path, string? outputPath = null, bool keepAlive = true)
    {
        // Being synchronous, Send returns only when the request is done, so callers can read the
        // response right away.
        var request = new Request("GET", $"http://127.0.0.1:{_port}/{path}") { synchronous = true, outputPath = outputPath, keepAlive = keepAlive };
        request.Send();
        return request;
    }

    private void Start()
    {
        var settings = Path.Combine(_folder, "nginx.conf");
        // With two dollar signs, single braces belong to the nginx syntax and only double ones
        // insert a value. Without daemon and master process, the started process is the server
        // itself, so killing it leaves no worker behind. The relative paths are resolved against
        // the folder given by -p.
        File.WriteAllText(settings, $$"""
            daemon off;
            master_process off;
            pid pid;
            error_log errors;
            events {}
            http {
              access_log off;
              types { text/html html; }
              gzip_static always;
              client_body_temp_path body;
              proxy_temp_path proxy;
              fastcgi_temp_path fastcgi;
              uwsgi_temp_path uwsgi;
              scgi_temp_path scgi;
              server {
                listen 127.0.0.1:{{_port}};
                root .;
                location = /moved { return 301 http://127.0.0.1:{{_port}}/big; }
                location = /chunked.html { try_files /page.html =404; add_after_body /part.html; }
              }
            }
            """);
        _nginx = Process.Start(new ProcessStartInfo(Nginx, ["-c", settings, "-p", _folder]) { RedirectStandardError = true })!;
        Assert.True(SpinWait.SpinUntil(Answers, 10_000));
    }

    /// <summary>
    /// A refused connection only means that the server isn't listening yet, so Start tries again
    /// for up to ten seconds.
    /// </summary>
    private bool Answers()
    {
        try
        {
            using var client = new TcpClient("127.0.0.1", _port);
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    private static int FreePort()
    {
        // Port 0 lets the system choose a free one. The listener is closed on return, so that
        // nginx can bind to it.
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        return ((IPEndPoint)listener.LocalEndpoint).Port;
    }
}
