using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Start;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Scripting;

namespace Zvk.Client.Net.Rest;

/// <summary>Takes the failures that no callback handled: the scripts explain those with a reason, all others end in a game reset.</summary>
public sealed class BrannockErrorHandler : Component
{
    /// <summary>A status of the server, and the body of its answer.</summary>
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
