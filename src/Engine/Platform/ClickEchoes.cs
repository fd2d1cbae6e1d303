using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Zvk.Engine.Platform;

/// <summary>
/// X11 tells of each click twice: once for the mouse itself, once for the pointer that all mice share. SDL takes both presses for one
/// while the button is down. But a window manager that is busy holds the pointer's back, and after a short click that makes a second one.
/// So only the pointer's count.
/// </summary>
internal static unsafe class ClickEchoes
{
    private const int GenericEvent = 35;
    private const int ButtonPress = 4;
    private const int ButtonRelease = 5;
    private const int LastButton = 3;
    private const int Emulated = 1 << 16;

    /// <summary>Does nothing where there is no X11.</summary>
    public static void Silence()
    {
        if (OperatingSystem.IsLinux() && Environment.Is64BitProcess)
            SDL_SetX11EventHook(&Hear, 0);
    }

    /// <summary>
    /// Marks the mouse's own click as emulated: SDL then passes over it, but still takes a pen's, of which it counts no other.
    /// Of wheels, the buttons after the third, it counts only the mouse's own: they stay as they are.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool Hear(nint data, nint what)
    {
        var it = (Event*)what;
        if (it->Type != GenericEvent || it->Kind is not (ButtonPress or ButtonRelease) || it->Click is null)
            return true;
        var click = it->Click;
        if (click->Device == click->Source && click->Button <= LastButton)
            click->Flags |= Emulated;
        return true;
    }

    /// <summary>The parts of XGenericEventCookie that matter here, where they lie in a 64-bit process.</summary>
    [StructLayout(LayoutKind.Explicit)]
    private struct Event
    {
        [FieldOffset(0)] public int Type;
        [FieldOffset(36)] public int Kind;
        [FieldOffset(48)] public Click* Click;
    }

    /// <summary>The parts of XIDeviceEvent that matter here.</summary>
    [StructLayout(LayoutKind.Explicit)]
    private struct Click
    {
        [FieldOffset(48)] public int Device;
        [FieldOffset(52)] public int Source;
        [FieldOffset(56)] public int Button;
        [FieldOffset(120)] public int Flags;
    }
}
