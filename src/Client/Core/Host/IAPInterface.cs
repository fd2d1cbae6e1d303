namespace Zvk.Client.Core.Host;

/// <summary>What scripts can ask of a store. Every text is JSON that scripts and store agree on.</summary>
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
