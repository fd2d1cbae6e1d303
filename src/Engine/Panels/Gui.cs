using System.Numerics;
using ImGuiNET;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Panels;

/// <summary>
/// Single controls that lie anywhere on the picture. Places and sizes are hundredths of the window's width and height, from its
/// upper left corner, so that they fit every window.
/// </summary>
public static class Gui
{
    private const ImGuiWindowFlags Bare = ImGuiWindowFlags.NoDecoration | ImGuiWindowFlags.NoMove | ImGuiWindowFlags.NoSavedSettings
        | ImGuiWindowFlags.NoFocusOnAppearing | ImGuiWindowFlags.NoBringToFrontOnFocus | ImGuiWindowFlags.NoScrollWithMouse;

    /// <summary>True in the frame in which it was let go after a press.</summary>
    public static bool Button(float x, float y, float width, float height, string text)
    {
        Open(x, y, width, height, ImGuiWindowFlags.NoBackground);
        var pressed = ImGui.Button(Panels.Write(text), ImGui.GetWindowSize());
        Close();
        return pressed;
    }

    /// <summary>A text on a dark ground.</summary>
    public static void Box(float x, float y, float width, float height, string text) => Text(x, y, width, height, text, ImGuiWindowFlags.None);

    public static void Label(float x, float y, float width, float height, string text) => Text(x, y, width, height, text, ImGuiWindowFlags.NoBackground);

    /// <summary>In the middle of the picture, with a title and the button "确定". True once that was pressed.</summary>
    public static bool Message(float width, float height, string title, string text)
    {
        var screen = new Vector2(Screen.Width, Screen.Height);
        ImGui.SetNextWindowPos(screen / 2, ImGuiCond.Always, new(0.5f));
        ImGui.SetNextWindowSize(screen * new Vector2(width, height) / 100);
        ImGui.Begin($"{Panels.Write(title)}###Message", ImGuiWindowFlags.NoResize | ImGuiWindowFlags.NoCollapse | ImGuiWindowFlags.NoMove | ImGuiWindowFlags.NoSavedSettings);
        var button = ImGui.GetFrameHeight() * 1.3f;
        ImGui.BeginChild("Text", new(0, -button - ImGui.GetStyle().ItemSpacing.Y));
        // TextWrapped would take it for a format, and any % in it for an argument.
        ImGui.PushTextWrapPos();
        ImGui.TextUnformatted(Panels.Write(text));
        ImGui.PopTextWrapPos();
        ImGui.EndChild();
        var pressed = ImGui.Button(Panels.Write("确定"), new(-1, button));
        ImGui.End();
        return pressed;
    }

    /// <summary>A panel with a title that scrolls. What is on it is told by ImGui's own calls.</summary>
    public static void Window(float x, float y, float width, float height, string title, Action content)
    {
        var percent = new Vector2(Screen.Width, Screen.Height) / 100;
        ImGui.SetNextWindowPos(new Vector2(x, y) * percent);
        ImGui.SetNextWindowSize(new Vector2(width, height) * percent);
        if (ImGui.Begin(Panels.Write(title), ImGuiWindowFlags.NoMove | ImGuiWindowFlags.NoResize | ImGuiWindowFlags.NoSavedSettings))
            content();
        ImGui.End();
    }

    private static void Text(float x, float y, float width, float height, string text, ImGuiWindowFlags ground)
    {
        Open(x, y, width, height, ground | ImGuiWindowFlags.NoInputs);
        var free = ImGui.GetWindowSize() - ImGui.CalcTextSize(Panels.Write(text));
        ImGui.SetCursorPos(Vector2.Max(Vector2.Zero, free / 2));
        ImGui.TextUnformatted(text);
        Close();
    }

    private static void Open(float x, float y, float width, float height, ImGuiWindowFlags more)
    {
        var percent = new Vector2(Screen.Width, Screen.Height) / 100;
        ImGui.PushStyleVar(ImGuiStyleVar.WindowPadding, Vector2.Zero);
        ImGui.PushStyleVar(ImGuiStyleVar.WindowMinSize, Vector2.One);
        ImGui.SetNextWindowPos(new Vector2(x, y) * percent);
        ImGui.SetNextWindowSize(new Vector2(width, height) * percent);
        ImGui.Begin($"{x} {y}", Bare | more);
    }

    private static void Close()
    {
        ImGui.End();
        ImGui.PopStyleVar(2);
    }
}
