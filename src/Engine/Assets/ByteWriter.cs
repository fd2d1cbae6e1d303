/*
 * Collects little-endian values in a growing buffer, in the order of the calls; ToArray copies out
 * what has been written so far.
 */
using System.Buffers;
using System.Buffers.Binary;
using System.Text;

namespace Zvk.Engine.Assets;

/// <summary>Writes what <see cref="ByteReader"/> reads.</summary>
public sealed class ByteWriter
{
    private readonly ArrayBufferWriter<byte> _bytes = new();

    public void Byte(byte value) => Bytes([value]);

    public void UInt16(int value)
    {
        // Values outside 0 to 65535 throw an OverflowException before the buffer advances.
        BinaryPrimitives.WriteUInt16LittleEndian(_bytes.GetSpan(2), checked((ushort)value));
        _bytes.Advance(2);
    }

    public void UInt32(uint value)
    {
        BinaryPrimitives.WriteUInt32LittleEndian(_bytes.GetSpan(4), value);
        _bytes.Advance(4);
    }

    public void Int32(int value) => UInt32((uint)value);

    public void Single(float value) => UInt32(BitConverter.SingleToUInt32Bits(value));

    public void String(string value)
    {
        var bytes = Encoding.UTF8.GetBytes(value);
        // Counts UTF-8 bytes, not characters: "é" is stored as 2, then two bytes. A text of more
        // than 65535 bytes throws here.
        UInt16(bytes.Length);
        Bytes(bytes);
    }

    public void Bytes(ReadOnlySpan<byte> value) => _bytes.Write(value);

    public byte[] ToArray() => _bytes.WrittenSpan.ToArray();
}
