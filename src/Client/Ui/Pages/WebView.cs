using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Pages;

/// <summary>
/// Shows web pages over the game; a new one is hidden. This is all that the game knows of a browser, so any engine can take the
/// place of <see cref="PageReader"/>. A page talks to the game by messages: a command, then perhaps "?" and pairs like "a=1&amp;b=2".
/// </summary>
public abstract class WebView : Component
{
    private const int NoMore = -1;

    /// <summary>The address loaded last, even if it never came.</summary>
    public string LastTimeLoadUrl { get; private set; } = "";

    public abstract bool CanGoBack { get; }
    public abstract bool CanGoForward { get; }

    protected Action<string>? Received { get; private set; }
    protected Action<string>? Failed { get; private set; }
    protected Action<string>? Loaded { get; private set; }

    /// <summary>Says who hears of messages, of pages that can't be shown, and of those that can: all in the main thread.</summary>
    public void Init(Action<string> received, Action<string> failed, Action<string> loaded) => (Received, Failed, Loaded) = (received, failed, loaded);

    public void LoadURL(string url)
    {
        LastTimeLoadUrl = url;
        if (url != "")
            Open(url);
    }

    public abstract void GoBack();
    public abstract void GoForward();

    /// <summary>What the page leaves free of the window, in pixels.</summary>
    public abstract void SetMargins(int left, int top, int right, int bottom);

    public abstract void SetVisibility(bool visible);

    protected abstract void Open(string url);

    /// <summary>Adds the pairs of a page's message as they stand; a piece without "=" belongs to the next name.</summary>
    public static void GetCallbackParamDict(string message, IDictionary<string, string> dictionary)
    {
        for (var place = message.IndexOf('?'); place != NoMore;)
        {
            var equals = message.IndexOf('=', place);
            if (equals == NoMore)
                return;
            var end = message.IndexOf('&', equals);
            dictionary[message[(place + 1)..equals]] = end == NoMore ? message[(equals + 1)..] : message[(equals + 1)..end];
            place = end;
        }
    }
}
