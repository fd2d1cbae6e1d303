/*
 * Packs assets into bundles, opens them from memory or from a temporary file, and takes the asset
 * out again, directly or in the background. A bundle goes from BundleFile.Write through
 * Bundle.Open and Take to Unload, which decides whether the asset outlives its bundle. The last
 * test feeds damaged bytes along the same path and measures what opening them allocates. Text and
 * Mutate serve these tests: one makes a bundle of text, the other damages bytes in place.
 */
using System.Buffers.Binary;
using System.IO.Hashing;
using System.Text;
using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;

namespace Zvk.Tests.Engine.Assets;

public sealed class BundleTests : EngineTest
{
    /// <summary>
    /// These are 19 bytes repeated 40 times, 760 in all. The repetition lets the packed bundle stay
    /// below half of that, which the first test demands.
    /// </summary>
    private static readonly byte[] _words = Encoding.UTF8.GetBytes(string.Concat(Enumerable.Repeat("Twenty-four lamps. ", 40)));

    private readonly string _path = Path.GetTempFileName();

    public override void Dispose()
    {
        File.Delete(_path);
        base.Dispose();
    }

    [Fact]
    public void A_bundle_gives_back_what_was_packed()
    {
        var packed = Text("ui/Lamps", _words, "a", "b").Write();
        Assert.True(packed.Length < _words.Length / 2);

        var file = BundleFile.Read(packed)!;
        Assert.Equal((AssetKind.Text, "ui/Lamps", "Lamps"), (file.Kind, file.BundleName, file.AssetName));
        Assert.Equal(["a", "b"], file.References);

        File.WriteAllBytes(_path, packed);
        var bundle = Bundle.Open(_path)!;
        var text = Assert.IsType<TextAsset>(bundle.Take());
        Assert.Equal("Lamps", text.Name);
        Assert.Equal(_words, text.Bytes);
        Assert.Same(text, bundle.Take());

        Assert.Null(Bundle.Open(_path)); // open already
        // Unloading frees the path, so that the same file can be opened again, but leaves the text
        // alive. The second opening therefore has to make a new object, and destroying that one
        // must not touch the first.
        bundle.Unload(withAssets: false);
        var again = Bundle.Open(_path)!;
        Assert.NotSame(text, again.Take());
        Assert.False(text.IsDestroyed);
        var second = again.Take()!;
        again.Unload(withAssets: true);
        Assert.True(second.IsDestroyed);
    }

    [Fact]
    public void A_bundle_opens_in_the_background_while_frames_go_on()
    {
        File.WriteAllBytes(_path, Text("background", _words).Write());
        var opening = Bundle.OpenInBackground(_path);
        var bundle = opening.Wait()!;
        Assert.True(opening.IsDone);
        var taking = bundle.TakeInBackground();
        // The result is handed over while a frame runs, so it can't be there before the first call
        // of Frames.
        Assert.False(taking.IsDone);
        // On a busy machine, a frame may have no time left for it.
        for (var i = 0; i < 100 && !taking.IsDone; i++)
            Frames(1);
        Assert.Equal(_words, Assert.IsType<TextAsset>(taking.Result).Bytes);
        bundle.Unload(withAssets: true);

        // A missing file has to end the wait with null, just as a refused one does, and not with
        // an exception.
        Assert.Null(Bundle.OpenInBackground(_path + "/none").Wait());
    }

    /// <summary>For instance because there is too little memory.</summary>
    [Fact]
    public void Waiting_for_a_bundle_ends_even_if_it_can_not_be_opened()
    {
        // The exception is thrown on a background thread. It has to be caught there and still mark
        // the work as done, or Wait would never return.
        var opening = new BundleLoad(static () => throw new OutOfMemoryException());
        Assert.True(BackgroundWork.Wait(TimeSpan.FromSeconds(10)));
        Assert.True(opening.IsDone);
        Assert.Null(opening.Wait());
    }

    [Fact]
    public void A_manifest_lists_dependencies_in_their_order()
    {
        // The dependencies of "b" are deliberately not in alphabetical order: "c" before "a" must
        // survive writing and reading. The names are sorted before they are compared, so their own
        // order is left open.
        var payload = new Manifest(new Dictionary<string, string[]> { ["b"] = ["c", "a"], ["a"] = [], ["c"] = ["a"] }).Write();
        var bundle = Bundle.Open(new BundleFile(AssetKind.Manifest, "Patch", "Manifest", [], payload).Write())!;
        var manifest = Assert.IsType<Manifest>(bundle.Take());
        bundle.Unload(withAssets: false);
        Assert.Equal(["a", "b", "c"], manifest.Names.Order());
        Assert.Equal(["c", "a"], manifest.DependenciesOf("b"));
        Assert.Empty(manifest.DependenciesOf("unknown"));
    }

    /// <summary>
    /// Tries a million damaged bundles, half of them with a valid checksum, so that the damage reaches the decoders. None may
    /// throw, and none may reserve more than its own bytes can fill.
    /// </summary>
    [Fact]
    public void Damaged_bundles_are_refused_without_a_crash_or_much_memory()
    {
        const int ChecksumAt = 20;
        var manifest = new Manifest(new Dictionary<string, string[]> { ["b/x"] = ["q"], ["q"] = [], ["7"] = ["q", "b/x"] }).Write();
        byte[][] good =
        [
            Text("t", _words, "x").Write(),
            new BundleFile(AssetKind.Manifest, "m", "M", ["r"], manifest).Write(),
            new BundleFile(AssetKind.Empty, "e", "", [], default).Write(),
            new BundleFile(AssetKind.Texture, "p", "P", [], TextureFile.Write(new Picture(3, 2))).Write(),
            new BundleFile(AssetKind.Template, "q", "Q", [], TemplateText.Parse("Q", "Q\n  at: 1 2 3\n  Light\n    [Camera]\n      Depth: 3", _ => null).Pack()).Write(),
        ];
        // The fixed seed repeats the same damage in each run, so a failure can be reproduced.
        var random = new Random(8);
        var (opened, largest) = (0, 0L);
        for (var round = 0; round < 1_000_000; round++)
        {
            var bytes = good[random.Next(good.Length)].ToArray();
            if (random.Next(2) == 0)
            {
                // The stored checksum is left as it was here. The upper limit of Next is
                // exclusive, so the added 1 lets a bundle also keep its full length.
                Mutate(bytes, random);
                bytes = bytes[..random.Next(bytes.Length / 2, bytes.Length + 1)];
            }
            else
            {
                // Starts no earlier than byte 24, behind the four bytes of the checksum, so that
                // the damage can't hit the field that is written next.
                var payload = bytes.AsSpan(Math.Max(ChecksumAt + 4, bytes.Length - manifest.Length));
                Mutate(payload, random);
                BinaryPrimitives.WriteUInt32LittleEndian(bytes.AsSpan(ChecksumAt), Crc32.HashToUInt32(payload));
            }
            // Memory is freed by the thread pool. On a busy machine its queue would grow, and that would be measured too.
            SpinWait.SpinUntil(static () => ThreadPool.PendingWorkItemCount < 16);
            // Counts this thread alone and only around Open, so neither the copy made above nor
            // the work of Take is part of the measurement.
            var before = GC.GetAllocatedBytesForCurrentThread();
            var bundle = Bundle.Open(bytes);
            largest = Math.Max(largest, GC.GetAllocatedBytesForCurrentThread() - before);
            if (bundle is null)
                continue;
            opened++;
            bundle.Take();
            bundle.Unload(withAssets: true);
        }
        // Both limits guard the test itself: with too few bundles opened the decoders would hardly
        // be reached, and with too many the damage would hardly be noticed.
        Assert.InRange(opened, 10_000, 900_000);
        Assert.InRange(largest, 1, 300 * good.Max(bytes => bytes.Length));
        // A template may be whole and still name what does not exist.
        Assert.All(Logged, line => Assert.StartsWith("Error: q: ", line));
    }

    private static BundleFile Text(string name, byte[] bytes, params string[] references) =>
        new(AssetKind.Text, name, Path.GetFileName(name), references, bytes);

    /// <summary>
    /// Changes one to three bytes, with 0xFF and 0 more frequent than other values because they
    /// make extreme lengths and counts. A byte may be hit twice or get the value it had, so the
    /// result can equal the input. An empty span is left alone.
    /// </summary>
    private static void Mutate(Span<byte> bytes, Random random)
    {
        for (var count = random.Next(1, 4); count > 0 && bytes.Length > 0; count--)
            bytes[random.Next(bytes.Length)] = random.Next(3) switch { 0 => 0xFF, 1 => 0, _ => (byte)random.Next(256) };
    }
}
