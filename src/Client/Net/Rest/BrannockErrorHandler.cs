using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Start;
using Zvk.Engine.Objects;

namespace Zvk.Client.Net.Rest;

/// <summary>Takes the failures that no callback handled: the scripts explain those with a reason, all others end in a game reset.</summary>
public sealed class BrannockErrorHandler : Component
{
    private static readonly Action<string?> _reset = _ => GameGlobal.Instance?.ResetGame();

    public void onBrannockError(BrannockError error)
    {
        if (error.ErrorRaw is null)
            GameEvent.Instance?.Broadcast("ShowMessageOK", [LocaleManager.Instance?.GetString("Window_NetworkError"), _reset]);
        else
            GameEvent.Instance?.Broadcast("HandleBrannockError", [error.Status, error.LuaErrorRaw]);
    }
}
