/*
 * Tells a client which numbered zip archives it still lacks, and hands them out. Check compares
 * the client's version with the numbers found in the patch folder and lists each newer archive
 * with its address, length and checksum; Fetch then serves the file behind such an address. The
 * folder is read again for each request, so added archives need no restart.
 */
using System.IO.Hashing;
using Google.Protobuf;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>The update server: which archives a client lacks, and the archives.</summary>
internal sealed class Patches(ServerOptions options, string address)
{
    /// <summary>GET /clientupdate/?version=A.P: the patches after P, in their order, or where to get a newer app than A.</summary>
    public HttpReply Check(HttpRequest request)
    {
        var version = request.Query.GetValueOrDefault("version", "");
        var dot = version.LastIndexOf('.');
        if (dot < 1 || !int.TryParse(version[(dot + 1)..], out var patch))
            return HttpReply.Error(400, "The version is an app version, a dot and a patch number.");

        var app = version[..dot];
        var history = new List<PatchVersionInfoEntry>();
        // A suffix is cut off before comparing: "1.1.0-x" counts as 1.1.0. An app version that
        // doesn't parse isn't held to be old and gets patches.
        if (options.OldestApp is not null && Version.TryParse(app.Split('-')[0], out var appVersion) && appVersion < options.OldestApp)
            history.Add(new PatchVersionInfoEntry { Version = 0, Urls = { $"{address}/new-version" } });
        else
            history.AddRange(Numbers().Where(number => number > patch).Select(Describe));
        // Appending the client's own patch keeps Max from throwing when there are no archives, and
        // the answer from falling below what the client has.
        return HttpReply.Json(JsonFormatter.Default.Format(new PatchVersionInfo
        {
            Version = $"{app}.{Numbers().Append(patch).Max()}",
            History = { history },
        }));
    }

    /// <summary>GET /patch/&lt;number&gt;.zip</summary>
    public HttpReply Fetch(HttpRequest request) =>
        Numbers().Select(number => $"patch/{number}.zip").Contains(request.Route)
            ? new HttpReply(200, "application/zip", []) { File = FileOf(Path.GetFileNameWithoutExtension(request.Route)) }
            : HttpReply.NotFound(request.Route);

    /// <summary>
    /// Names that aren't positive numbers become 0 and drop out. Sorting is by number, so 10
    /// follows 9.
    /// </summary>
    private IEnumerable<int> Numbers() => Directory.Exists(options.Patches)
        ? Directory.EnumerateFiles(options.Patches, "*.zip")
            .Select(file => int.TryParse(Path.GetFileNameWithoutExtension(file), out var number) ? number : 0)
            .Where(number => number > 0).Order()
        : [];

    /// <summary>
    /// Callers pass only numbers that came from Numbers, so the folder is set here.
    /// </summary>
    private string FileOf(string number) => Path.Combine(options.Patches!, number + ".zip");

    private PatchVersionInfoEntry Describe(int number)
    {
        using var archive = File.OpenRead(FileOf(number.ToString()));
        var checksum = new Crc32();
        checksum.Append(archive);
        return new PatchVersionInfoEntry
        {
            Version = number,
            Length = (int)archive.Length,
            Checksum = (int)checksum.GetCurrentHashAsUInt32(),
            Urls = { $"{address}/patch/{number}.zip" },
        };
    }
}
