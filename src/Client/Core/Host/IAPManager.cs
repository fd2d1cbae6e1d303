/*
 * Links store and scripts in both directions. At initialisation it hands an IAPAndroid to the Lua
 * function SetIAPInterface, through which scripts send requests. Answers come in at the public On
 * methods, each of which broadcasts its JSON text unread as one named event.
 */
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Scripting;

namespace Zvk.Client.Core.Host;

/// <summary>Gives the scripts a store to buy from, and passes its answers on as game events with a JSON text.</summary>
public sealed class IAPManager : SingletonBehaviour<IAPManager>
{
    internal static readonly NamedEvent<string> IAPRemoteProduct = new("IAPRemoteProduct");
    internal static readonly NamedEvent<string> IAPRemoteProductFailed = new("IAPRemoteProductFailed");
    internal static readonly NamedEvent<string> IAPPurchase = new("IAPPurchase");
    internal static readonly NamedEvent<string> IAPPurchaseFailed = new("IAPPurchaseFailed");
    internal static readonly NamedEvent<string> GetPurchaseActivityInfo = new("GetPurchaseActivityInfo");

    /// <summary>
    /// The host reaches these by method name, so renaming one cuts off its answers. Without a
    /// GameEvent instance the broadcast is dropped.
    /// </summary>
    public void OnRemoteProduct(string json) => IAPRemoteProduct.Broadcast(json);
    public void OnRemoteProductFailed(string json) => IAPRemoteProductFailed.Broadcast(json);
    public void OnPurchase(string json) => IAPPurchase.Broadcast(json);
    public void OnPurchaseFailed(string json) => IAPPurchaseFailed.Broadcast(json);
    public void OnGetInfo(string json) => GetPurchaseActivityInfo.Broadcast(json);

    protected override void InitSingleton()
    {
        // Needs a LuaInjector whose sandbox exists by now; otherwise no store is handed over, and
        // no warning is logged.
        if (Get<LuaInjector>() is not { Sandbox: { } sandbox })
            return;
        if (sandbox.Get<LuaFunction>("SetIAPInterface") is { } setInterface)
            setInterface.Call(new IAPAndroid());
        else
            GameDebug.LogWarning("IAP", "The script of the store has no SetIAPInterface: nothing can be bought");
    }
}
