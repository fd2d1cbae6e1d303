using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Audio;

/// <summary>
/// A sound. Its length is known at once; what is short is decoded on a worker meanwhile, and what is long, like music,
/// while it plays.
/// </summary>
public sealed class AudioClip : Asset
{
    /// <summary>Half a second of sound takes 170 kB once decoded, a piece of music 40 MB.</summary>
    private const float LongestInMemory = 10;

    private readonly ReadOnlyMemory<byte> _file;
    private readonly bool _isOfFilm;
    private volatile float[]? _samples;

    /// <param name="samples">−1 to 1, the channels side by side.</param>
    public AudioClip(string name, float[] samples, int channels, int rate)
    {
        Name = name;
        _samples = samples;
        Format = new(channels, rate, samples.Length / channels);
    }

    private AudioClip(string name, AudioFormat format, ReadOnlyMemory<byte> file)
    {
        Name = name;
        Format = format;
        _file = file;
        if (!IsStreamed)
            DecodeInBackground();
    }

    /// <summary>Of a film, however short. It ends with the pictures: cut off, or with silence, which is all there is without a file.</summary>
    private AudioClip(ReadOnlyMemory<byte> file, double seconds)
    {
        var format = OggFile.ReadFormat(file.Span) ?? new(1, 8000, 1);
        Format = format with { Frames = (long)Math.Round(seconds * format.Rate) };
        _file = file;
        _isOfFilm = true;
    }

    /// <summary>How loud it is beside others: a source at full volume plays it at this.</summary>
    public float Volume { get; private set; } = 1;

    /// <summary>In seconds.</summary>
    public float Length => Format.Seconds;

    /// <summary>The clip is still being decoded. It can be played already, and is heard as soon as that is done.</summary>
    public bool IsLoading => _samples is null && !IsStreamed;

    internal AudioFormat Format { get; }

    private bool IsStreamed => _isOfFilm || Length > LongestInMemory && _file.Length > 0;

    /// <summary>Reads an Ogg Vorbis or WAV file; null when it is neither. Any thread.</summary>
    public static AudioClip? Read(string name, ReadOnlyMemory<byte> file)
    {
        if (OggFile.ReadFormat(file.Span) is { } format)
            return new(name, format, file);
        return WavFile.Read(file.Span) is var (samples, channels, rate) ? new(name, samples, channels, rate) : null;
    }

    internal static AudioClip OfFilm(string name, ReadOnlyMemory<byte> file, double seconds) => new(file, seconds) { Name = name };

    /// <summary>A sound file as it lies in bundles, behind its volume.</summary>
    public static byte[] Write(ReadOnlySpan<byte> file, float volume) => [.. BitConverter.GetBytes(volume), .. file];

    /// <summary>Decodes the file from end to end. False when the game would stay silent, or break off.</summary>
    public static bool IsWhole(byte[] file)
    {
        if (OggFile.ReadFormat(file) is not { } format)
            return WavFile.Read(file) is not null;
        try
        {
            using var reader = new OggReader(file, 0);
            var samples = new float[format.Rate * format.Channels];
            long count = 0;
            for (int more; (more = reader.Read(samples)) > 0; count += more) { }
            return count >= format.Frames * format.Channels;
        }
        catch (Exception)
        {
            // The decoder has many ways to say that it can't read something.
            return false;
        }
    }

    internal static Finish? Read(BundleFile file)
    {
        if (file.Payload.Length < sizeof(float) || Read(file.AssetName, file.Payload[sizeof(float)..]) is not { } clip)
            return null;
        clip.Volume = BitConverter.ToSingle(file.Payload.Span);
        return () => clip;
    }

    /// <summary>The samples from some moment on; null as long as they are not decoded.</summary>
    internal SampleReader? Open(double seconds)
    {
        var first = (long)(seconds * Format.Rate);
        if (_isOfFilm)
            return new FittedReader(OggFile.ReadFormat(_file.Span)?.Frames > first ? new OggReader(_file, first) : null, (Format.Frames - first) * Format.Channels);
        if (IsStreamed)
            return new OggReader(_file, first);
        return _samples is { } samples ? new MemoryReader(samples, (int)first * Format.Channels) : null;
    }

    /// <summary>How loud it is about that moment, 0 to 1: what moves a speaker's mouth. Long clips tell nothing.</summary>
    internal float LoudnessAt(double seconds)
    {
        if (_samples is not { } samples)
            return 0;
        var half = Format.Rate / 50 * Format.Channels;
        var middle = (int)(seconds * Format.Rate) * Format.Channels;
        var near = samples.AsSpan()[Math.Clamp(middle - half, 0, samples.Length)..Math.Clamp(middle + half, 0, samples.Length)];
        var sum = 0f;
        foreach (var sample in near)
            sum += sample * sample;
        return near.IsEmpty ? 0 : MathF.Sqrt(sum / near.Length);
    }

    protected override void OnDestroyed() => _samples = [];

    private void DecodeInBackground()
    {
        BackgroundWork.Begin();
        Task.Run(() =>
        {
            try
            {
                var samples = new float[Format.Frames * Format.Channels];
                using var reader = new OggReader(_file, 0);
                for (int done = 0, more; done < samples.Length && (more = reader.Read(samples.AsSpan(done))) > 0; done += more) { }
                _samples = samples;
            }
            catch (Exception error)
            {
                // The decoder has many ways to say that it can't read something.
                Log.Error($"{Name} stays silent: {error.Message}", this);
                _samples = [];
            }
            finally
            {
                BackgroundWork.End();
            }
        });
    }
}
