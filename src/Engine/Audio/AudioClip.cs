using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Audio;

/// <summary>
/// A sound. Its length is known at once. Short sounds are then decoded on a worker thread; long ones, like music, are decoded while they
/// play.
/// </summary>
public sealed class AudioClip : Asset
{
    /// <summary>In seconds; longer sounds are decoded while they play. Decoded, half a second takes 170 kB, a piece of music 40 MB.</summary>
    private const float LongestInMemory = 10;

    private readonly ReadOnlyMemory<byte> _file;
    private readonly bool _isOfFilm;
    private volatile float[]? _samples;

    /// <param name="samples">From −1 to 1, with the channels interleaved.</param>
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

    /// <summary>
    /// The sound of a film, always decoded while it plays. It is as long as the pictures: cut off, or filled up with silence. Without a file
    /// all is silence.
    /// </summary>
    private AudioClip(ReadOnlyMemory<byte> file, double seconds)
    {
        var format = OggFile.ReadFormat(file.Span) ?? new(1, 8000, 1);
        Format = format with { Frames = (long)Math.Round(seconds * format.Rate) };
        _file = file;
        _isOfFilm = true;
    }

    /// <summary>Balances the clip against others. It is multiplied by the volume of the source that plays it.</summary>
    public float Volume { get; private set; } = 1;

    /// <summary>In seconds.</summary>
    public float Length => Format.Seconds;

    /// <summary>Whether the clip is still being decoded. It can be played already, and is heard as soon as that is done.</summary>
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

    /// <summary>The form in which bundles contain a sound file: first its volume, then the file.</summary>
    public static byte[] Write(ReadOnlySpan<byte> file, float volume) => [.. BitConverter.GetBytes(volume), .. file];

    /// <summary>
    /// Decodes the whole file. False if that fails or ends too early, so that the game would play nothing, or only a part of it.
    /// </summary>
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
            // The decoder throws many kinds of exceptions for damaged data.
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

    /// <summary>Reads the samples from this time of the clip on; null while it is still being decoded.</summary>
    internal SampleReader? Open(double seconds)
    {
        var first = (long)(seconds * Format.Rate);
        if (_isOfFilm)
            return new FittedReader(OggFile.ReadFormat(_file.Span)?.Frames > first ? new OggReader(_file, first) : null, (Format.Frames - first) * Format.Channels);
        if (IsStreamed)
            return new OggReader(_file, first);
        return _samples is { } samples ? new MemoryReader(samples, (int)first * Format.Channels) : null;
    }

    /// <summary>
    /// The volume around this time of the clip, 0 to 1, by which puppets move their mouths. Always 0 for clips decoded while they play.
    /// </summary>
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
                // The decoder throws many kinds of exceptions for damaged data.
                Log.Error($"{Name} can't be decoded and stays silent: {error.Message}", this);
                _samples = [];
            }
            finally
            {
                BackgroundWork.End();
            }
        });
    }
}
