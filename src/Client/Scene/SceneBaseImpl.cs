using System.Collections;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Tables;
using Zvk.Engine.Platform;
using Zvk.Schema;

namespace Zvk.Client.Scene;

/// <summary>What all scenes have in common, whatever their class.</summary>
public abstract class SceneBaseImpl : DelegatedBehaviour
{
    /// <summary>The web page over the scene was closed.</summary>
    internal static readonly NamedEvent WebViewBack = new("OnWebViewBack");

    // The window "BrowserToolbar" raises these to control the web page.
    internal static readonly NamedEvent CloseBrowser = new("CloseBrowser");
    internal static readonly NamedEvent BrowserRefresh = new("BrowserRefresh");
    internal static readonly NamedEvent BrowserGoBack = new("BrowserGoBack");
    internal static readonly NamedEvent BrowserGoForward = new("BrowserGoForward");

    /// <summary>
    /// The scene created last. It stays here after it was destroyed, until there is a new one, so check whether it is alive.
    /// </summary>
    public static SceneBaseImpl? CurrentScene { get; private set; }

    /// <summary>True once the start routine has ended and the scene's first windows are open.</summary>
    public bool IsReady { get; private protected set; }

    /// <summary>The scene's row in the table of scenes; null when there is none.</summary>
    public SceneConfig? GetConfig() => XlsxDataManager.Data?.SceneConfig.Get(GetType().Name);

    /// <summary>Opens the page in the system's browser.</summary>
    public void OpenUrlExternal(string url) => Browser.Open(url);

    /// <summary>Loads the scene's data while the progress bar is shown.</summary>
    protected internal virtual IEnumerator DataComplete()
    {
        yield return null;
    }

    protected override void BaseCreated() => CurrentScene = this;
}
