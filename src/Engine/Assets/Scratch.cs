using System.Buffers;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Zvk.Engine.Assets;

/// <summary>
/// Room for something large that is on its way elsewhere. In managed memory it would stop all threads sooner or later, and as a part of a
/// pool stay for good. Whoever made it disposes it; nobody may read it later.
/// </summary>
internal sealed unsafe class Scratch(int length) : MemoryManager<byte>
{
    private const int MappingThreshold = -3;
    private const int SmallestMapping = 1024 * 1024;
    private const int LargePage = 2 * 1024 * 1024;
    private const int WantsLargePages = 14;

    /// <summary>What is free is kept so long for the next one, in milliseconds: the system clears each page that it gives anew.</summary>
    private const int Patience = 500;
    private const int MostKept = 64 * 1024 * 1024;

    private static readonly List<(nint Start, uint Size)> _kept = [];
    private static readonly Timer _rest = new(static _ => GiveBack());

    private static readonly delegate* unmanaged<void*, nuint, int, int> _advise;

    private byte* _start = Take(SizeFor(length));

    /// <summary>
    /// Linux then gives back all that is as large once it is free. Else it keeps most of it, and of the textures of drivers that draw in
    /// software: 400 MB after some fights.
    /// </summary>
    static Scratch()
    {
        if (!OperatingSystem.IsLinux())
            return;
        var program = NativeLibrary.GetMainProgramHandle();
        if (NativeLibrary.TryGetExport(program, "mallopt", out var set))
            ((delegate* unmanaged<int, int, int>)set)(MappingThreshold, SmallestMapping);
        if (NativeLibrary.TryGetExport(program, "madvise", out var advise))
            _advise = (delegate* unmanaged<void*, nuint, int, int>)advise;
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

    /// <summary>Few sizes, so that one fits the next: what isn't touched of it takes no memory.</summary>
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

    /// <summary>In large pages the system has five hundred times fewer of them to clear and hand out: a large picture inflates in a fifth of the time.</summary>
    private static byte* Make(uint size)
    {
        if (size < LargePage || _advise is null)
            return (byte*)NativeMemory.Alloc(size);
        var start = NativeMemory.AlignedAlloc(size, LargePage);
        _ = _advise(start, size, WantsLargePages);
        return (byte*)start;
    }

    private static void Keep(byte* start, uint size)
    {
        lock (_kept)
        {
            if (size >= SmallestMapping && _kept.Sum(static block => block.Size) + size <= MostKept)
            {
                _kept.Add(((nint)start, size));
                _rest.Change(Patience, Timeout.Infinite);
                return;
            }
        }
        // The last one in a heap takes it all back to the system, in several milliseconds: no frame waits for that.
        ThreadPool.UnsafeQueueUserWorkItem(static start => NativeMemory.Free((void*)start), (nint)start, preferLocal: false);
    }

    private static void GiveBack()
    {
        lock (_kept)
        {
            foreach (var (start, _) in _kept)
                NativeMemory.Free((void*)start);
            _kept.Clear();
        }
    }
}
