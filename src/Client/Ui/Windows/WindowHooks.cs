using Zvk.Scripting;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// The functions of a window's script that the client calls. They are looked up once, after the script has run: what it defines
/// later is never called.
/// </summary>
internal sealed class WindowHooks(LuaTable? script)
{
    public static readonly WindowHooks None = new(null);

    /// <summary>Once, when the window has been made.</summary>
    public readonly Action? SetupWindow = script?.Get<Action>("SetupWindow");

    /// <summary>When the window opens, unless it is open already.</summary>
    public readonly Action? InitWindow = script?.Get<Action>("InitWindow");

    /// <summary>With true when the window opens or a full-screen window above it closes, with false when it closes or is covered.</summary>
    public readonly Action<bool>? Focus = script?.Get<Action<bool>>("Focus");

    /// <summary>In every frame while the window is open, with the seconds since the last one.</summary>
    public readonly Action<float>? UpdateWindow = script?.Get<Action<float>>("UpdateWindow");

    /// <summary>The same, after all frame callbacks.</summary>
    public readonly Action<float>? LateUpdateWindow = script?.Get<Action<float>>("LateUpdateWindow");

    /// <summary>Before the window is opened a second time while it is open.</summary>
    public readonly Action? SaveContext = script?.Get<Action>("SaveContext");

    /// <summary>Instead of closing, when the window was opened twice: the first opening is current again.</summary>
    public readonly Action? LoadContext = script?.Get<Action>("LoadContext");

    /// <summary>When the player leaves the window by going back.</summary>
    public readonly Action? BackWindow = script?.Get<Action>("BackWindow");

    /// <summary>When the window has closed. All that the script bound through the window is released by then.</summary>
    public readonly Action? UninitWindow = script?.Get<Action>("UninitWindow");

    public readonly Action? DestroyWindow = script?.Get<Action>("DestroyWindow");
}
