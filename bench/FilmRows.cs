using System.Diagnostics;
using System.Globalization;
using SDL;
using Silk.NET.OpenGL;
using Zvk.Engine.Animation;
using Zvk.Engine.Assets;
using Zvk.Engine.Audio;
using Zvk.Engine.Films;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using static SDL.SDL3;
using Texture = Zvk.Engine.Graphics.Texture;

namespace Zvk.Bench;

/// <summary>Plays the film of the sample game's login: 1280 by 720, 24 pictures a second.</summary>
public static class FilmRows
{
    /// <summary>An argument with which this program only times uploads.</summary>
    public const string Uploads = "film-uploads";

    /// <summary>Seconds between sound and picture from which on lips no longer fit their words.</summary>
    private const double Noticeable = 0.05;

    public static readonly Row[] All =
    [
        new("film: showing a new picture, against its bare upload", 1.3, CompareUploads),
        new("film: bytes allocated in a frame", 0, () => Play(static _ => Result.Allocates(static () =>
        {
            // Gives the film's thread the time that it takes to decode a picture.
            Thread.Sleep(15);
            GameLoop.Frame(1 / 24f);
        }))),
        new("film: sound and picture at most this far apart in a minute", 1, () => Play(MeasureDistance)),
    ];

    /// <summary>Measures in another process, whose driver really draws: in this one an upload costs nothing.</summary>
    private static Result CompareUploads()
    {
        using var process = Process.Start(new ProcessStartInfo(Environment.ProcessPath!, [Uploads]) { RedirectStandardOutput = true })!;
        var times = process.StandardOutput.ReadToEnd().Split(' ').Select(static time => double.Parse(time, CultureInfo.InvariantCulture)).ToArray();
        return new(Result.Text(times[0]), Result.Text(times[1]), times[0] / times[1]);
    }

    /// <summary>Prints the median seconds that a picture takes: ours, then the bare upload.</summary>
    public static int TimeUploads()
    {
        DrawingRows.Start(isDrawn: true);
        var medians = Play(static player =>
        {
            var (ours, bare) = (new List<double>(), new List<double>());
            var pictures = Enumerable.Range(0, 4).Select(_ => new Picture(player.Width, player.Height)).ToArray();
            var texture = new Texture(player.Width, player.Height, "bare");
            _ = texture.Handle;
            // Half a picture ahead: otherwise two are due in one frame and none in the next, and ours lie in memory for longer than the
            // bare ones.
            Clock.NextFrame(1 / 48f);
            for (var i = 0; i < 202; i++)
            {
                Clock.NextFrame(1 / 24f);
                // Another thread paints pictures ahead, as films do it.
                Task.Run(() => Array.Fill(pictures[(i + 3) % 4].Pixels, new((byte)i, 0, 0))).Wait();
                // The film's thread has decoded the next picture by then, and rests.
                Thread.Sleep(40);
                // They take turns at being first: the second finds the driver warm, but after ours the film's thread is at work.
                Action show = () => Show(player), upload = () => Upload(texture, pictures[i % 4]);
                if (i % 2 == 0)
                {
                    ours.Add(Result.Time(show));
                    upload();
                }
                else
                {
                    bare.Add(Result.Time(upload));
                    show();
                }
            }
            return (Ours: Median(ours), Bare: Median(bare));
        });
        Console.Write(string.Create(CultureInfo.InvariantCulture, $"{medians.Ours} {medians.Bare}"));
        return 0;
    }

    private static double Median(IEnumerable<double> times)
    {
        var sorted = times.Order().ToArray();
        return sorted[sorted.Length / 2];
    }

    private static void Show(VideoPlayer player)
    {
        Animated.AdvanceAll();
        _ = player.Texture!.Handle;
    }

    private static unsafe void Upload(Texture texture, Picture picture)
    {
        Gpu.BindForChange(texture.Handle);
        fixed (Color32* pixels = picture.Pixels)
            Gpu.Gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, (uint)picture.Width, (uint)picture.Height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
    }

    /// <summary>
    /// Plays to a sound device that writes into a file, and whose clock is wrong by one percent. All in the file was heard, except for the
    /// last block.
    /// </summary>
    private static Result MeasureDistance(VideoPlayer player)
    {
        const int BytesASecond = 44100 * 2 * sizeof(short);
        const double Block = 1024.0 / 44100;
        var file = Path.GetTempFileName();
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "disk", SDL_HintPriority.SDL_HINT_OVERRIDE);
        SDL_SetHint(SDL_HINT_AUDIO_DISK_OUTPUT_FILE, file);
        SDL_SetLogPriority((int)SDL_LogCategory.SDL_LOG_CATEGORY_AUDIO, SDL_LogPriority.SDL_LOG_PRIORITY_COUNT);
        Speaker.IsOn = true;
        player.Stop();
        player.Play();
        var seen = new List<(double Seen, double Written)>();
        var start = Stopwatch.GetTimestamp();
        for (var last = start; Stopwatch.GetElapsedTime(start).TotalSeconds < 60;)
        {
            Thread.Sleep(15);
            var now = Stopwatch.GetTimestamp();
            GameLoop.Frame((float)Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            last = now;
            seen.Add((player.Time, (double)new FileInfo(file).Length / BytesASecond));
        }
        Speaker.Close();
        Speaker.IsOn = false;
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        SDL_ResetHint(SDL_HINT_AUDIO_DRIVER);
        var silence = (double)Array.FindIndex(File.ReadAllBytes(file), static part => part != 0) / BytesASecond;
        File.Delete(file);
        // The first frames don't count: the device has yet to begin. Later on it writes in bursts, so ten frames together give one distance.
        var most = seen.Skip(60).Chunk(10).Max(frames => Math.Abs(frames.Average(frame => Math.IEEERemainder(frame.Written - silence - Block - frame.Seen, player.Length))));
        return new(Result.Text(most), Result.Text(Noticeable), most / Noticeable);
    }

    private static T Play<T>(Func<VideoPlayer, T> measure)
    {
        DrawingRows.Start();
        World.Clear();
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Orthographic = true;
        camera.Transform.LocalPosition = new(0, 0, -10);
        var bundle = Bundle.Open(Path.Combine(AppContext.BaseDirectory, "game/Patch/assetbundle/film/login"))!;
        var player = new SceneObject("film").Add<VideoPlayer>();
        player.Film = (Film)bundle.Take()!;
        player.Loop = true;
        player.Prepared += static prepared => prepared.Owner.GetOrAdd<SpriteRenderer>().Sprite = prepared.Texture!.Sprite;
        player.Play();
        while (!player.IsPrepared)
            GameLoop.Frame(0.001f);
        var result = measure(player);
        World.Clear();
        bundle.Unload(withAssets: true);
        return result;
    }
}
