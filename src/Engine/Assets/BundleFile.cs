using System.IO.Hashing;
using K4os.Compression.LZ4;

namespace Zvk.Engine.Assets;

/// <summary>
/// A bundle as it lies on disk: one asset, its names, and the neutral names of the bundles that it refers to.
/// Its bytes may come from anywhere, so every length is held against what is there before it is used.
/// </summary>
public sealed record BundleFile(AssetKind Kind, string BundleName, string AssetName, string[] References, ReadOnlyMemory<byte> Payload)
{
    private const uint Magic = 0x42504D4C; // "LMPB"
    private const ushort Version = 1;

    // With the three zero bytes that follow it.
    private enum Codec : uint
    {
        Plain = 0,
        Lz4 = 1,
    }

    /// <summary>An LZ4 byte makes at most this many.</summary>
    private const long LargestGrowth = 255;

    private IDisposable? _scratch;

    public ReadOnlyMemory<byte> Payload { get; private set; } = Payload;

    /// <summary>Null for anything damaged or cut short. A plain payload stays where it lies in <paramref name="bytes"/>.</summary>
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
        var whole = codec switch
        {
            Codec.Plain => rawLength == storedLength,
            Codec.Lz4 => rawLength <= storedLength * LargestGrowth && rawLength <= Array.MaxLength && file.Inflate((int)rawLength),
            _ => false,
        };
        if (whole && Crc32.HashToUInt32(file.Payload.Span) == checksum)
            return file;
        file.Release();
        return null;
    }

    private bool Inflate(int length)
    {
        // What others make of it may go on reading it.
        var raw = Kind is AssetKind.Texture or AssetKind.Text ? Reserve(length) : GC.AllocateUninitializedArray<byte>(length);
        var inflated = LZ4Codec.Decode(Payload.Span, raw.Span);
        Payload = raw;
        return inflated == length;
    }

    /// <summary>Room that is there until the asset is finished.</summary>
    internal Memory<byte> Reserve(int length)
    {
        var scratch = new Scratch(length);
        _scratch = scratch;
        return scratch.Memory;
    }

    /// <summary>Whoever read it calls this in the end: pictures and texts lie outside of managed memory. The payload is empty then.</summary>
    public void Release() => Interlocked.Exchange(ref _scratch, null)?.Dispose();

    /// <summary>The asset behind a path that this one names, if it is among the references. On the game's thread.</summary>
    internal Asset? Refer(string path)
    {
        // References have the folder of all bundles in front.
        var reference = Array.Find(References, name => name.AsSpan(name.IndexOf('/') + 1).Equals(path, StringComparison.OrdinalIgnoreCase));
        return reference is null ? null : Bundle.Resolve(reference);
    }

    public byte[] Write()
    {
        var raw = Payload.Span;
        var packed = new byte[LZ4Codec.MaximumOutputSize(raw.Length)];
        var length = LZ4Codec.Encode(raw, packed, LZ4Level.L10_OPT);
        // Sounds and other packed data gain nothing, and cost time to inflate.
        var worthIt = length > 0 && length < raw.Length * 0.95;
        var stored = worthIt ? packed.AsSpan(0, length) : raw;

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
