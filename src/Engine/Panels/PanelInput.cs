using System.Numerics;
using ImGuiNET;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Panels;

/// <summary>Passes keys, mouse and text to the panels before the game sees them. What a panel uses, the game doesn't get.</summary>
internal static class PanelInput
{
    private static readonly (Key Key, ImGuiKey PanelKey)[] _keys =
    [
        (Key.Tab, ImGuiKey.Tab), (Key.Left, ImGuiKey.LeftArrow), (Key.Right, ImGuiKey.RightArrow), (Key.Up, ImGuiKey.UpArrow), (Key.Down, ImGuiKey.DownArrow),
        (Key.Home, ImGuiKey.Home), (Key.End, ImGuiKey.End), (Key.Delete, ImGuiKey.Delete), (Key.Backspace, ImGuiKey.Backspace),
        (Key.Enter, ImGuiKey.Enter), (Key.PadEnter, ImGuiKey.KeypadEnter), (Key.Escape, ImGuiKey.Escape),
        (Key.A, ImGuiKey.A), (Key.C, ImGuiKey.C), (Key.V, ImGuiKey.V), (Key.X, ImGuiKey.X), (Key.Y, ImGuiKey.Y), (Key.Z, ImGuiKey.Z),
    ];

    private static bool _isTyping;

    public static void Send(ImGuiIOPtr io)
    {
        io.AddMousePosEvent(Mouse.Position.X, Screen.Height - Mouse.Position.Y);
        for (var button = 0; button < 3; button++)
            io.AddMouseButtonEvent(button, Mouse.Buttons.IsDown(button));
        if (Mouse.Wheel != Vector2.Zero)
            io.AddMouseWheelEvent(Mouse.Wheel.X, Mouse.Wheel.Y);
        io.AddKeyEvent(ImGuiKey.ImGuiMod_Ctrl, Keyboard.Keys.IsDown((int)Key.LeftControl) || Keyboard.Keys.IsDown((int)Key.RightControl));
        // On a Mac, ImGui copies and pastes with this key.
        io.AddKeyEvent(ImGuiKey.ImGuiMod_Super, Keyboard.Keys.IsDown((int)Key.LeftCommand) || Keyboard.Keys.IsDown((int)Key.RightCommand));
        io.AddKeyEvent(ImGuiKey.ImGuiMod_Shift, Keyboard.Keys.IsDown((int)Key.LeftShift) || Keyboard.Keys.IsDown((int)Key.RightShift));
        // A key that was only tapped may be up again already.
        foreach (var (key, panelKey) in _keys)
            io.AddKeyEvent(panelKey, Keyboard.Keys.IsDown((int)key) || Keyboard.Keys.WasPressed((int)key));
        if (_isTyping && TextInput.Typed != "")
            io.AddInputCharactersUTF8(Panels.Write(TextInput.Typed));
    }

    /// <summary>
    /// Keeps mouse and keyboard from the game while the panels want them. Called after <see cref="Send"/>, when ImGui knows what is under the
    /// mouse.
    /// </summary>
    public static void Capture(ImGuiIOPtr io)
    {
        Mouse.IsTaken = io.WantCaptureMouse;
        Keyboard.IsTaken = io.WantCaptureKeyboard;
        if (_isTyping == io.WantTextInput)
            return;
        _isTyping = io.WantTextInput;
        if (_isTyping)
            TextInput.Start(Mouse.Position, new(1, ImGui.GetFontSize()));
        else
            TextInput.Stop();
    }
}
