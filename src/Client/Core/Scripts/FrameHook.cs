using Zvk.Scripting;

namespace Zvk.Client.Core.Scripts;

/// <summary>
/// A function of a script that is called in every frame or fixed step. If it runs so long that it has to be stopped, it isn't called
/// again: otherwise each further frame would take as long, and the player couldn't even leave the window.
/// </summary>
internal sealed class FrameHook(Action<float>? hook)
{
    private bool _wasStopped;

    public void Invoke(float seconds)
    {
        if (_wasStopped)
            return;
        try
        {
            hook?.Invoke(seconds);
        }
        catch (LuaException error) when (error.WasStopped)
        {
            _wasStopped = true;
            throw;
        }
    }
}
