/*
 * Measures how fast a patch archive is unpacked and checked, and how much unpacking disturbs
 * frames. Each row runs inside With, which builds one archive of random letters in a temporary
 * folder, hands its path and an empty target folder to the measurement, and deletes all of it
 * afterwards. Extract is the unpacking under test, and Time empties the target before the clock
 * starts. The rows return their own ratios, which have to stay within the limit beside their name.
 */
using System.IO.Compression;
using Zvk.Client.Content;

namespace Zvk.Bench;

public static class PatchRows
{
    private const int Files = 5000;
    private const int FileLength = 8000;
    private const int MostChecksumMilliseconds = 50;

    public static readonly Row[] All =
    [
        new("patch: unpack 5,000 files, each renamed into its place", 1, () => With((archive, folder) =>
        {
            var (ours, bare) = (double.MaxValue, double.MaxValue);
            for (var round = 0; round < 5; round++)
            {
                ours = Math.Min(ours, Time(folder, () => Extract(archive, folder)));
                bare = Math.Min(bare, Time(folder, () => ZipFile.ExtractToDirectory(archive, folder)));
            }
            return new(Result.Text(ours), Result.Text(bare), ours / bare);
        })),
        new("patch: checksum of 5,000 files, against 50 ms", 1, () => With((archive, folder) =>
        {
            Extract(archive, folder);
            // Best of ten runs in seconds, so 0.04 s gives 0.04 * 1000 / 50 = 0.8, which fits the
            // limit of 1.
            var best = Enumerable.Range(0, 10).Min(_ => Time(null, () => PatchFiles.Checksum(folder, out var _)));
            return new(Result.Text(best), $"{MostChecksumMilliseconds} ms", best * 1000 / MostChecksumMilliseconds);
        })),
        new("patch: slowest frame while one is unpacked, against idle ones", 2, () => With((archive, folder) =>
        {
            var (busy, idle) = (double.MaxValue, double.MaxValue);
            for (var round = 0; round < 10; round++)
            {
                idle = Math.Min(idle, ContentRows.SlowestFrame(static () => { }));
                // The lambda captures this local, so both threads see the same variable. The task
                // finishes the archive in hand before it looks again, and Wait rethrows whatever
                // made unpacking fail.
                var over = false;
                var patching = Task.Run(() =>
                {
                    while (!Volatile.Read(ref over))
                        Extract(archive, folder);
                });
                busy = Math.Min(busy, ContentRows.SlowestFrame(static () => { }));
                Volatile.Write(ref over, true);
                patching.Wait();
            }
            return new($"{busy:0.00} ms", $"{idle:0.00} ms", busy / idle);
        })),
    ];

    private static void Extract(string archive, string folder)
    {
        // Stands beside the target, not in it, so emptying the target leaves it alone, while With
        // still deletes it along with the parent folder.
        var workshop = Directory.CreateDirectory(folder + "-workshop").FullName;
        using var file = File.OpenHandle(archive);
        PatchFiles.Extract(file, PatchFiles.List(file), folder, workshop);
    }

    /// <summary>In seconds. The folder, if any, is emptied first.</summary>
    private static double Time(string? folder, Action work)
    {
        if (folder is not null)
        {
            Directory.Delete(folder, recursive: true);
            Directory.CreateDirectory(folder);
        }
        return Result.Time(work);
    }

    private static Result With(Func<string, string, Result> measure)
    {
        var folder = Directory.CreateTempSubdirectory("bench").FullName;
        var archive = Path.Combine(folder, "patch.zip");
        using (var zip = ZipFile.Open(archive, ZipArchiveMode.Create))
        {
            // The fixed seed gives the same archive in every run. The letters run from a to p,
            // since the upper bound is excluded.
            var random = new Random(1);
            for (var i = 0; i < Files; i++)
            {
                using var file = zip.CreateEntry($"assetbundle/folder{i % 50}/file{i}").Open();
                file.Write([.. Enumerable.Range(0, FileLength).Select(_ => (byte)random.Next('a', 'q'))]);
            }
        }
        var result = measure(archive, Directory.CreateDirectory(Path.Combine(folder, "Patch")).FullName);
        Directory.Delete(folder, recursive: true);
        return result;
    }
}
