using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Scripting;

namespace Zvk.Client.Core.Host;

/// <summary>
/// Gives the scripts a store to buy from, and hands them its answers as game events, each a text of JSON.
/// </summary>
public sealed class IAPManager : SingletonBehaviour<IAPManager>
{
    public void OnRemoteProduct(string json) => BroadcastGameEvent("IAPRemoteProduct", json);
    public void OnRemoteProductFailed(string json) => BroadcastGameEvent("IAPRemoteProductFailed", json);
    public void OnPurchase(string json) => BroadcastGameEvent("IAPPurchase", json);
    public void OnPurchaseFailed(string json) => BroadcastGameEvent("IAPPurchaseFailed", json);
    public void OnGetInfo(string json) => BroadcastGameEvent("GetPurchaseActivityInfo", json);

    protected override void InitSingleton()
    {
        if (Get<LuaInjector>() is not { Sandbox: { } sandbox })
            return;
        if (sandbox.Get<LuaFunction>("SetIAPInterface") is { } setInterface)
            setInterface.Call(new IAPAndroid());
        else
            GameDebug.LogWarning("IAP", "The script of the store has no SetIAPInterface: nothing can be bought");
    }
}
