using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Pages;

/// <summary>
/// Shows web pages above the game; a new view is hidden. The game knows a browser only by this class, so an engine could replace
/// <see cref="PageReader"/>. A page sends messages to the game: a command, then perhaps "?" and pairs like "a=1&amp;b=2".
/// </summary>
public abstract class WebView : Component
{
    private const int NotFound = -1;

    /// <summary>The address that was last to be loaded, even if that has failed.</summary>
    public string LastTimeLoadUrl { get; private set; } = "";

    public abstract bool CanGoBack { get; }
    public abstract bool CanGoForward { get; }

    protected Action<string>? Received { get; private set; }
    protected Action<string>? Failed { get; private set; }
    protected Action<string>? Loaded { get; private set; }

    /// <summary>
    /// Sets the callbacks for messages from a page, for pages that could not be loaded, and for those that
    /// were. All run on the main thread.
    /// </summary>
    public void Init(Action<string> received, Action<string> failed, Action<string> loaded) => (Received, Failed, Loaded) = (received, failed, loaded);

    public void LoadURL(string url)
    {
        LastTimeLoadUrl = url;
        if (url != "")
            Open(url);
    }

    public abstract void GoBack();
    public abstract void GoForward();

    /// <summary>How far the page stays away from the edges of the game's window, in pixels.</summary>
    public abstract void SetMargins(int left, int top, int right, int bottom);

    public abstract void SetVisibility(bool visible);

    protected abstract void Open(string url);

    /// <summary>
    /// Adds the pairs of a page's message to a dictionary, without decoding them. A piece without "=" becomes part of the next name.
    /// </summary>
    public static void GetCallbackParamDict(string message, IDictionary<string, string> dictionary)
    {
        for (var start = message.IndexOf('?'); start != NotFound;)
        {
            var equals = message.IndexOf('=', start);
            if (equals == NotFound)
                return;
            var end = message.IndexOf('&', equals);
            dictionary[message[(start + 1)..equals]] = end == NotFound ? message[(equals + 1)..] : message[(equals + 1)..end];
            start = end;
        }
    }
}
