using System.Text.Json;
using System.Text.Json.Nodes;
using Zvk.Client.Core.Host;

namespace Zvk.Desktop.Host;

/// <summary>
/// A shop that forgets everything at the end. Requests name "product" or "products", answers repeat the product with an
/// "order" or an "error"; an order comes again with each refresh until it is finished.
/// </summary>
internal sealed class Store(HostSettings settings)
{
    private readonly Dictionary<string, string> _orders = [];

    public object? Call(string method, object?[] args)
    {
        var request = Read(args.FirstOrDefault() as string);
        switch (method)
        {
            case "IAP_RequestRemoteProduct":
                var wanted = (request["products"] as JsonArray)?.Select(id => $"{id}").ToArray();
                var found = settings.Products.Where(product => wanted is null || wanted.Contains(product.Id)).ToArray();
                if (found.Length > 0)
                    Tell("OnRemoteProduct", new { products = found.Select(product => new { id = product.Id, title = product.Title, price = product.Price }) });
                else
                    Tell("OnRemoteProductFailed", new { error = "unknown" });
                break;
            case "IAP_Purchase":
                Purchase($"{request["product"]}");
                break;
            case "IAP_Finish":
                _orders.Remove($"{request["order"]}");
                break;
            case "IAP_Refresh":
                foreach (var (order, product) in _orders)
                    Tell("OnPurchase", new { product, order });
                break;
            case "IAP_GetInfo":
                Tell("OnGetInfo", new { activities = Array.Empty<string>() });
                break;
        }
        return null;
    }

    private void Purchase(string id)
    {
        var product = Array.Find(settings.Products, product => product.Id == id);
        if (product is null or { Declined: true })
        {
            Tell("OnPurchaseFailed", new { product = id, error = product is null ? "unknown" : "declined" });
            return;
        }
        var order = Guid.NewGuid().ToString("N");
        _orders[order] = id;
        Tell("OnPurchase", new { product = id, order });
    }

    private static JsonObject Read(string? json)
    {
        try
        {
            return JsonNode.Parse(json ?? "{}") as JsonObject ?? [];
        }
        catch (JsonException)
        {
            return [];
        }
    }

    private static void Tell(string method, object answer) =>
        HostBridge.Send("(Singleton)_IAPManager", method, JsonSerializer.Serialize(answer));
}
