/*
 * Shows web pages over the town and turns their messages into game events. The methods that open a
 * page build its address and hand it to OpenUrlImpl, which adds the client's data. Messages come
 * back through OnReceivePageMessage, which splits them into command and parameters, to
 * BrowserEventDispatch, which closes the page where needed and broadcasts the result. Notices take
 * another path: FetchNotice requests them from their own server and passes the text to the
 * caller's callback.
 */
using System.Collections;
using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Rest;
using Zvk.Client.Ui.Pages;
using Zvk.Engine.Objects;
using Zvk.Scripting;

namespace Zvk.Client.Scene;

/// <summary>The town. Its window "City" and all others are scripts; the scene shows web pages and fetches notices for them.</summary>
public sealed class SceneCity : SceneBase<SceneCity>
{
    // Messages from pages of the account server, with their parameters.
    internal static readonly NamedEvent<Dictionary<string, string>> BindEntrySuccess = new("OnBindEntrySuccess");
    internal static readonly NamedEvent<Dictionary<string, string>> ChangeEntrySuccess = new("OnChangeEntrySuccess");
    internal static readonly NamedEvent<Dictionary<string, string>> CertifySuccess = new("OnCertifySuccess");

    /// <summary>
    /// Read anew at each call, so BrannockManager must exist by then. Trailing slashes are cut
    /// because the callers begin their paths with one.
    /// </summary>
    private static string AccountPages => BrannockManager.Instance!.AccountWebServerUrl.TrimEnd('/');

    public override IEnumerator Init()
    {
        // No address is loaded yet. OpenRawUrl uses this view until CloseBrowserImpl destroys it;
        // the next page then gets a new one.
        OpenBrowserImpl();
        yield return LoadMainWindowAsync("City");
        // Collects the garbage of loading while the previous picture is still shown: it would delay the first window that opens by 35 ms.
        GC.Collect(0);
        yield return null;
    }

    // Callers have to encode the arguments for use in an address.

    public void OnOpenBindEntryPage(string entry, string entryType, string bindEntryType, string accessToken) =>
        OpenUrlImpl($"{AccountPages}/change-entry?entry={entry}&entryType={entryType}&tokenAccess={accessToken}&bindEntryType={bindEntryType}&bindPageType=bindEntry", 0);

    /// <summary>
    /// Uses the same page as binding does; bindPageType tells the page which of the two is wanted.
    /// </summary>
    public void OnOpenChangeEntryPage(string entry, string entryType, string accessToken) =>
        OpenUrlImpl($"{AccountPages}/change-entry?entry={entry}&entryType={entryType}&tokenAccess={accessToken}&bindPageType=changeEntry", 0);

    public void OnOpenCertifyPage(string entry, string entryType, string accessToken) =>
        OpenUrlImpl($"{AccountPages}/real-name-auth?entry={entry}&entryType={entryType}&tokenAccess={accessToken}", 0);

    public void OnOpenGmToolKit(string openId, string authToken, long worldId, string playerId) =>
        OpenUrlImpl($"{BrannockManager.Instance!.GmServerUrl.TrimEnd('/')}/?openId={openId}&authToken={authToken}&worldId={worldId}&playerId={playerId}", 0);

    /// <summary>Does nothing. Scripts may call it.</summary>
    public void OpenGMToolKit() { }

    /// <summary>
    /// Fetches the id of the newest notice. Without the town's object "ButtonBulletin" it does nothing, and no callback comes.
    /// </summary>
    public void FetchLatestArticleId(Action<string?> onSuccess, Action onFailed)
    {
        // The button also holds the fetcher, so this request doesn't share one with
        // FetchNotifyData, which uses the scene's own object.
        if (World.Find("ButtonBulletin") is { } button)
            FetchNotice(button, "lastarticleid", null, onSuccess, onFailed);
    }

    /// <summary>
    /// The query is built before FetchNotice looks for a server, so BrannockManager and
    /// ResourceManager must exist in any case. Without stored preferences the language is null.
    /// </summary>
    public void FetchNotifyData(Action<string?> onSuccess, Action onFailed) => FetchNotice(Owner, "gamegetnotice", new OrderedDictionary<string, object?>
    {
        ["world"] = BrannockManager.Instance!.GetWorldId(),
        ["channel"] = ResourceManager.Instance!.ConstConfig.ChannelId,
        ["version"] = FullVersion,
        ["platform"] = CurrentGamePlatForm,
        ["lang"] = GetDataAs<LuaTable>(ConfigDataManager.PreferencesPath)?.Get<string>("language"),
    }, onSuccess, onFailed);

    public void BrowserEventDispatch(string callbackEvent, Dictionary<string, string> argsDict)
    {
        // Where a command closes the page, that comes before the broadcast: if a listener opens
        // another page, it gets a new view, which a later close would destroy. Unknown commands
        // are ignored.
        switch (callbackEvent)
        {
            case "hide":
                CloseBrowserImpl();
                WebViewBack.Broadcast();
                break;
            case "event":
                // The page stays open here. Its parameter "event" names the game event, which
                // receives all parameters; without that parameter nothing is raised.
                if (argsDict.TryGetValue("event", out var name))
                    BroadcastGameEvent(name, argsDict);
                break;
            case "bind-success":
                CloseBrowserImpl();
                BindEntrySuccess.Broadcast(argsDict);
                break;
            case "change-success":
                CloseBrowserImpl();
                ChangeEntrySuccess.Broadcast(argsDict);
                break;
            case "real-name-auth-success":
                CloseBrowserImpl();
                CertifySuccess.Broadcast(argsDict);
                break;
            case "gm-enter-game":
                CloseBrowserImpl();
                break;
        }
    }

    protected override void OnReceivePageMessage(WebView view, string message)
    {
        // For "bind-success?entry=a" the command is "bind-success", the text before the first
        // question mark. A message without one is a command as a whole.
        var parameters = new Dictionary<string, string>();
        WebView.GetCallbackParamDict(message, parameters);
        BrowserEventDispatch(CommandOf(message), parameters);
    }

    private static void FetchNotice(SceneObject holder, string api, IDictionary<string, object?>? query, Action<string?> onSuccess, Action onFailed)
    {
        // Only the first server is asked. Its address must end with a slash, as none is added:
        // "x/" and "lastarticleid" make "x/notifynew/lastarticleid/". Without a server there is
        // only the warning, and neither callback runs.
        if (ConfigDataManager.Instance?.CurrentDynamicConfig?.NotifyDataServerUrls is [var server, ..])
            holder.GetOrAdd<RemoteFetcher>().StartFetch($"{server}notifynew/{api}/", fetcher => onSuccess(fetcher.Text), () => onFailed(), query);
        else
            GameDebug.LogWarning("Fetch", "The configuration names no server for notices");
    }
}
