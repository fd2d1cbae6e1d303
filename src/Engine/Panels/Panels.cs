using System.Runtime.InteropServices;
using ImGuiNET;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;
using Zvk.Engine.Text;

namespace Zvk.Engine.Panels;

/// <summary>
/// Shows panels of developers' tools over the finished picture. A panel is a callback that says in each frame what is on it, with
/// <see cref="Gui"/> or with ImGui's own calls. Panels get keys, mouse and text before the game. ImGui is loaded with the first panel, so
/// never in a normal game.
/// </summary>
public static class Panels
{
    private static Action[] _all = [];
    private static PanelPicture? _picture;
    private static PanelFont? _font;
    private static bool _isFilling;

    /// <summary>The font of all panels. Set it before the first one is shown.</summary>
    public static Font? Font { get; set; }

    /// <summary>False in the game of players: ImGui can't read damaged fonts safely, and downloaded content brings fonts of its own.</summary>
    public static bool AreAllowed { get; set; } = true;

    /// <summary>Adds a panel, which is then called in each frame after all logic.</summary>
    public static void Show(Action panel)
    {
        if (!AreAllowed)
            return;
        if (_font is null)
            Start();
        _all = [.. _all, panel];
        InputFeed.Arrived = Begin;
        GameLoop.Prepare.Add(Fill);
        // Runs after the cameras, which were added earlier.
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

    /// <summary>
    /// Adds a text's characters to the panels' font from the next frame on, and returns the text. <see cref="Gui"/> calls it by itself.
    /// </summary>
    public static string Write(string text)
    {
        _font?.AddCharacters(text);
        return text;
    }

    private static unsafe void Start()
    {
        ImGui.CreateContext();
        var io = ImGui.GetIO();
        io.NativePtr->IniFilename = null; // Otherwise ImGui writes a file into the current folder.
        io.ConfigInputTrickleEventQueue = false;
        io.BackendFlags |= ImGuiBackendFlags.RendererHasVtxOffset;
        PanelClipboard.Connect(io);
        // Buttons must be visible on pictures of any colour.
        ImGui.GetStyle().Colors[(int)ImGuiCol.Button] = new(0.15f, 0.25f, 0.4f, 0.95f);
        _picture = new PanelPicture();
        _font = new PanelFont(Font ?? throw new InvalidOperationException("The panels have no font"));
    }

    private static void Begin()
    {
        var io = ImGui.GetIO();
        // The last frame was aborted before its panels were filled.
        if (_isFilling)
            ImGui.EndFrame();
        io.DisplaySize = new(Screen.Width, Screen.Height);
        io.DeltaTime = Math.Max(Clock.UnscaledDelta, 0.001f);
        _font!.Fit(_picture!);
        PanelInput.Send(io);
        ImGui.NewFrame();
        PanelInput.Capture(io);
        _isFilling = true;
    }

    private static void Fill()
    {
        // The first panel may be added in the middle of a frame.
        if (!_isFilling)
            return;
        foreach (var panel in _all)
            Phase.Guard(panel);
        _isFilling = false;
        Recover(0, 0);
        ImGui.Render();
    }

    /// <summary>Closes what a panel left open when it threw an exception.</summary>
    [DllImport("cimgui", EntryPoint = "igErrorCheckEndFrameRecover")]
    private static extern void Recover(nint log, nint data);

    private static void Draw() => _picture!.Draw(ImGui.GetDrawData());
}
