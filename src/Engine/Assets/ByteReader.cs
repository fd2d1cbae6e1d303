using System.Buffers.Binary;
using System.Text;

namespace Zvk.Engine.Assets;

/// <summary>
/// Reads little-endian values from bytes that may be damaged or hostile. Beyond the end it returns zeros and sets <see cref="Failed"/>
/// instead of throwing: check that once, after reading everything.
/// </summary>
public ref struct ByteReader(ReadOnlySpan<byte> bytes)
{
    private ReadOnlySpan<byte> _rest = bytes;

    public bool Failed { get; private set; }
    public readonly int Left => _rest.Length;

    public byte Byte() => Take(1) is [var value] ? value : (byte)0;
    public ushort UInt16() => Take(2) is { Length: 2 } part ? BinaryPrimitives.ReadUInt16LittleEndian(part) : (ushort)0;
    public uint UInt32() => Take(4) is { Length: 4 } part ? BinaryPrimitives.ReadUInt32LittleEndian(part) : 0;

    public float Single() => BitConverter.UInt32BitsToSingle(UInt32());

    /// <summary>UTF-8 text after its length in bytes, which has 16 bits.</summary>
    public string String() => Encoding.UTF8.GetString(Take(UInt16()));

    /// <summary>
    /// Checks a number of items that follow, each at least <paramref name="size"/> bytes long. It is returned only if that many fit into the
    /// remaining bytes, so it is safe to allocate an array for them.
    /// </summary>
    public int Count(uint count, int size)
    {
        if (count <= (uint)(_rest.Length / size))
            return (int)count;
        Fail();
        return 0;
    }

    public ReadOnlySpan<byte> Take(uint length)
    {
        if (length > (uint)_rest.Length)
        {
            Fail();
            return default;
        }
        var part = _rest[..(int)length];
        _rest = _rest[(int)length..];
        return part;
    }

    private void Fail()
    {
        Failed = true;
        _rest = default;
    }
}
