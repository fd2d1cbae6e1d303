using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Scripting;

namespace Zvk.Client.Net.Rest;

/// <summary>
/// Handles failures that no callback has handled: scripts explain those for which the server gave a reason, all others reset the game.
/// </summary>
public sealed class BrannockErrorHandler : Component
{
    /// <summary>A request has failed. The arguments are the status and the body of the reply.</summary>
    internal static readonly NamedEvent<int, LuaTable?> HandleBrannockError = new("HandleBrannockError");

    private static readonly Action<string> _reset = _ => GameGlobal.Instance?.ResetGame();

    public void onBrannockError(BrannockError error)
    {
        if (error.ErrorRaw is null)
            MessageWindow.ShowMessageOK.Broadcast(LocaleManager.Instance?.GetString("Window_NetworkError"), _reset);
        else
            HandleBrannockError.Broadcast(error.Status, error.LuaErrorRaw);
    }
}
