using System.IO.Hashing;
using K4os.Compression.LZ4;

namespace Zvk.Engine.Assets;

/// <summary>
/// The contents of a bundle file: one asset, its names, and the names of the bundles that it refers to, without any language in them.
/// The file may be damaged or hostile, so every length is checked against the bytes that are there.
/// </summary>
public sealed record BundleFile(AssetKind Kind, string BundleName, string AssetName, string[] References, ReadOnlyMemory<byte> Payload)
{
    private const uint Magic = 0x42504D4C; // "LMPB"
    private const ushort Version = 1;

    // One byte in the file, with the three zero bytes that follow it.
    private enum Codec : uint
    {
        Plain = 0,
        Lz4 = 1,
    }

    /// <summary>The most bytes that one byte of LZ4 data can expand to.</summary>
    private const long LargestGrowth = 255;

    private IDisposable? _scratch;

    public ReadOnlyMemory<byte> Payload { get; private set; } = Payload;

    /// <summary>
    /// Null for damaged or truncated files. An uncompressed payload isn't copied: it stays a part of <paramref name="bytes"/>.
    /// </summary>
    public static BundleFile? Read(ReadOnlyMemory<byte> bytes)
    {
        var reader = new ByteReader(bytes.Span);
        if (reader.UInt32() != Magic || reader.UInt16() != Version)
            return null;
        var kind = (AssetKind)reader.UInt16();
        var codec = (Codec)reader.UInt32();
        var rawLength = reader.UInt32();
        var storedLength = reader.UInt32();
        var checksum = reader.UInt32();
        var bundleName = reader.String();
        var assetName = reader.String();
        var references = new string[reader.Count(reader.UInt16(), sizeof(ushort))];
        for (var i = 0; i < references.Length; i++)
            references[i] = reader.String();
        if (reader.Failed || storedLength != reader.Left)
            return null;

        var stored = bytes[^reader.Left..];
        var file = new BundleFile(kind, bundleName, assetName, references, stored);
        var complete = codec switch
        {
            Codec.Plain => rawLength == storedLength,
            Codec.Lz4 => rawLength <= storedLength * LargestGrowth && rawLength <= Array.MaxLength && file.Decompress((int)rawLength),
            _ => false,
        };
        if (complete && Crc32.HashToUInt32(file.Payload.Span) == checksum)
            return file;
        file.Release();
        return null;
    }

    private bool Decompress(int length)
    {
        // Only these two copy what they need of the payload while they load. Other assets may read it for as long as they live.
        var raw = Kind is AssetKind.Texture or AssetKind.Text ? Reserve(length) : GC.AllocateUninitializedArray<byte>(length);
        var written = LZ4Codec.Decode(Payload.Span, raw.Span);
        Payload = raw;
        return written == length;
    }

    /// <summary>Memory that lasts until <see cref="Release"/>, after the asset is finished.</summary>
    internal Memory<byte> Reserve(int length)
    {
        var scratch = new Scratch(length);
        _scratch = scratch;
        return scratch.Memory;
    }

    /// <summary>
    /// Frees the memory outside of .NET that holds pictures and texts; their payload is empty afterwards. To be called for each file read.
    /// </summary>
    public void Release() => Interlocked.Exchange(ref _scratch, null)?.Dispose();

    /// <summary>
    /// The asset at a path that this asset mentions; null when the path isn't among the references. Only on the game's thread.
    /// </summary>
    internal Asset? Refer(string path)
    {
        // References begin with the folder of all bundles, paths don't.
        var reference = Array.Find(References, name => name.AsSpan(name.IndexOf('/') + 1).Equals(path, StringComparison.OrdinalIgnoreCase));
        return reference is null ? null : Bundle.Resolve(reference);
    }

    public byte[] Write()
    {
        var raw = Payload.Span;
        var compressed = new byte[LZ4Codec.MaximumOutputSize(raw.Length)];
        var length = LZ4Codec.Encode(raw, compressed, LZ4Level.L10_OPT);
        // Sounds and other data that is already compressed would gain nothing, and take time to decompress.
        var worthIt = length > 0 && length < raw.Length * 0.95;
        var stored = worthIt ? compressed.AsSpan(0, length) : raw;

        var writer = new ByteWriter();
        writer.UInt32(Magic);
        writer.UInt16(Version);
        writer.UInt16((int)Kind);
        writer.UInt32((uint)(worthIt ? Codec.Lz4 : Codec.Plain));
        writer.Int32(raw.Length);
        writer.Int32(stored.Length);
        writer.UInt32(Crc32.HashToUInt32(raw));
        writer.String(BundleName);
        writer.String(AssetName);
        writer.UInt16(References.Length);
        foreach (var reference in References)
            writer.String(reference);
        writer.Bytes(stored);
        return writer.ToArray();
    }
}
