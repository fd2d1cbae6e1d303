using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using ImGuiNET;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Panels;

/// <summary>Text fields of panels copy and paste as all others do.</summary>
internal static unsafe class PanelClipboard
{
    private static nint _lent;

    public static void Connect(ImGuiIOPtr io)
    {
        io.GetClipboardTextFn = (nint)(delegate* unmanaged[Cdecl]<nint, nint>)&Get;
        io.SetClipboardTextFn = (nint)(delegate* unmanaged[Cdecl]<nint, nint, void>)&Set;
    }

    /// <summary>The library reads it until it asks again.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static nint Get(nint data)
    {
        Marshal.FreeCoTaskMem(_lent);
        return _lent = Marshal.StringToCoTaskMemUTF8(Panels.Write(Clipboard.Text));
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Set(nint data, nint text) => Clipboard.Text = Marshal.PtrToStringUTF8(text) ?? "";
}
