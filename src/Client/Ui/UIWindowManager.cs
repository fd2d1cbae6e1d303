using Zvk.Client.Core;

namespace Zvk.Client.Ui;

/// <summary>Opens, stacks and closes the game's windows.</summary>
public sealed class UIWindowManager : SingletonBehaviour<UIWindowManager>
{
    public delegate void AcquireWindowAsyncCallback(UILuaWindow window);

    /// <summary>From the request for a window until its callback has run, or until it is clear that none will.</summary>
    public bool IsPending(string windowName) => false;

    public UILuaWindow? AcquireWindow(string windowName, bool replaceTop) => null;

    public void AcquireWindowAsync(string windowName, AcquireWindowAsyncCallback callback, bool replaceTop) { }

    public void PurgeCachedWindows(bool forcePurgeAll = false) { }
}
