using System.Buffers.Binary;
using SkiaSharp;
using Zvk.Engine.Assets;
using Zvk.Engine.Audio;

namespace Zvk.Engine.Films;

/// <summary>
/// A video with its sound. It keeps both in their compressed form; whoever plays it decodes them bit by bit.
/// </summary>
public sealed class Film : Asset
{
    /// <summary>The largest width and height: less than for textures, since several decoded pictures are kept at a time.</summary>
    public const int LargestSide = 4096;

    private const int HeaderLength = 8;

    private readonly ReadOnlyMemory<byte> _pictures;

    /// <summary>When each picture ends, in seconds.</summary>
    private readonly double[] _ends;

    /// <summary>For each picture, the last key frame up to it: decoding has to start there.</summary>
    private readonly int[] _keyFrames;

    private Film(string name, SKCodec codec, ReadOnlyMemory<byte> pictures, ReadOnlyMemory<byte> sound)
    {
        Name = name;
        (Width, Height) = (codec.Info.Width, codec.Info.Height);
        _pictures = pictures;
        var frames = codec.FrameInfo;
        // The missing rest of a truncated file counts as one more picture, which can't be decoded.
        Count = frames.Length + (IsTruncated(pictures.Span) ? 1 : 0);
        (_ends, _keyFrames) = (new double[Count], new int[Count]);
        var milliseconds = 0L;
        for (var i = 0; i < Count; i++)
        {
            var frame = frames[Math.Min(i, frames.Length - 1)];
            _ends[i] = (milliseconds += Math.Max(1, frame.Duration)) / 1000.0;
            _keyFrames[i] = frame.RequiredFrame < 0 && i < frames.Length ? i : _keyFrames[i - 1];
        }
        Sound = AudioClip.OfFilm(name, sound, _ends[^1]);
    }

    public int Width { get; }
    public int Height { get; }

    /// <summary>In seconds.</summary>
    public float Length => (float)_ends[^1];

    /// <summary>Exactly as long as the pictures, whatever the length of its file.</summary>
    internal AudioClip Sound { get; }

    /// <summary>The number of pictures.</summary>
    internal int Count { get; }

    /// <summary>
    /// Reads an animated WebP file and an Ogg Vorbis file, which may be missing; null when the pictures are anything else. Any thread.
    /// </summary>
    public static Film? Read(string name, ReadOnlyMemory<byte> pictures, ReadOnlyMemory<byte> sound = default)
    {
        using var data = SKData.CreateCopy(pictures.Span);
        using var codec = SKCodec.Create(data);
        return codec is { EncodedFormat: SKEncodedImageFormat.Webp, FrameCount: > 1, Info: { Width: <= LargestSide, Height: <= LargestSide } }
            ? new(name, codec, pictures, sound)
            : null;
    }

    /// <summary>The form in which bundles contain films.</summary>
    public static byte[] Write(ReadOnlySpan<byte> pictures, ReadOnlySpan<byte> sound) => [.. BitConverter.GetBytes(pictures.Length), .. pictures, .. sound];

    /// <summary>Decodes all pictures. False if one is damaged, where the film would stop.</summary>
    public bool IsWhole()
    {
        using var reel = new Reel(this);
        for (var i = 0; i < Count; i++)
        {
            if (!reel.Decode(i))
                return false;
        }
        return true;
    }

    internal static Finish? Read(BundleFile file)
    {
        var reader = new ByteReader(file.Payload.Span);
        var length = reader.Count(reader.UInt32(), 1);
        var film = Read(file.AssetName, file.Payload.Slice(sizeof(int), length), file.Payload[(sizeof(int) + length)..]);
        return film is null ? null : () => film;
    }

    /// <summary>The number of the picture that is shown at this time.</summary>
    internal int PictureAt(double seconds)
    {
        var found = Array.BinarySearch(_ends, seconds);
        return Math.Min(found < 0 ? ~found : found + 1, Count - 1);
    }

    internal int KeyFrameOf(int picture) => _keyFrames[picture];

    internal SKData CopyPictures() => SKData.CreateCopy(_pictures.Span);

    protected override void OnDestroyed() => Sound.Destroy();

    /// <summary>The file's header says how many bytes should follow it.</summary>
    private static bool IsTruncated(ReadOnlySpan<byte> file) => BinaryPrimitives.ReadUInt32LittleEndian(file[sizeof(int)..]) > file.Length - HeaderLength;
}
