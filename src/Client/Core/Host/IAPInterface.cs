namespace Zvk.Client.Core.Host;

/// <summary>A store, as scripts use it. All texts are JSON; only scripts and store know what is in them.</summary>
public interface IAPInterface
{
    void Init();
    void Uninit();
    void SetUserInfo(string json);
    void Refresh();
    void RequestRemoteProduct(string json);
    void Purchase(string json);
    void Finish(string json);
    void GetActivityInfo(string json);
    void OnRemoteProduct(string json);
    void OnRemoteProductFailed(string json);
    void OnPurchase(string json);
    void OnPurchaseFailed(string json);
}
