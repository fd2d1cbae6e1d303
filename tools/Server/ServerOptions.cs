using System.Security.Cryptography.X509Certificates;

namespace Zvk.Server;

public sealed record ServerOptions
{
    /// <summary>0 takes any free port.</summary>
    public int Port { get; init; }

    /// <summary>Where clients reach the server, as "https://play.example.org", if that is another program in front of it.</summary>
    public string? Address { get; init; }

    /// <summary>What the routes answer, one file for each. Read at every request, so an edit shows at once.</summary>
    public string Fixtures { get; init; } = Path.Combine(AppContext.BaseDirectory, "Server");

    /// <summary>Patch archives named 1.zip, 2.zip and so on. Without a folder every client is up to date.</summary>
    public string? Patches { get; init; }

    /// <summary>Apps older than this are sent to the page of the new version.</summary>
    public Version? OldestApp { get; init; }

    /// <summary>The account that is there from the start. Players make others.</summary>
    public string Account { get; init; } = "keeper";
    public string Password { get; init; } = "lantern";

    /// <summary>
    /// The folder where accounts, session keys and what players own are saved. Without one they are gone when the server ends.
    /// </summary>
    public string? Keep { get; init; }

    /// <summary>With a certificate the server speaks TLS only.</summary>
    public X509Certificate2? Certificate { get; init; }
}
