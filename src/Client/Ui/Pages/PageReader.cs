using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Client.Ui.Pages;

/// <summary>
/// The web view of a program without a browser engine. It requests a page like everything else that the game downloads, and shows
/// its title, texts and links. A link that is neither http nor https is a message to the game: "zvk:hide" sends "hide".
/// </summary>
public sealed class PageReader : WebView
{
    private const string Sheet = "Widgets/Page";

    /// <summary>If the next page takes longer than this many seconds, the old one fades. Its links do nothing meanwhile.</summary>
    private const float Patience = 0.3f;

    /// <summary>The visited pages with their content: going back needs no request.</summary>
    private readonly List<(string Url, Page? Page)> _history = [];

    private int _position = -1;
    private Request? _request;
    private bool _isWaiting;
    private float _waited;
    private PageSheet? _sheet;
    private (float Above, float Below) _margins;
    private bool _visible;
    private Page? _page;

    public override bool CanGoBack => _position > 0;
    public override bool CanGoForward => _position < _history.Count - 1;

    public override void GoBack() => Turn(-1);
    public override void GoForward() => Turn(1);

    /// <summary>Only the upper and lower margins count: the sheet keeps its width, which is comfortable to read.</summary>
    public override void SetMargins(int left, int top, int right, int bottom)
    {
        // Bars above and below the game's picture are no part of the interface.
        var picture = MathF.Min(Screen.Height, Screen.Width / UIBaseProcess.AdaptedAspect);
        var bar = (Screen.Height - picture) / 2;
        var unit = UIBaseProcess.DesignHeight / picture;
        _margins = ((top - bar) * unit, (bottom - bar) * unit);
        _sheet.Alive()?.Place(_margins.Above, _margins.Below);
    }

    public override void SetVisibility(bool visible)
    {
        _visible = visible;
        Show();
    }

    protected override void Open(string url)
    {
        if (_position < 0 || _history[_position].Url != url)
        {
            _history.RemoveRange(_position + 1, _history.Count - _position - 1);
            _history.Add((url, null));
            _position++;
        }
        Fetch(url);
    }

    private void Turn(int step)
    {
        _position += step;
        var (url, page) = _history[_position];
        if (page is null)
        {
            Fetch(url);
            return;
        }
        _request?.Abort();
        _isWaiting = false;
        _page = page;
        Show();
        Loaded?.Invoke(url);
    }

    protected override void OnFrame()
    {
        _waited = _isWaiting ? _waited + GameTime.deltaTime : 0;
        if (_sheet.IsAlive())
            _sheet.IsFaded = _waited > Patience;
    }

    protected override void OnDestroyed()
    {
        _request?.Abort();
        if (_sheet.IsAlive())
            _sheet.Owner.Destroy();
    }

    private void Fetch(string url)
    {
        _request?.Abort();
        try
        {
            _request = new Request("get", url) { maxRetryCount = 1, syncInput = false, followsAll = true, completedCallback = OnFetched };
            _request.SetHeader("accept-language", LocaleManager.Instance?.Language ?? "");
        }
        catch (UriFormatException error)
        {
            Failed?.Invoke(error.Message);
            return;
        }
        _isWaiting = true;
        _request.Send();
    }

    private void OnFetched(Request request)
    {
        if (IsDestroyed || request != _request)
            return;
        _isWaiting = false;
        if (request.response is not { status: 200, Text: { } text })
        {
            // The old page hides the toolbar's text, which says that there is no page. After a failed refresh it stays.
            _page = _history[_position].Page;
            Show();
            Failed?.Invoke(request.response is { } reply ? $"{request.uri.LogText} answers {reply.status}" : $"{request.uri.LogText} can't be reached");
            return;
        }
        _page = Page.Read(text) with { Address = request.uri };
        _history[_position] = _history[_position] with { Page = _page };
        Show();
        Loaded?.Invoke(request.uri.AbsoluteUri);
    }

    private void Show()
    {
        if (!_visible || _page is null)
        {
            if (_sheet.IsAlive())
                _sheet.Owner.Active = false;
            return;
        }
        if (!_sheet.IsAlive())
        {
            _sheet = ResourceManager.Instance?.InstantiateTemplateAttached(Sheet, default, System.Numerics.Quaternion.Identity, UIBaseProcess.Instance?.Transform)?.Get<PageSheet>();
            _sheet?.Place(_margins.Above, _margins.Below);
        }
        if (_sheet is null)
            return;
        _sheet.Owner.Active = true;
        _sheet.Fill(_page, Follow);
    }

    /// <summary>Follows a link. While the next page is loading, the links of the old one do nothing.</summary>
    private void Follow(string link)
    {
        if (_isWaiting)
            return;
        if (!Uri.TryCreate(_page?.Address, link, out var target))
            GameDebug.LogWarning("Browser", $"The page has a link that leads nowhere: {link}");
        else if (target.Scheme is "http" or "https")
            LoadURL(target.AbsoluteUri);
        else
            Received?.Invoke(link[(link.IndexOf(':') + 1)..]);
    }
}
