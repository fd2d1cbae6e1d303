using System.Buffers.Binary;

namespace Zvk.Engine.Audio;

/// <summary>What can be told of an Ogg Vorbis file without decoding it: the decoder itself needs 20 ms for that.</summary>
internal static class OggFile
{
    /// <summary>Null for anything else.</summary>
    public static AudioFormat? ReadFormat(ReadOnlySpan<byte> file)
    {
        // Page header with one segment, then the stream's: 7 bytes of name, version, channels, rate.
        const int Start = 28;
        if (file.Length < Start + 16 || !file.StartsWith("OggS"u8) || !file[Start..].StartsWith("\u0001vorbis"u8))
            return null;
        var channels = file[Start + 11];
        var rate = BinaryPrimitives.ReadInt32LittleEndian(file[(Start + 12)..]);
        // Each page tells the number of frames up to its end.
        var last = file.LastIndexOf("OggS"u8);
        if (last + 14 > file.Length)
            return null;
        var frames = BinaryPrimitives.ReadInt64LittleEndian(file[(last + 6)..]);
        var format = new AudioFormat(channels, rate, frames);
        return format.IsSound ? format : null;
    }
}
