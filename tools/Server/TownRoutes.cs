using Zvk.Schema;

namespace Zvk.Server;

/// <summary>
/// Routes that change what a player has in town: attachments of letters, the shop, the store, the player's room. All others in town only
/// answer with the fixtures.
/// </summary>
internal sealed class TownRoutes(Fixtures fixtures, Belongings belongings)
{
    /// <summary>
    /// How many receipts of each player are kept. A client sends all its open orders at each start, which makes their receipts the newest
    /// again.
    /// </summary>
    private const int ReceiptsKept = 1000;

    /// <summary>The position of goods that a player has bought and the shop no longer sells. Nobody sees or buys them.</summary>
    private const uint Gone = uint.MaxValue;

    /// <summary>PATCH /mail/3/, or /mail/ for all letters, with "attachments_got".</summary>
    public HttpReply? TakeEnclosed(HttpRequest request)
    {
        if (request.Method != "PATCH" || request.Read(ApiMail.Descriptor) is not ApiMail { AttachmentsGot: true })
            return null;
        var player = request.Player;
        var reply = new ApiMail.Types.result();
        foreach (var letter in fixtures.Records(player, "mail").Cast<DbMail>().Where(letter => !letter.AttachmentsGot))
        {
            if (request.Route != "mail" && request.Route != $"mail/{letter.Id}")
                continue;
            letter.Read = letter.AttachmentsGot = true;
            reply.Result = letter;
            reply.AttachmentsGot.Add(letter.Id);
            reply.ResChange.Add(letter.Attachments.Select(attachment => belongings.Move(player, attachment.BaseRes, 1)));
        }
        return reply.Result is null ? HttpReply.Refusal(ErrorMessageBox.ErrorRewardBeenGot) : HttpReply.Record(request, reply);
    }

    /// <summary>POST /ShopTrade/ with the shop, how many, and the position of the goods in "info" or "index".</summary>
    public HttpReply? Buy(HttpRequest request)
    {
        if (request.Method != "POST")
            return null;
        var body = (ApiShopTrade)request.Read(ApiShopTrade.Descriptor);
        var count = Math.Clamp(body.BuyCount, 1, 1000);
        var player = request.Player;
        var position = body.Info?.Position ?? body.Index;
        var goods = fixtures.Reply<ApiShopGoods.Types.get>(player, $"Shop/{body.ShopId}/Goods")?.Get.FirstOrDefault(goods => goods.Position == position && position != Gone);
        // The shop may have changed since the player saw it. Nobody gets other goods, or pays another price, than was agreed.
        if (goods is null || (body.Info is { Cost.Count: > 0 } seen && !(seen.Cost.Equals(goods.Cost) && Equals(seen.Good, goods.Good))))
            return HttpReply.Refusal(ErrorMessageBox.ErrorShopTradeFailed);
        if (goods.BuyLimit > 0 && goods.BuyCountRecord + count > goods.BuyLimit)
            return HttpReply.Refusal(ErrorMessageBox.ErrorBuyCountLimit);
        if (goods.Cost.Any(cost => belongings.Held(player, cost) < cost.Count * count))
            return HttpReply.Refusal(ErrorMessageBox.ErrorCostResourceNotEnough);

        goods.BuyCountRecord += count;
        goods.Sold = goods.BuyCountRecord == goods.BuyLimit;
        return HttpReply.Record(request, new ApiShopTrade.Types.result
        {
            BuyCount = count,
            Info = goods,
            ResChange = { goods.Cost.Select(cost => belongings.Move(player, cost, -(int)count)), belongings.Move(player, goods.Good, (int)count) },
        });
    }

    /// <summary>
    /// POST /purchasedelevery/ with an order that was paid in the store. An order that comes again brings nothing more. The store
    /// of the desktop signs nothing, so orders can't be verified.
    /// </summary>
    public HttpReply? Deliver(HttpRequest request)
    {
        if (request.Method != "POST")
            return null;
        var body = (ApiPurchaseDelevery)request.Read(ApiPurchaseDelevery.Descriptor);
        if (body.TransactionId.Length is 0 or > 100 || fixtures.Table<PurchaseInfo>().FirstOrDefault(product => product.ProductId == body.ProductId) is not { } product)
            return HttpReply.Refusal(ErrorMessageBox.ErrorPurchaseVerifyFailed);
        var player = request.Player;
        var receipts = fixtures.Records(player, "receipts");
        if (receipts.Find(receipt => ((DBPurchaseReceipt)receipt).TransactionId == body.TransactionId) is { } known)
        {
            // The client's store hasn't finished the order yet, so it may come once more.
            receipts.Remove(known);
            receipts.Add(known);
        }
        else
        {
            receipts.Add(new DBPurchaseReceipt { TransactionId = body.TransactionId, ProductId = body.ProductId, Finished = true });
            if (receipts.Count > ReceiptsKept)
                receipts.RemoveAt(0);
            foreach (var resource in product.PurchaseRes)
                belongings.Move(player, resource, 1);
        }
        return HttpReply.Record(request, new ApiPurchaseDelevery.Types.result { TransactionId = body.TransactionId });
    }

    /// <summary>POST /dorm-arrangement/ with the new arrangement of some floors. The player must own each piece of furniture.</summary>
    public HttpReply? Furnish(HttpRequest request)
    {
        if (request.Method == "GET")
            return null;
        var player = request.Player;
        var room = fixtures.Reply<ApiDormInfo.Types.get>(player, "dorm")?.DormInfo;
        var body = ((ApiDormArrangement)request.Read(ApiDormArrangement.Descriptor)).Arrangement.ToDictionary(static floor => floor.Floor);
        if (room is null || body.Keys.Any(level => room.FloorDetail.All(floor => floor.FloorLevel != level)))
            return HttpReply.Refusal(ErrorMessageBox.ErrorDormArrangeError);

        var floors = room.FloorDetail.Select(floor => body.GetValueOrDefault(floor.FloorLevel) ?? floor.FloorArrangement ?? new()).ToArray();
        var pieces = floors.SelectMany(static floor => floor.Furnitures).CountBy(static piece => piece.FurnitureId);
        if (pieces.Any(piece => belongings.Held(player, new() { Type = (uint)ResourceType.ResItem, Id = piece.Key }) < piece.Value))
            return HttpReply.Refusal(ErrorMessageBox.ErrorDormArrangeError);
        for (var i = 0; i < floors.Length; i++)
            room.FloorDetail[i].FloorArrangement = floors[i];
        return null;
    }

    /// <summary>
    /// The goods that a shop has now, with how many of each the player had bought when the copy was made. Goods that the player has bought and
    /// the shop no longer sells stay in the copy, at the position <see cref="Gone"/>: a later release may bring them back, with the same limit.
    /// </summary>
    public static ApiShopGoods.Types.get Renew(ApiShopGoods.Types.get copy, ApiShopGoods.Types.get now)
    {
        var bought = copy.Get.ToLookup(static goods => goods.ShopGoodId, static goods => goods.BuyCountRecord);
        foreach (var goods in now.Get)
        {
            goods.BuyCountRecord = Math.Min(bought[goods.ShopGoodId].FirstOrDefault(), goods.BuyLimit);
            goods.Sold = goods.BuyLimit > 0 && goods.BuyCountRecord == goods.BuyLimit;
        }
        var sold = now.Get.Select(static goods => goods.ShopGoodId).ToHashSet();
        foreach (var goods in copy.Get.Where(goods => goods.BuyCountRecord > 0 && !sold.Contains(goods.ShopGoodId)))
        {
            goods.Position = Gone;
            now.Get.Add(goods);
        }
        return now;
    }

    /// <summary>What the player sees of the copy of a shop.</summary>
    public static ApiShopGoods.Types.get ForSale(ApiShopGoods.Types.get copy) => new() { Get = { copy.Get.Where(static goods => goods.Position != Gone) } };

    /// <summary>Makes goods that come in daily available again.</summary>
    public static void Restock(ApiShopGoods.Types.get shop)
    {
        foreach (var goods in shop.Get.Where(static goods => goods.DailyRefresh))
            (goods.BuyCountRecord, goods.Sold) = (0, false);
    }
}
