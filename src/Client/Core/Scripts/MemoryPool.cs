using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Scripts;

/// <summary>Byte chunks of one size for use again, first released, first given out. One thread.</summary>
public sealed class MemoryPool
{
    private readonly Pool<byte[]> _free;

    public MemoryPool(int iChunkSize = 1024, int iChunkCount = 0)
    {
        _free = new(() => new byte[iChunkSize]);
        _free.Fill(iChunkCount);
    }

    /// <summary>Zeroed; a new one when none is free.</summary>
    public byte[] Allocate() => _free.Take();

    /// <summary>Takes back a chunk of any size.</summary>
    public void Release(byte[]? chunk)
    {
        if (chunk is null)
            return;
        Array.Clear(chunk);
        _free.Give(chunk);
    }
}
