using Zvk.Client.Core.Host;
using Zvk.Client.Net.Http;

namespace Zvk.Desktop.Host;

/// <summary>Stands in for the telephone around the game: device, account platform and store.</summary>
public static class DesktopHost
{
    private static string? _link;

    /// <summary>Before the first scene: the game can't start without a folder of its own.</summary>
    public static void Register(Settings settings)
    {
        Request.AllowPlainHttp = settings.AllowPlainHttp;
        HostBridge.Register(NativeInterface.DeviceClass, new DeviceHost(settings).Call);
        HostBridge.Register(NativeInterface.AccountClass, new AccountHost(settings.Host).Call);
        HostBridge.Register(IAPAndroid.JAVA_CLASS, new Store(settings.Host).Call);
    }

    /// <summary>Tells the game about the link that opened it, and again when the player is where it can lead.</summary>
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
