using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;

namespace Zvk.Client.Core.Host;

/// <summary>
/// The game's access to its host: device services and the account platform. Without a host, queries return defaults and commands do
/// nothing. Answers that take time arrive as game events.
/// </summary>
public sealed class NativeInterface : SingletonBehaviour<NativeInterface>
{
    public const string DeviceClass = "com.torvane.zvk.NativeInterface";
    public const string AccountClass = "com.torvane.zvk.pemmix.NativeInterface";

    // What the host reports, mostly as a JSON text.
    internal static readonly NamedEvent<string> AAIDReceived = new("GL/OnAAIDReceived");
    internal static readonly NamedEvent<string> PEMMIXLogin = new("PEMMIX/OnLogin");
    internal static readonly NamedEvent PEMMIXLogout = new("PEMMIX/OnLogout");
    internal static readonly NamedEvent<string> PEMMIXFacebookMeRequest = new("PEMMIX/OnFacebookMeRequest");
    internal static readonly NamedEvent<string> PEMMIXFacebookShare = new("PEMMIX/OnFacebookShare");
    internal static readonly NamedEvent<string> PEMMIXKakaoShare = new("PEMMIX/OnKakaoShare");
    internal static readonly NamedEvent DeeplinkReported = new("DeeplinkReported");

    /// <summary>Whether a file was uploaded, and its path.</summary>
    internal static readonly NamedEvent<bool, string> UploadResult = new("OnUploadResult");

    /// <summary>The data of the last link that opened the game, as JSON.</summary>
    public static string deeplinkJson = "";

    /// <summary>The folder for data that no other program should read.</summary>
    public static string? External_SecureDataPath() => Ask<string>(nameof(External_SecureDataPath));
    public static bool External_DoesAssetExist(string assetPath) => Ask<bool>(nameof(External_DoesAssetExist), assetPath);
    public static string? External_GetAppVersion() => Ask<string>(nameof(External_GetAppVersion));
    public static double External_GetPerformanceScore() => Ask<double>(nameof(External_GetPerformanceScore));
    public static long External_GetDeviceMemory() => Ask<long>(nameof(External_GetDeviceMemory));
    public static string? External_GetModel() => Ask<string>(nameof(External_GetModel));
    public static string? External_GetLocaleCountryCode() => Ask<string>(nameof(External_GetLocaleCountryCode));

    /// <summary>Width of the screen's notch; 0 for the usual one, negative for none.</summary>
    public static int External_GetNotch() => Ask<int>(nameof(External_GetNotch));

    /// <summary>Height in pixels of the keyboard on the screen; 0 while there is none.</summary>
    public static int External_GetKeyboardHeight() => Ask<int>(nameof(External_GetKeyboardHeight));

    /// <summary>The host raises one of the two events when it is done.</summary>
    public static void External_SaveToAlbum(string imageUrl, string successEvent, string failureEvent) =>
        Tell(nameof(External_SaveToAlbum), imageUrl, successEvent, failureEvent);
    public static void External_ReportWorldId(string worldId) => Tell(nameof(External_ReportWorldId), worldId);
    public static void External_AddLocalNotification(string jsonString) => Tell(nameof(External_AddLocalNotification), jsonString);
    public static void External_ClearCurrentShownNotification() => Tell(nameof(External_ClearCurrentShownNotification));
    public static void External_ClearNotification(int id) => Tell(nameof(External_ClearNotification), id);
    public static void External_ClearLocalNotifications() => Tell(nameof(External_ClearLocalNotifications));

    /// <summary>Does nothing: this platform can't vibrate.</summary>
    public static void External_ForceTouchVibrate(int style) { }

    public static void External_PEMMIXAutoLogin() => TellAccount(nameof(External_PEMMIXAutoLogin));

    public static void External_PEMMIXLogout()
    {
        GameDebug.LogInfo("PEMMIX", nameof(External_PEMMIXLogout));
        TellAccount(nameof(External_PEMMIXLogout));
    }

    public static void External_GetAAID() => TellAccount(nameof(External_GetAAID));
    public static void External_PEMMIXReportServerCode(string serverId, string roleId, string roleName, string roleLevel, string roleVIPLevel, string roleDiamonds) =>
        TellAccount(nameof(External_PEMMIXReportServerCode), serverId, roleId, roleName, roleLevel, roleVIPLevel, roleDiamonds);
    public static void External_PEMMIXReportLevel(int level) => TellAccount(nameof(External_PEMMIXReportLevel), level);
    public static void External_PEMMIXTrackEvent(string eventName, string valuesJson) => TellAccount(nameof(External_PEMMIXTrackEvent), eventName, valuesJson);
    public static void External_PEMMIXPresentUserCenter() => TellAccount(nameof(External_PEMMIXPresentUserCenter));
    public static void External_PEMMIXFacebookShare(string imagePath, string shareId, string serverId, string roleId, string roleName) =>
        TellAccount(nameof(External_PEMMIXFacebookShare), imagePath, shareId, serverId, roleId, roleName);
    public static void External_PEMMIXKakaoShare(string imagePath, string shareId, string serverId, string roleId, string roleName) =>
        TellAccount(nameof(External_PEMMIXKakaoShare), imagePath, shareId, serverId, roleId, roleName);
    public static void External_PEMMIXFacebookMeRequest(string requestId, string token, string paramsJson) =>
        TellAccount(nameof(External_PEMMIXFacebookMeRequest), requestId, token, paramsJson);
    public static void External_PEMMIXSetLanguage(int isoLanguage) => TellAccount(nameof(External_PEMMIXSetLanguage), isoLanguage);
    public static void External_NaverSDKPresent() => TellAccount(nameof(External_NaverSDKPresent));

    /// <summary>Uploads a file. The host reports the result to <see cref="OnUpload"/>.</summary>
    public static void External_KetterUpload(string bucket, string objectPath, string filePath) =>
        TellAccount(nameof(External_KetterUpload), bucket, objectPath, filePath);

    // The host calls these by name.
    public void OnAAIDReceived(string info) => AAIDReceived.Broadcast(info);
    public void OnLogin(string info) => PEMMIXLogin.Broadcast(info);
    public void OnLogout() => PEMMIXLogout.Broadcast();
    public void OnFacebookMeRequest(string jsonString) => PEMMIXFacebookMeRequest.Broadcast(jsonString);
    public void OnFacebookShare(string info) => PEMMIXFacebookShare.Broadcast(info);
    public void OnKakaoShare(string info) => PEMMIXKakaoShare.Broadcast(info);

    /// <summary>An empty path means that the upload has failed.</summary>
    public void OnUpload(string filePath) => UploadResult.Broadcast(!string.IsNullOrEmpty(filePath), filePath);

    public void OnDeeplinkReported(string json)
    {
        deeplinkJson = json;
        DeeplinkReported.Broadcast();
    }

    /// <summary>Lets the host raise any event.</summary>
    public void BroadcastEvent(string eventName) => BroadcastGameEvent(eventName);

    protected override void DestroySingleton() => deeplinkJson = "";

    private static T? Ask<T>(string method, params object?[] args) => HostBridge.Call(DeviceClass, method, args) is T answer ? answer : default;

    private static void Tell(string method, params object?[] args) => HostBridge.Call(DeviceClass, method, args);

    private static void TellAccount(string method, params object?[] args) => HostBridge.Call(AccountClass, method, args);
}
