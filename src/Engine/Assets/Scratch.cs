using System.Buffers;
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

    private byte* _start = (byte*)NativeMemory.Alloc((nuint)length);

    /// <summary>
    /// Linux then gives back all that is as large once it is free. Else it keeps most of it, and of the textures of drivers that draw in
    /// software: 400 MB after some fights.
    /// </summary>
    static Scratch()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryGetExport(NativeLibrary.GetMainProgramHandle(), "mallopt", out var set))
            ((delegate* unmanaged<int, int, int>)set)(MappingThreshold, SmallestMapping);
    }

    public override Span<byte> GetSpan() => new(_start, _start is null ? 0 : length);

    public override MemoryHandle Pin(int elementIndex = 0) => new(_start + elementIndex);

    public override void Unpin() { }

    protected override void Dispose(bool disposing)
    {
        NativeMemory.Free(_start);
        _start = null;
    }
}
