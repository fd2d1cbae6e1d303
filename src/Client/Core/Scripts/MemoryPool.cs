namespace Zvk.Client.Core.Scripts;

/// <summary>Reuses byte arrays of one size, the longest unused one first. Not thread-safe.</summary>
public sealed class MemoryPool
{
    private readonly Queue<byte[]> _free = new();
    private readonly int _chunkSize;

    public MemoryPool(int iChunkSize = 1024, int iChunkCount = 0)
    {
        _chunkSize = iChunkSize;
        for (var i = 0; i < iChunkCount; i++)
            _free.Enqueue(new byte[iChunkSize]);
    }

    /// <summary>Returns a zeroed array, a new one when none is free.</summary>
    public byte[] Allocate() => _free.TryDequeue(out var chunk) ? chunk : new byte[_chunkSize];

    /// <summary>Takes back a chunk of any size.</summary>
    public void Release(byte[]? chunk)
    {
        if (chunk is null)
            return;
        Array.Clear(chunk);
        _free.Enqueue(chunk);
    }
}
