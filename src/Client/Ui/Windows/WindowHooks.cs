using Zvk.Scripting;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// The functions by which a window's script hears of its life. They are read once: what the script defines later is
/// never called.
/// </summary>
internal sealed class WindowHooks(LuaTable? script)
{
    public static readonly WindowHooks None = new(null);

    /// <summary>Once, when the window has been made.</summary>
    public readonly Action? SetupWindow = script?.Get<Action>("SetupWindow");

    /// <summary>When it opens, unless it is open already.</summary>
    public readonly Action? InitWindow = script?.Get<Action>("InitWindow");

    /// <summary>With true when it opens or a full screen above it closes, with false when it closes or is covered.</summary>
    public readonly Action<bool>? Focus = script?.Get<Action<bool>>("Focus");

    /// <summary>In every frame while it is open, with the seconds gone by.</summary>
    public readonly Action<float>? UpdateWindow = script?.Get<Action<float>>("UpdateWindow");

    /// <summary>Called in each frame after all other updates, with the seconds since the last.</summary>
    public readonly Action<float>? LateUpdateWindow = script?.Get<Action<float>>("LateUpdateWindow");

    /// <summary>Before it is opened a second time while it is open.</summary>
    public readonly Action? SaveContext = script?.Get<Action>("SaveContext");

    /// <summary>In place of closing: the second opening has ended, the first one goes on.</summary>
    public readonly Action? LoadContext = script?.Get<Action>("LoadContext");

    /// <summary>The player goes back from it or past it.</summary>
    public readonly Action? BackWindow = script?.Get<Action>("BackWindow");

    /// <summary>When it has closed. All that the script bound through the window is released already.</summary>
    public readonly Action? UninitWindow = script?.Get<Action>("UninitWindow");

    public readonly Action? DestroyWindow = script?.Get<Action>("DestroyWindow");
}
