using System.Numerics;
using ImGuiNET;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Panels;

/// <summary>Panels hear of keys, mouse and text first. What they use, the game doesn't see.</summary>
internal static class PanelInput
{
    private static readonly (Key Key, ImGuiKey Told)[] _keys =
    [
        (Key.Tab, ImGuiKey.Tab), (Key.Left, ImGuiKey.LeftArrow), (Key.Right, ImGuiKey.RightArrow), (Key.Up, ImGuiKey.UpArrow), (Key.Down, ImGuiKey.DownArrow),
        (Key.Home, ImGuiKey.Home), (Key.End, ImGuiKey.End), (Key.Delete, ImGuiKey.Delete), (Key.Backspace, ImGuiKey.Backspace),
        (Key.Enter, ImGuiKey.Enter), (Key.PadEnter, ImGuiKey.KeypadEnter), (Key.Escape, ImGuiKey.Escape),
        (Key.A, ImGuiKey.A), (Key.C, ImGuiKey.C), (Key.V, ImGuiKey.V), (Key.X, ImGuiKey.X), (Key.Y, ImGuiKey.Y), (Key.Z, ImGuiKey.Z),
    ];

    private static bool _isWriting;

    public static void Tell(ImGuiIOPtr io)
    {
        io.AddMousePosEvent(Mouse.Position.X, Screen.Height - Mouse.Position.Y);
        for (var button = 0; button < 3; button++)
            io.AddMouseButtonEvent(button, Mouse.Buttons.IsDown(button));
        if (Mouse.Turned != Vector2.Zero)
            io.AddMouseWheelEvent(Mouse.Turned.X, Mouse.Turned.Y);
        io.AddKeyEvent(ImGuiKey.ImGuiMod_Ctrl, Keyboard.Keys.IsDown((int)Key.LeftControl) || Keyboard.Keys.IsDown((int)Key.RightControl));
        io.AddKeyEvent(ImGuiKey.ImGuiMod_Shift, Keyboard.Keys.IsDown((int)Key.LeftShift) || Keyboard.Keys.IsDown((int)Key.RightShift));
        // A quick one may be up again already.
        foreach (var (key, told) in _keys)
            io.AddKeyEvent(told, Keyboard.Keys.IsDown((int)key) || Keyboard.Keys.WasPressed((int)key));
        if (_isWriting && TextInput.Typed != "")
            io.AddInputCharactersUTF8(Panels.Write(TextInput.Typed));
    }

    /// <summary>After <see cref="Tell"/>, once the panels know what lies under the mouse.</summary>
    public static void Take(ImGuiIOPtr io)
    {
        Mouse.IsTaken = io.WantCaptureMouse;
        Keyboard.IsTaken = io.WantCaptureKeyboard;
        if (_isWriting == io.WantTextInput)
            return;
        _isWriting = io.WantTextInput;
        if (_isWriting)
            TextInput.Start(Mouse.Position, new(1, ImGui.GetFontSize()));
        else
            TextInput.Stop();
    }
}
