using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using ImGuiNET;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Panels;

/// <summary>Lets the text fields of panels use the system's clipboard.</summary>
internal static unsafe class PanelClipboard
{
    private static nint _text;

    public static void Connect(ImGuiIOPtr io)
    {
        io.GetClipboardTextFn = (nint)(delegate* unmanaged[Cdecl]<nint, nint>)&Get;
        io.SetClipboardTextFn = (nint)(delegate* unmanaged[Cdecl]<nint, nint, void>)&Set;
    }

    /// <summary>ImGui may read the returned text until it asks again, so it is freed only then.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static nint Get(nint data)
    {
        Marshal.FreeCoTaskMem(_text);
        return _text = Marshal.StringToCoTaskMemUTF8(Panels.Write(Clipboard.Text));
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Set(nint data, nint text) => Clipboard.Text = Marshal.PtrToStringUTF8(text) ?? "";
}
