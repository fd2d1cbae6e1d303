using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Net.Http;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Client.Ui.Pages;

/// <summary>
/// The web view of a program without a browser engine: it fetches the page as the game fetches everything, and shows the title,
/// the texts and the links. A link of any scheme but the web's own is a message to the game: "zvk:hide" says "hide".
/// </summary>
public sealed class PageReader : WebView
{
    private const string Sheet = "Widgets/Page";

    /// <summary>Pages as they came: going back asks nobody for anything again.</summary>
    private readonly List<(string Url, Page? Page)> _history = [];

    private int _place = -1;
    private Request? _request;
    private bool _isWaiting;
    private PageSheet? _sheet;
    private (float Above, float Below) _free;
    private bool _visible;
    private Page? _page;

    public override bool CanGoBack => _place > 0;
    public override bool CanGoForward => _place < _history.Count - 1;

    public override void GoBack() => Turn(-1);
    public override void GoForward() => Turn(1);

    /// <summary>The sheet keeps its width, which suits lines to read.</summary>
    public override void SetMargins(int left, int top, int right, int bottom)
    {
        // Bars above and below the game's picture are no part of the interface.
        var picture = MathF.Min(Screen.Height, Screen.Width / UIBaseProcess.AdaptedAspect);
        var bar = (Screen.Height - picture) / 2;
        var unit = UIBaseProcess.DesignHeight / picture;
        _free = ((top - bar) * unit, (bottom - bar) * unit);
        _sheet.Alive()?.Place(_free.Above, _free.Below);
    }

    public override void SetVisibility(bool visible)
    {
        _visible = visible;
        Show();
    }

    protected override void Open(string url)
    {
        if (_place < 0 || _history[_place].Url != url)
        {
            _history.RemoveRange(_place + 1, _history.Count - _place - 1);
            _history.Add((url, null));
            _place++;
        }
        Fetch(url);
    }

    private void Turn(int way)
    {
        _place += way;
        var (url, page) = _history[_place];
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
            _request = new Request("get", url) { maxRetryCount = 1, syncInput = false, completedCallback = OnFetched };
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
            Failed?.Invoke(request.response is { } reply ? $"{request.uri.LogText} answers {reply.status}" : $"{request.uri.LogText} can't be reached");
            return;
        }
        _page = Page.Read(text) with { Address = request.uri };
        _history[_place] = _history[_place] with { Page = _page };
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
            _sheet?.Place(_free.Above, _free.Below);
        }
        if (_sheet is null)
            return;
        _sheet.Owner.Active = true;
        _sheet.Fill(_page, Follow);
    }

    /// <summary>While a page is on its way, the old one's links lead nowhere any more.</summary>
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
