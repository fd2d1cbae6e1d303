using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Ui.Pages;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Client.Scene;

// Web pages over the scene. Below a page lies the window "BrowserToolbar", which raises the four events that control the page.
public abstract partial class SceneBase<T>
{
    private const string Toolbar = "BrowserToolbar";

    /// <summary>Height of the toolbar at the bottom of the screen, in units of the interface.</summary>
    private const int ToolbarHeight = 120;

    /// <summary>Up to this aspect ratio the interface is as wide as the screen; on a wider screen it is as high.</summary>
    private const float WidestForFullWidth = UIBaseProcess.DesignAspect + 0.01f;

    private WebView? _webView;

    // The orientation of the screen (screenDir) has no effect.
    public void OpenRawUrl(string url, int screenDir)
    {
        _webView ??= CreateWebView();
        _webView.LoadURL(url);
        UIWindowManager.Instance?.AcquireWindow(Toolbar, replaceTop: false);
    }

    /// <summary>Opens a page and tells it which client asks. The address must have a query already.</summary>
    public void OpenUrlImpl(string url, int screenDir)
    {
        var channel = ResourceManager.Instance?.ConstConfig.ChannelId;
        OpenRawUrl($"{url}&platform={CurrentGamePlatForm}&channel={channel}&gameversion={FullVersion}&app=zvk_mobile", 2);
    }

    /// <summary>Opens a page of the notice server.</summary>
    public void OpenNotify(string api, int screenDir)
    {
        if (Content.ConfigDataManager.Instance?.CurrentDynamicConfig?.NotifyServerUrls is [var server, ..])
            OpenUrlImpl(server.TrimEnd('/') + api, 2);
        else
            GameDebug.LogWarning("Browser", "The configuration names no server for notices");
    }

    /// <summary>Creates a web view, which is not the scene's own until the caller assigns it.</summary>
    protected virtual WebView CreateWebView()
    {
        WebView view = (World.Find("WebView") ?? new SceneObject("WebView")).Add<PageReader>();
        view.Init(message => OnReceivePageMessage(view, message), error => OnPageLoadComplete(view, false, error), loaded => OnPageLoadComplete(view, true, loaded));
        AdjustWebViewMargin(view);
        return view;
    }

    protected virtual void OnPageLoadComplete(WebView view, bool success, string message)
    {
        if (!success)
        {
            GameDebug.LogWarning("Browser", "WebView Error: " + message);
            return;
        }
        _webView ??= CreateWebView();
        _webView.SetVisibility(true);
    }

    /// <summary>Called with the messages that a page sends. <see cref="WebView.GetCallbackParamDict"/> knows their form.</summary>
    protected virtual void OnReceivePageMessage(WebView view, string message) { }

    protected static string CommandOf(string message) => message.Split('?')[0];

    protected void OpenBrowserImpl() => _webView = CreateWebView();

    protected void CloseBrowserImpl()
    {
        if (_webView.IsAlive())
        {
            _webView.SetVisibility(false);
            _webView.Destroy();
        }
        _webView = null;
        UIWindowManager.Instance?.RecycleWindow(Toolbar);
    }

    /// <summary>Lets the page fill the interface above the toolbar.</summary>
    protected void AdjustWebViewMargin(WebView? view)
    {
        if (!view.IsAlive())
            return;
        float width = Screen.Width, height = Screen.Height;
        var scale = width / height > WidestForFullWidth ? height / UIBaseProcess.DesignHeight : width / UIBaseProcess.DesignWidth;
        var top = width / height > WidestForFullWidth ? 0 : (height - UIBaseProcess.DesignHeight * scale) * 0.5f;
        view.SetMargins(0, (int)top, 0, (int)(ToolbarHeight * scale + top));
    }

    private void OnCloseBrowser()
    {
        CloseBrowserImpl();
        WebViewBack.Broadcast();
    }

    private void OnBrowserRefresh() => _webView?.LoadURL(_webView.LastTimeLoadUrl);

    private void OnBrowserGoBack()
    {
        if (_webView is { CanGoBack: true })
            _webView.GoBack();
    }

    private void OnBrowserGoForward()
    {
        if (_webView is { CanGoForward: true })
            _webView.GoForward();
    }
}
