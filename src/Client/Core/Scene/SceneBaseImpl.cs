using System.Collections;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Tables;
using Zvk.Engine.Platform;
using Zvk.Schema;

namespace Zvk.Client.Core.Scene;

/// <summary>What every scene is, whatever its class.</summary>
public abstract class SceneBaseImpl : DelegatedBehaviour
{
    /// <summary>The page over the scene is closed.</summary>
    internal static readonly NamedEvent WebViewBack = new("OnWebViewBack");

    // The window "BrowserToolbar" steers the page with these.
    internal static readonly NamedEvent CloseBrowser = new("CloseBrowser");
    internal static readonly NamedEvent BrowserRefresh = new("BrowserRefresh");
    internal static readonly NamedEvent BrowserGoBack = new("BrowserGoBack");
    internal static readonly NamedEvent BrowserGoForward = new("BrowserGoForward");

    /// <summary>The scene made last. It stays here after its end until the next one comes, so ask whether it is alive.</summary>
    public static SceneBaseImpl? CurrentScene { get; private set; }

    /// <summary>The scene's first windows are open.</summary>
    public bool IsReady { get; private protected set; }

    /// <summary>The scene's row in the table of scenes; null when there is none.</summary>
    public SceneConfig? GetConfig() => XlsxDataManager.Data?.SceneConfig.Get(GetType().Name);

    /// <summary>In the system's own browser.</summary>
    public void OpenUrlExternal(string url) => Browser.Open(url);

    /// <summary>The scene's own loading behind a progress bar.</summary>
    protected internal virtual IEnumerator DataComplete()
    {
        yield return null;
    }

    protected override void BaseCreated() => CurrentScene = this;
}
