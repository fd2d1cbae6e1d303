using Zvk.Client.Core.Host;
using Zvk.Client.Net.Http;

namespace Zvk.Desktop.Host;

/// <summary>Stands in for the telephone around the game: device, account platform and store.</summary>
public static class DesktopHost
{
    private static string? _link;

    /// <summary>Registers the host. To be called before the first scene, since the game asks it for a folder at once.</summary>
    public static void Register(Settings settings)
    {
        Request.AllowPlainHttp = settings.AllowPlainHttp;
        HostBridge.Register(NativeInterface.DeviceClass, new DeviceHost(settings).Call);
        HostBridge.Register(NativeInterface.AccountClass, new AccountHost(settings.Host).Call);
        HostBridge.Register(IAPAndroid.JAVA_CLASS, new Store(settings.Host).Call);
    }

    /// <summary>
    /// Tells the game which link has opened it, and again when the player has come into town, where links can lead to windows.
    /// </summary>
    public static void ReportDeeplink(string json)
    {
        _link = json;
        Tell("OnDeeplinkReported", json);
    }

    /// <summary>Tells the game what the host knows, once the player has come into town.</summary>
    internal static void Welcome(HostSettings settings)
    {
        Tell("OnCheckDolmenStatus", settings.Answers.GetValueOrDefault("OnCheckDolmenStatus", "0"));
        if (_link is { } link)
            Tell("OnSpiritLinkClick", link);
        _link = null;
    }

    internal static void Tell(string method, string? text = null) => HostBridge.Send("(Singleton)_NativeInterface", method, text);
}
