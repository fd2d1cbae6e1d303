using System.Numerics;
using ImGuiNET;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Panels;

/// <summary>
/// Single controls of developers' tools, anywhere in the window. Positions and sizes are percentages of the window's width and height, from
/// its upper left corner. Call it only in a method that was passed to <see cref="Panels.Show"/>: elsewhere, ImGui ends the program.
/// </summary>
public static class Gui
{
    private const ImGuiWindowFlags Bare = ImGuiWindowFlags.NoDecoration | ImGuiWindowFlags.NoMove | ImGuiWindowFlags.NoSavedSettings
        | ImGuiWindowFlags.NoFocusOnAppearing | ImGuiWindowFlags.NoBringToFrontOnFocus | ImGuiWindowFlags.NoScrollWithMouse;

    /// <summary>True in the frame in which the button is released after a press.</summary>
    public static bool Button(float x, float y, float width, float height, string text)
    {
        Open(x, y, width, height, ImGuiWindowFlags.NoBackground);
        var pressed = ImGui.Button(Panels.Write(text), ImGui.GetWindowSize());
        Close();
        return pressed;
    }

    /// <summary>A text on a dark background.</summary>
    public static void Box(float x, float y, float width, float height, string text)
    {
        Open(x, y, width, height, ImGuiWindowFlags.NoInputs);
        var free = ImGui.GetWindowSize() - ImGui.CalcTextSize(Panels.Write(text));
        ImGui.SetCursorPos(Vector2.Max(Vector2.Zero, free / 2));
        ImGui.TextUnformatted(text);
        Close();
    }

    /// <summary>A message in the middle of the window, with a title and the button "确定" (OK). True when that was pressed.</summary>
    public static bool Message(float width, float height, string title, string text)
    {
        var screen = new Vector2(Screen.Width, Screen.Height);
        ImGui.SetNextWindowPos(screen / 2, ImGuiCond.Always, new(0.5f));
        ImGui.SetNextWindowSize(screen * new Vector2(width, height) / 100);
        ImGui.Begin($"{Panels.Write(title)}###Message", ImGuiWindowFlags.NoResize | ImGuiWindowFlags.NoCollapse | ImGuiWindowFlags.NoMove | ImGuiWindowFlags.NoSavedSettings);
        var button = ImGui.GetFrameHeight() * 1.3f;
        ImGui.BeginChild("Text", new(0, -button - ImGui.GetStyle().ItemSpacing.Y));
        // TextWrapped isn't used: it takes the text for a format string, in which % has a meaning.
        ImGui.PushTextWrapPos();
        ImGui.TextUnformatted(Panels.Write(text));
        ImGui.PopTextWrapPos();
        ImGui.EndChild();
        var pressed = ImGui.Button(Panels.Write("确定"), new(-1, button));
        ImGui.End();
        return pressed;
    }

    /// <summary>A scrolling panel with a title. <paramref name="content"/> fills it with calls of ImGui.</summary>
    public static void Window(float x, float y, float width, float height, string title, Action content)
    {
        var percent = new Vector2(Screen.Width, Screen.Height) / 100;
        ImGui.SetNextWindowPos(new Vector2(x, y) * percent);
        ImGui.SetNextWindowSize(new Vector2(width, height) * percent);
        if (ImGui.Begin(Panels.Write(title), ImGuiWindowFlags.NoMove | ImGuiWindowFlags.NoResize | ImGuiWindowFlags.NoSavedSettings))
            content();
        ImGui.End();
    }

    private static void Open(float x, float y, float width, float height, ImGuiWindowFlags flags)
    {
        var percent = new Vector2(Screen.Width, Screen.Height) / 100;
        ImGui.PushStyleVar(ImGuiStyleVar.WindowPadding, Vector2.Zero);
        ImGui.PushStyleVar(ImGuiStyleVar.WindowMinSize, Vector2.One);
        ImGui.SetNextWindowPos(new Vector2(x, y) * percent);
        ImGui.SetNextWindowSize(new Vector2(width, height) * percent);
        ImGui.Begin($"{x} {y}", Bare | flags);
    }

    private static void Close()
    {
        ImGui.End();
        ImGui.PopStyleVar(2);
    }
}
