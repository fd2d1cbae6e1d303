using System.Text.Json;
using System.Text.Json.Nodes;
using Zvk.Client.Content;
using Zvk.Client.Core.Host;
using Zvk.Engine.Platform;

namespace Zvk.Desktop.Host;

/// <summary>
/// Stands in for the platform's store and takes no money. Requests have a "product" or "products". Answers repeat the product, with an
/// "order" (and the "trade" of the request) or an "error". Until an order is finished, each refresh reports it to its buyer again, also
/// after the next start.
/// </summary>
internal sealed class Store(HostSettings settings)
{
    private sealed record Order(string Product, string User, string Trade = "");

    // Closed to scripts: they could delete what was paid for, or read others' orders.
    private readonly string _file = Folders.Reserve(Path.Combine(Folders.Secure, "Orders.json"), isSecret: true);
    private Dictionary<string, Order>? _orders;
    private string _user = "";

    /// <summary>Null while the file can't be read. Nothing can be bought then, since that would overwrite what was paid for.</summary>
    private Dictionary<string, Order>? Orders => _orders ??= ReadOrders();

    public object? Call(string method, object?[] args)
    {
        var request = Read(args.FirstOrDefault() as string);
        switch (method)
        {
            case "IAP_SetUserInfo":
                _user = $"{request["user"]}";
                break;
            case "IAP_RequestRemoteProduct":
                var wanted = (request["products"] as JsonArray)?.Select(id => $"{id}").ToArray();
                var found = settings.Products.Where(product => wanted is null || wanted.Contains(product.Id)).ToArray();
                if (found.Length > 0)
                    Tell("OnRemoteProduct", new { products = found.Select(product => new { id = product.Id, title = product.Title, price = product.Price }) });
                else
                    Tell("OnRemoteProductFailed", new { error = "unknown" });
                break;
            case "IAP_Purchase":
                Purchase($"{request["product"]}", $"{request["trade"]}");
                break;
            case "IAP_Finish":
                if (Orders?.Remove($"{request["order"]}") == true)
                    KeepOrders();
                break;
            case "IAP_Refresh":
                foreach (var (order, bought) in (Orders ?? []).Where(order => order.Value.User == _user))
                    Tell("OnPurchase", new { product = bought.Product, order, trade = bought.Trade });
                break;
            case "IAP_GetInfo":
                Tell("OnGetInfo", new { activities = Array.Empty<string>() });
                break;
        }
        return null;
    }

    private void Purchase(string id, string trade)
    {
        var product = Array.Find(settings.Products, product => product.Id == id);
        if (product is null or { Declined: true })
        {
            Tell("OnPurchaseFailed", new { product = id, error = product is null ? "unknown" : "declined" });
            return;
        }
        var order = Guid.NewGuid().ToString("N");
        if (Orders is { } orders)
        {
            orders[order] = new(id, _user, trade);
            if (KeepOrders())
            {
                Tell("OnPurchase", new { product = id, order, trade });
                return;
            }
            orders.Remove(order);
        }
        // An order that is not saved would be forgotten at the next start, so it is not sold.
        Tell("OnPurchaseFailed", new { product = id, error = "unkept" });
    }

    private Dictionary<string, Order>? ReadOrders()
    {
        try
        {
            return File.Exists(_file) ? JsonSerializer.Deserialize<Dictionary<string, Order>>(WholeFile.Read(_file)) ?? [] : [];
        }
        catch (JsonException error)
        {
            Log.Warning($"The store has lost its orders: {error.Message}");
            return [];
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The store can't read its orders: {error.Message}");
            return null;
        }
    }

    private bool KeepOrders()
    {
        try
        {
            WholeFile.Write(_file, JsonSerializer.SerializeToUtf8Bytes(Orders));
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The store can't keep its orders: {error.Message}");
            return false;
        }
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
