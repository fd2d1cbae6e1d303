using System.Buffers.Binary;

namespace Zvk.Engine.Audio;

/// <summary>Reads the format of an Ogg Vorbis file from its headers: opening the decoder for it would take 20 ms.</summary>
internal static class OggFile
{
    /// <summary>Null for any other kind of file, and for one with more than two channels: the decoder mixes them up, and makes loud noise of six.</summary>
    public static AudioFormat? ReadFormat(ReadOnlySpan<byte> file)
    {
        // After a page header with one segment comes the Vorbis header: 7 bytes of signature, 4 of version, the channels, the rate.
        const int Start = 28;
        if (file.Length < Start + 16 || !file.StartsWith("OggS"u8) || !file[Start..].StartsWith("\u0001vorbis"u8))
            return null;
        var channels = file[Start + 11];
        var rate = BinaryPrimitives.ReadInt32LittleEndian(file[(Start + 12)..]);
        var format = new AudioFormat(channels, rate, FramesOf(file));
        return channels <= 2 && format.IsSound ? format : null;
    }

    /// <summary>The frame with which the last page begins.</summary>
    public static long StartOfLastPage(ReadOnlySpan<byte> file) => FramesOf(file[..file.LastIndexOf("OggS"u8)]);

    /// <summary>Each page's header has the number of frames up to its end, so the last one has all of them.</summary>
    private static long FramesOf(ReadOnlySpan<byte> pages)
    {
        var last = pages.LastIndexOf("OggS"u8);
        return last < 0 || last + 14 > pages.Length ? 0 : BinaryPrimitives.ReadInt64LittleEndian(pages[(last + 6)..]);
    }
}
