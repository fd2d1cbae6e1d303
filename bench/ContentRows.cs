/*
 * Measures how the ResourceManager finds, reads and loads assets, using bundles made for the
 * purpose. With prepares a temporary folder, lets a fill method add bundles, writes the manifest
 * that lists them, and only then creates the manager and runs the measurement. Afterwards it
 * clears the world and deletes the folder. The rows here use the private Fill, while other callers
 * can pass their own to the internal With.
 */
using System.Diagnostics;
using System.Runtime.CompilerServices;
using Zvk.Client.Content;
using Zvk.Client.Core.Host;
using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Bench;

public static class ContentRows
{
    private const int Dependencies = 8;
    private const int Texts = 200;
    private const int TextLength = 8000;
    private const int Pictures = 200;

    /// <summary>Adds a bundle.</summary>
    internal delegate void Put(string path, AssetKind kind, byte[] payload, params string[] references);

    public static readonly Row[] All =
    [
        new("content: cached asset with 8 dependencies, against look-ups", 3, () => With(resources =>
        {
            // The bare side of the comparison: the assets are fetched once, and the timed loop
            // then looks up each dependency in a plain dictionary.
            var names = resources.GetDependencies(NameOf("root")).Append(NameOf("root")).ToDictionary(name => name, resources.GetResourceFromCache<Asset>);
            return Result.Compare(
                () => Result.Repeat(10_000, () => resources.GetResourceByType<TextAsset>("root")),
                () => Result.Repeat(10_000, () =>
                {
                    foreach (var name in resources.GetDependencies(NameOf("root")))
                        _ = names[name];
                }));
        })),
        new("content: bytes allocated for an asset in the cache", 0, () => With(resources =>
            Result.Allocates(() => resources.GetResourceByType<TextAsset>("root")))),
        new("content: 8 kB text from its bundle, against the bare file", 3, () => With(resources => Result.Compare(
            () =>
            {
                for (var i = 0; i < Texts; i++)
                    resources.GetTextAsset($"text{i}");
                // Belongs to the timed part, so the cost of letting go of the 200 texts counts as
                // well.
                resources.ReleaseTemporaryAssetBundle(unloadAsset: true);
            },
            () =>
            {
                for (var i = 0; i < Texts; i++)
                    File.ReadAllBytes(FileOf($"text{i}"));
            }))),
        new("content: slowest frame while pictures load, against idle ones", 1.25, () => With(resources =>
        {
            // Counts the pictures still under way. The callbacks lower it, and both the loop that
            // waits and the busy frames go by it.
            var loading = 0;
            var (busy, idle) = (double.MaxValue, double.MaxValue);
            DrawingRows.Start();
            for (var round = 0; round < 20; round++)
            {
                // Pictures from the round before may still be loading. They have to finish first,
                // or they would slow down the idle frames.
                while (loading > 0)
                    GameLoop.Frame(1 / 60f);
                idle = Math.Min(idle, SlowestFrame(() => { }));
                // Starts 200 pictures whenever none are left, so that loading goes on through the
                // 30 frames if it ends early.
                busy = Math.Min(busy, SlowestFrame(() =>
                {
                    if (loading > 0)
                        return;
                    resources.ReleaseTemporaryAssetBundle(unloadAsset: true);
                    // Relies on callbacks that come after the call has returned. One that ran
                    // inside it would cancel the loop's own increment, and the count would never
                    // reach 200.
                    for (; loading < Pictures; loading++)
                        resources.GetResourceByTypeAsync<Texture>($"picture{loading}", _ => loading--);
                }));
            }
            return new($"{busy:0.00} ms", $"{idle:0.00} ms", busy / idle);
        })),
    ];

    /// <summary>
    /// Milliseconds of the slowest of 30 frames, each with some work of its own. Take the best of several rounds: other programs disturbed
    /// it least.
    /// </summary>
    internal static double SlowestFrame(Action each)
    {
        var slowest = 0.0;
        for (var i = 0; i < 30; i++)
        {
            // Runs before the clock starts, so the time for starting the loads isn't part of the
            // frame.
            each();
            var start = Stopwatch.GetTimestamp();
            GameLoop.Frame(1 / 60f);
            Work();
            slowest = Math.Max(slowest, Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        return slowest;
    }

    /// <summary>
    /// Keeps the processor busy for some milliseconds, always for as long. Thread.SpinWait isn't used: the runtime measures its pace again
    /// at times, and then takes a third longer.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization | MethodImplOptions.NoInlining)]
    private static float Work()
    {
        // Each step needs the result of the one before, and the sum approaches 2 (1, 1.5, 1.75 and
        // so on), so it can't overflow. Returning it keeps the loop from being dropped as unused.
        var sum = 0f;
        for (var i = 0; i < 4_500_000; i++)
            sum = sum * 0.5f + 1;
        return sum;
    }

    private static Result With(Func<ResourceManager, Result> measure) => With(Fill, measure);

    /// <summary>Measures in a game that has only the bundles that <paramref name="fill"/> adds.</summary>
    internal static Result With(Action<Put> fill, Func<ResourceManager, Result> measure)
    {
        var folder = UseNewFolder();
        // FileOf builds its paths from this folder, so it has to be set before the first bundle is
        // added.
        Folders.BuiltIn = folder;
        var manifest = new Dictionary<string, string[]>();
        // Writes one bundle and notes its dependencies for the manifest, both under the name from
        // NameOf. Adding a path twice replaces the file and the entry.
        Put add = (path, kind, payload, references) =>
        {
            Directory.CreateDirectory(Path.GetDirectoryName(FileOf(path))!);
            var needed = Array.ConvertAll(references, NameOf);
            File.WriteAllBytes(FileOf(path), new BundleFile(kind, NameOf(path), path, needed, payload).Write());
            manifest[NameOf(path)] = needed;
        };
        add("Data/ConfigProto/GameConstConfig", AssetKind.Text, []);
        fill(add);
        // Written after fill, when the manifest has its entries. The Patch folder exists by then,
        // because adding the first bundle created it as a parent.
        File.WriteAllBytes(Path.Combine(Folders.BuiltIn, "Patch/Patch"), new BundleFile(AssetKind.Manifest, "Patch", "Manifest", [], new Manifest(manifest).Write()).Write());
        var result = measure(new SceneObject("Resources").Add<ResourceManager>());
        World.Clear();
        Directory.Delete(folder, recursive: true);
        return result;
    }

    /// <summary>Lets the game write into a new temporary folder, and returns it.</summary>
    internal static string UseNewFolder()
    {
        var folder = Directory.CreateTempSubdirectory("bench").FullName;
        Folders.Use(folder);
        Folders.Create();
        // Answers two of the device calls, for the secure folder and for whether a file exists,
        // and returns null for the others.
        HostBridge.Register(NativeInterface.DeviceClass, (method, args) => method switch
        {
            nameof(NativeInterface.External_SecureDataPath) => Folders.Secure,
            nameof(NativeInterface.External_DoesAssetExist) => File.Exists((string)args[0]!),
            _ => null,
        });
        return folder;
    }

    private static void Fill(Put add)
    {
        for (var i = 0; i < Dependencies; i++)
            add($"needed{i}", AssetKind.Text, [1]);
        add("root", AssetKind.Text, [1], [.. Enumerable.Range(0, Dependencies).Select(i => $"needed{i}")]);
        // A fixed seed gives the same texts in each run. The upper bound is exclusive, so the
        // bytes are the 16 letters from a to p.
        var random = new Random(1);
        for (var i = 0; i < Texts; i++)
            add($"text{i}", AssetKind.Text, [.. Enumerable.Range(0, TextLength).Select(_ => (byte)random.Next('a', 'q'))]);
        var picture = new Picture(256, 256);
        // The casts keep the low 8 bits: pixel 300 gets 300 / 7 = 42 and 300 - 256 = 44.
        for (var i = 0; i < picture.Pixels.Length; i++)
            picture.Pixels[i] = new((byte)(i / 7), (byte)i, 0);
        for (var i = 0; i < Pictures; i++)
            add($"picture{i}", AssetKind.Texture, TextureFile.Write(picture));
    }

    /// <summary>
    /// Bundle names are in lower case: "Data/ConfigProto/GameConstConfig" becomes
    /// "assetbundle/data/configproto/gameconstconfig". Files and manifest entries both go by this
    /// name, so they match where file names are case-sensitive.
    /// </summary>
    private static string NameOf(string path) => "assetbundle/" + path.ToLowerInvariant();

    internal static string FileOf(string path) => Path.Combine(Folders.BuiltIn, "Patch", NameOf(path));
}
