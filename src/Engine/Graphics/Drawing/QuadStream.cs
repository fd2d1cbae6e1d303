using Silk.NET.OpenGL;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>
/// The vertex buffer for all quads of a frame. It has parts for three frames, which are used in turn and guarded by fences, so that writing
/// needn't wait for the graphics card. A new buffer in each frame would take ten times as long.
/// </summary>
internal sealed unsafe class QuadStream
{
    public static int PlainSize => sizeof(QuadVertex);
    public static int PackedSize => sizeof(PackedVertex);

    /// <summary>A multiple of both vertex sizes.</summary>
    public static int Alignment => PlainSize * PackedSize;

    /// <summary>The most bytes in a frame. With more, sizes would overflow, and the buffer would be smaller than what is written into it.</summary>
    private const int LargestPart = 1 << 28;

    private const int Parts = 3;
    private const int QuadsPerCall = 1 << 14;

    private readonly nint[] _fences = new nint[Parts];
    private readonly uint _plainArray;
    private readonly uint _packedArray;
    private readonly uint _indices;
    private uint _buffer;
    private int _partSize = 1 << 20;
    private int _part;
    private int _used;

    public QuadStream()
    {
        var gl = Gpu.Gl;
        _plainArray = gl.GenVertexArray();
        _packedArray = gl.GenVertexArray();
        _indices = gl.GenBuffer();
        MakeBuffer();
        var indices = new ushort[QuadsPerCall * 6];
        for (var quad = 0; quad < QuadsPerCall; quad++)
        {
            ReadOnlySpan<int> corners = [0, 1, 2, 0, 2, 3];
            for (var i = 0; i < 6; i++)
                indices[quad * 6 + i] = (ushort)(quad * 4 + corners[i]);
        }
        fixed (ushort* data = indices)
            gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)(indices.Length * sizeof(ushort)), data, BufferUsageARB.StaticDraw);
    }

    /// <summary>Opens this many bytes for writing. Both kinds of vertices can begin at <paramref name="offset"/>.</summary>
    public byte* Open(long size, out int offset)
    {
        if (_used + size > LargestPart)
            throw new InvalidOperationException($"The frame has more to draw than {LargestPart >> 20} MB");
        if (_used + size + Alignment > _partSize)
            MakeRoom((int)size);
        offset = _part * _partSize + _used;
        var past = offset % Alignment;
        if (past != 0)
            offset += Alignment - past;
        _used = offset - _part * _partSize + (int)size;
        Gpu.Gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
        return (byte*)Gpu.Gl.MapBufferRange(BufferTargetARB.ArrayBuffer, offset, (nuint)size,
            MapBufferAccessMask.WriteBit | MapBufferAccessMask.UnsynchronizedBit | MapBufferAccessMask.InvalidateRangeBit);
    }

    public void Close() => Gpu.Gl.UnmapBuffer(BufferTargetARB.ArrayBuffer);

    /// <summary>Draws quads from an offset that <see cref="Open"/> gave, or a multiple of the vertex size behind it.</summary>
    public void Draw(int offset, int quads, bool packed)
    {
        Gpu.BindArray(packed ? _packedArray : _plainArray);
        var first = offset / (packed ? PackedSize : PlainSize);
        for (var done = 0; done < quads; done += QuadsPerCall)
        {
            var count = Math.Min(quads - done, QuadsPerCall);
            Gpu.Gl.DrawElementsBaseVertex(PrimitiveType.Triangles, (uint)(count * 6), DrawElementsType.UnsignedShort, null, first + done * 4);
            Gpu.DrawCalls++;
        }
    }

    /// <summary>Call it at the end of a frame: the next one writes into another part of the buffer.</summary>
    public void NextPart()
    {
        if (_used == 0)
            return;
        _fences[_part] = Gpu.Gl.FenceSync(SyncCondition.SyncGpuCommandsComplete, 0u);
        _part = (_part + 1) % Parts;
        _used = 0;
        if (_fences[_part] == 0)
            return;
        Gpu.Gl.ClientWaitSync(_fences[_part], SyncObjectMask.Bit, 1_000_000_000);
        Gpu.Gl.DeleteSync(_fences[_part]);
        _fences[_part] = 0;
    }

    private void MakeRoom(int size)
    {
        var needed = _used + size + Alignment;
        while (_partSize < needed)
            _partSize *= 2;
        // The driver keeps the old buffer until the graphics card has finished with it.
        Gpu.Gl.DeleteBuffer(_buffer);
        foreach (ref var fence in _fences.AsSpan())
        {
            if (fence != 0)
                Gpu.Gl.DeleteSync(fence);
            fence = 0;
        }
        _part = 0;
        _used = 0;
        MakeBuffer();
    }

    private void MakeBuffer()
    {
        var gl = Gpu.Gl;
        _buffer = gl.GenBuffer();
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
        gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)(_partSize * Parts), null, BufferUsageARB.StreamDraw);
        Describe(_plainArray, PlainSize);
        Describe(_packedArray, PackedSize);
    }

    private void Describe(uint array, int size)
    {
        Gpu.BindArray(array);
        Gpu.Gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _indices);
        Gpu.Gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
        Gpu.Attribute(0, 3, VertexAttribPointerType.Float, size, 0);
        Gpu.Attribute(1, 2, VertexAttribPointerType.Float, size, 12);
        Gpu.Attribute(2, 4, VertexAttribPointerType.UnsignedByte, size, 20);
        Gpu.Attribute(3, 2, VertexAttribPointerType.HalfFloat, size, 24);
        Gpu.Attribute(4, 4, VertexAttribPointerType.UnsignedByte, size, 28, isInteger: true);
        if (size != PackedSize)
            return;
        Gpu.Attribute(5, 4, VertexAttribPointerType.HalfFloat, size, 32);
        Gpu.Attribute(6, 4, VertexAttribPointerType.HalfFloat, size, 40);
    }
}
