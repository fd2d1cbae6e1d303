using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Zvk.Engine.Platform;

/// <summary>
/// X11 reports each click twice: from the mouse itself, and from the pointer that all mice share. SDL recognises the second press as the
/// same one while the button is down. But a busy window manager may pass on the shared pointer's press only after a short click has
/// ended, and SDL would report a second click. So this makes SDL ignore the mouse's own reports.
/// </summary>
internal static unsafe class DuplicateClicks
{
    private const int GenericEvent = 35;
    private const int ButtonPress = 4;
    private const int ButtonRelease = 5;
    private const int LastButton = 3;
    private const int Emulated = 1 << 16;

    /// <summary>Call it once at the start. Without X11 it does nothing.</summary>
    public static void Suppress()
    {
        if (OperatingSystem.IsLinux() && Environment.Is64BitProcess)
            SDL_SetX11EventHook(&OnEvent, 0);
    }

    /// <summary>
    /// Called for each X11 event. Marks clicks of a mouse as emulated, which SDL ignores. It still accepts them from pens, which it reads in
    /// no other way. Wheel events, which are buttons above the third, stay as they are: SDL takes only the mouse's own.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool OnEvent(nint data, nint xEvent)
    {
        var cookie = (Event*)xEvent;
        if (cookie->Type != GenericEvent || cookie->Kind is not (ButtonPress or ButtonRelease) || cookie->Click is null)
            return true;
        var click = cookie->Click;
        if (click->Device == click->Source && click->Button <= LastButton)
            click->Flags |= Emulated;
        return true;
    }

    /// <summary>The fields of XGenericEventCookie that are used here, at their offsets in a 64-bit process.</summary>
    [StructLayout(LayoutKind.Explicit)]
    private struct Event
    {
        [FieldOffset(0)] public int Type;
        [FieldOffset(36)] public int Kind;
        [FieldOffset(48)] public Click* Click;
    }

    /// <summary>The fields of XIDeviceEvent that are used here.</summary>
    [StructLayout(LayoutKind.Explicit)]
    private struct Click
    {
        [FieldOffset(48)] public int Device;
        [FieldOffset(52)] public int Source;
        [FieldOffset(56)] public int Button;
        [FieldOffset(120)] public int Flags;
    }
}
