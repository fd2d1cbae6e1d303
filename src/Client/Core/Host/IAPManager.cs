namespace Zvk.Client.Core.Host;

/// <summary>Hears the store's answers and hands them to the scripts as game events, each a text of JSON.</summary>
public sealed class IAPManager : SingletonBehaviour<IAPManager>
{
    public void OnRemoteProduct(string json) => BroadcastGameEvent("IAPRemoteProduct", json);
    public void OnRemoteProductFailed(string json) => BroadcastGameEvent("IAPRemoteProductFailed", json);
    public void OnPurchase(string json) => BroadcastGameEvent("IAPPurchase", json);
    public void OnPurchaseFailed(string json) => BroadcastGameEvent("IAPPurchaseFailed", json);
    public void OnGetInfo(string json) => BroadcastGameEvent("GetPurchaseActivityInfo", json);
}
