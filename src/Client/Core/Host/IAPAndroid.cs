/*
 * Forwards each request of the scripts by name to one host class through HostBridge and drops the
 * returned value. While no such class is registered, requests do nothing.
 */
namespace Zvk.Client.Core.Host;

/// <summary>The store of the host. Its answers arrive at <see cref="IAPManager"/>, not here.</summary>
public sealed class IAPAndroid : IAPInterface
{
    public const string JAVA_CLASS = "com.torvane.zvk.IAPHelper";

    /// <summary>
    /// The host receives these method names as text, so they can't follow a renaming here;
    /// GetActivityInfo, for one, is sent as "IAP_GetInfo".
    /// </summary>
    public void Init() => CallJava(JAVA_CLASS, "IAP_Init");
    public void Uninit() => CallJava(JAVA_CLASS, "IAP_Uninit");
    public void SetUserInfo(string json) => CallJava(JAVA_CLASS, "IAP_SetUserInfo", json);
    public void Refresh() => CallJava(JAVA_CLASS, "IAP_Refresh");
    public void RequestRemoteProduct(string json) => CallJava(JAVA_CLASS, "IAP_RequestRemoteProduct", json);
    public void Purchase(string json) => CallJava(JAVA_CLASS, "IAP_Purchase", json);
    public void Finish(string json) => CallJava(JAVA_CLASS, "IAP_Finish", json);
    public void GetActivityInfo(string json) => CallJava(JAVA_CLASS, "IAP_GetInfo", json);

    /// <summary>
    /// The interface demands these four, but nothing needs doing here.
    /// </summary>
    public void OnRemoteProduct(string json) { }
    public void OnRemoteProductFailed(string json) { }
    public void OnPurchase(string json) { }
    public void OnPurchaseFailed(string json) { }

    public void CallJava(string classname, string method, params object?[] args) => HostBridge.Call(classname, method, args);
}
