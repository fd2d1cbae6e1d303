using System.Buffers;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Zvk.Engine.Assets;

/// <summary>
/// A large temporary buffer outside of .NET's memory: there it would cause garbage collections that stop all threads, and from an array
/// pool it would never be freed. Its creator disposes it; nobody may read it afterwards.
/// </summary>
internal sealed unsafe class Scratch(int length) : MemoryManager<byte>
{
    private const int MappingThreshold = -3;
    private const int SmallestMapping = 1024 * 1024;
    private const int LargePage = 2 * 1024 * 1024;
    private const int WantsLargePages = 14;

    /// <summary>Freed buffers are kept this long for reuse: new memory is slower, since the system clears each page of it.</summary>
    private const int KeptMilliseconds = 500;
    private const int MostBytesKept = 64 * 1024 * 1024;

    private static readonly List<(nint Start, uint Size)> _kept = [];
    private static readonly Timer _cleanUp = new(static _ => FreeKept());

    private static readonly delegate* unmanaged<void*, nuint, int, int> _madvise;

    private byte* _start = Take(SizeFor(length));

    /// <summary>
    /// Makes the C library return each freed block of a megabyte or more to Linux at once. Otherwise it keeps most of them, also those of
    /// graphics drivers that draw in software: 400 MB after some fights.
    /// </summary>
    static Scratch()
    {
        if (!OperatingSystem.IsLinux())
            return;
        var program = NativeLibrary.GetMainProgramHandle();
        if (NativeLibrary.TryGetExport(program, "mallopt", out var set))
            ((delegate* unmanaged<int, int, int>)set)(MappingThreshold, SmallestMapping);
        if (NativeLibrary.TryGetExport(program, "madvise", out var advise))
            _madvise = (delegate* unmanaged<void*, nuint, int, int>)advise;
    }

    public override Span<byte> GetSpan() => new(_start, _start is null ? 0 : length);

    public override MemoryHandle Pin(int elementIndex = 0) => new(_start + elementIndex);

    public override void Unpin() { }

    protected override void Dispose(bool disposing)
    {
        if (_start is null)
            return;
        Keep(_start, SizeFor(length));
        _start = null;
    }

    /// <summary>Rounds up to one of a few sizes, so that buffers can be reused. Pages that are never touched take no memory.</summary>
    private static uint SizeFor(int length) => length < SmallestMapping ? (uint)length : BitOperations.RoundUpToPowerOf2((uint)length);

    private static byte* Take(uint size)
    {
        lock (_kept)
        {
            if (_kept.FindLastIndex(block => block.Size == size) is >= 0 and var last)
            {
                var start = _kept[last].Start;
                _kept.RemoveAt(last);
                return (byte*)start;
            }
        }
        return Make(size);
    }

    /// <summary>
    /// Asks for pages of 2 MB, of which the system has 500 times fewer to clear and map: a large picture is decompressed in a fifth of the
    /// time.
    /// </summary>
    private static byte* Make(uint size)
    {
        if (size < LargePage || _madvise is null)
            return (byte*)NativeMemory.Alloc(size);
        var start = NativeMemory.AlignedAlloc(size, LargePage);
        _ = _madvise(start, size, WantsLargePages);
        return (byte*)start;
    }

    private static void Keep(byte* start, uint size)
    {
        lock (_kept)
        {
            if (size >= SmallestMapping && _kept.Sum(static block => block.Size) + size <= MostBytesKept)
            {
                _kept.Add(((nint)start, size));
                _cleanUp.Change(KeptMilliseconds, Timeout.Infinite);
                return;
            }
        }
        // Freeing the last block of a heap returns all of the heap to the system. That takes milliseconds, so another thread does it.
        ThreadPool.UnsafeQueueUserWorkItem(static start => NativeMemory.Free((void*)start), (nint)start, preferLocal: false);
    }

    private static void FreeKept()
    {
        lock (_kept)
        {
            foreach (var (start, _) in _kept)
                NativeMemory.Free((void*)start);
            _kept.Clear();
        }
    }
}
