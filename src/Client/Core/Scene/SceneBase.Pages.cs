using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Ui.Pages;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Client.Core.Scene;

// Web pages over the scene. The window "BrowserToolbar" lies below them and sends the four events that steer them.
public abstract partial class SceneBase<T>
{
    private const string Toolbar = "BrowserToolbar";

    /// <summary>What the toolbar takes from the lower end of the interface, in units.</summary>
    private const int ToolbarHeight = 120;

    /// <summary>Wider screens show the interface at their full height.</summary>
    private const float WidestForFullWidth = UIBaseProcess.DesignAspect + 0.01f;

    private WebView? _webView;

    // Which way the screen is held is of no interest here.
    public void OpenRawUrl(string url, int screenDir)
    {
        _webView ??= CreateWebView();
        _webView.LoadURL(url);
        UIWindowManager.Instance?.AcquireWindow(Toolbar, replaceTop: false);
    }

    /// <summary>Tells the page who asks. The address has a query already.</summary>
    public void OpenUrlImpl(string url, int screenDir)
    {
        var channel = ResourceManager.Instance?.ConstConfig.ChannelId;
        OpenRawUrl($"{url}&platform={CurrentGamePlatForm}&channel={channel}&gameversion={FullVersion}&app=zvk_mobile", 2);
    }

    /// <summary>Opens a page of the server that has the notices.</summary>
    public void OpenNotify(string api, int screenDir)
    {
        if (Content.ConfigDataManager.Instance?.CurrentDynamicConfig?.NotifyServerUrls is [var server, ..])
            OpenUrlImpl(server.TrimEnd('/') + api, 2);
        else
            GameDebug.LogWarning("Browser", "The configuration names no server for notices");
    }

    /// <summary>A new one, not yet the scene's own.</summary>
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

    /// <summary>What a page has to say; see <see cref="WebView.GetCallbackParamDict"/>.</summary>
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

    /// <summary>Pages fill the interface above the toolbar.</summary>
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
