using System.Runtime.InteropServices;
using ImGuiNET;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;
using Zvk.Engine.Text;

namespace Zvk.Engine.Panels;

/// <summary>
/// Panels of developers' tools. Whoever shows one says in each frame what is on it: with <see cref="Gui"/>, or with ImGui's own
/// calls. They lie over the finished picture, and keys, mouse and text reach them first. The library comes with the first panel:
/// a normal game never loads it.
/// </summary>
public static class Panels
{
    private static Action[] _all = [];
    private static PanelPicture? _picture;
    private static PanelFont? _font;
    private static bool _isFilling;

    /// <summary>Letters of all panels. Set it before the first one.</summary>
    public static Font? Font { get; set; }

    /// <summary>Calls it in each frame, after all logic.</summary>
    public static void Show(Action panel)
    {
        if (_font is null)
            Start();
        _all = [.. _all, panel];
        InputFeed.Arrived = Begin;
        GameLoop.Prepare.Add(Fill);
        // Behind the cameras, which were there first.
        GameLoop.Draw.Add(Draw);
    }

    public static void Hide(Action panel)
    {
        _all = Array.FindAll(_all, other => other != panel);
        if (_all.Length > 0)
            return;
        InputFeed.Arrived = null;
        Mouse.IsTaken = Keyboard.IsTaken = false;
        GameLoop.Prepare.Remove(Fill);
        GameLoop.Draw.Remove(Draw);
    }

    /// <summary>The same text; its letters are there from the next frame on. <see cref="Gui"/> does it by itself.</summary>
    public static string Write(string text)
    {
        _font?.Learn(text);
        return text;
    }

    private static unsafe void Start()
    {
        ImGui.CreateContext();
        var io = ImGui.GetIO();
        io.NativePtr->IniFilename = null; // Else it writes where the program was started.
        io.ConfigInputTrickleEventQueue = false;
        io.BackendFlags |= ImGuiBackendFlags.RendererHasVtxOffset;
        PanelClipboard.Connect(io);
        // They lie on pictures of all colours.
        ImGui.GetStyle().Colors[(int)ImGuiCol.Button] = new(0.15f, 0.25f, 0.4f, 0.95f);
        _picture = new PanelPicture();
        _font = new PanelFont(Font ?? throw new InvalidOperationException("Panels have no letters"));
    }

    private static void Begin()
    {
        var io = ImGui.GetIO();
        // The frame before broke off.
        if (_isFilling)
            ImGui.EndFrame();
        io.DisplaySize = new(Screen.Width, Screen.Height);
        io.DeltaTime = Math.Max(Clock.UnscaledDelta, 0.001f);
        _font!.Fit(_picture!);
        PanelInput.Tell(io);
        ImGui.NewFrame();
        PanelInput.Take(io);
        _isFilling = true;
    }

    private static void Fill()
    {
        // The first panel may come in the middle of a frame.
        if (!_isFilling)
            return;
        foreach (var panel in _all)
            Phase.Guard(panel);
        _isFilling = false;
        Recover(0, 0);
        ImGui.Render();
    }

    /// <summary>Closes what a panel left open that broke off.</summary>
    [DllImport("cimgui", EntryPoint = "igErrorCheckEndFrameRecover")]
    private static extern void Recover(nint log, nint data);

    private static void Draw() => _picture!.Draw(ImGui.GetDrawData());
}
