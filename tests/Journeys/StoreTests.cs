/*
 * Buys products in the running game and checks that coins arrive exactly when an order has been
 * paid and delivered. The tests sign in with the script from TownTests, open the shelf with
 * OpenShelf and order through Buy, then read the coins shown in the town, which start at 12,480. A
 * paid order that wasn't delivered outlives the visit in the data folder, so one test starts
 * further visits on the same folder and another plants an order file before its visit.
 */
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>Buys lamp pennies, the money of the game, for real money.</summary>
public sealed class StoreTests : IDisposable
{
    private const string OpenShelf = """
        wait City/Ways/Shop
        click City/Ways/Shop
        wait Shop/Card/ForMoney
        click Shop/Card/ForMoney
        wait Shop/Card/Products/Items/Product/Buy
        """;

    /// <summary>
    /// xUnit builds a new instance for each test, so tests don't share this folder, but the visits
    /// within one test do.
    /// </summary>
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void A_paid_order_is_delivered_and_a_declined_one_is_not()
    {
        using var visit = new Visit(_data, "1280x720");
        visit.Do($"{TownTests.SignIn}\n{OpenShelf}\nstep 20");
        visit.Picture("shelf");
        Assert.Equal("€0.99", visit.Read("Shop", "Card/Products/Items/Product/Buy/Text"));

        // The second product brings 300 coins, 12,480 + 300 = 12,780. The declined order below
        // must leave that sum alone.
        Buy(visit, "Product#2");
        visit.Do("step 40");
        visit.Picture("bought");
        Assert.Equal("12,780", visit.Read("City", "Corner/Coins/Text"));

        Buy(visit, "Product#4");
        visit.Do("wait Message/Card/OK");
        Assert.StartsWith("The bank has said no", visit.Read("Message", "Card/Text"));
        visit.Do("click Message/Card/OK\nwait Shop/Card/Close\nstep 20");
        Assert.Equal("12,780", visit.Read("City", "Corner/Coins/Text"));
        visit.Leave();
    }

    [Fact]
    public void A_paid_order_that_was_interrupted_is_delivered_at_the_next_start()
    {
        using var server = LoopbackServer.Start();
        // Payment still works and only the delivery is refused, so a paid order stays behind in
        // the data folder.
        server.Faults.Add("/zvk/purchasedelevery", Fault.Refuse);
        using (var first = new Visit(_data, server: server.Address))
        {
            first.Do($"{TownTests.SignIn}\n{OpenShelf}");
            Buy(first, "Product");
            first.Do("wait Message/Card/OK");
            Assert.StartsWith("It is paid", first.Read("Message", "Card/Text"));
            Assert.Equal("12,480", first.Read("City", "Corner/Coins/Text"));
            // Here the program is killed.
        }

        server.Faults.Clear();
        // Taken before the restart, so that the refused delivery of the first visit isn't counted
        // below.
        var asked = server.Requests.Count;
        // The first round delivers 60 coins, 12,480 + 60 = 12,540. The second must neither ask
        // again nor add another 60.
        for (var visits = 0; visits < 2; visits++)
        {
            using var next = new Visit(_data, server: server.Address);
            next.Do("wait City/Ways/Shop\nstep 40");
            Assert.Equal("12,540", next.Read("City", "Corner/Coins/Text"));
            next.Leave();
        }
        Assert.Single(server.Requests.Skip(asked), static request => request.Route == "purchasedelevery");
    }

    [Fact]
    public void What_was_paid_for_arrives_even_if_a_new_release_no_longer_sells_it()
    {
        var coins = 12480;
        using var server = LoopbackServer.Start();
        server.Answer("zvk/baseresource", request => HttpReply.Record(request, new ApiPlayerBaseResource.Types.result { Result = { new STResource { Type = (uint)ResourceType.ResPlayerGold, Count = coins } } }));
        server.Answer("zvk/purchasedelevery", request =>
        {
            // 12,480 + 77 = 12,557, so the total shows that the delivery ran once and that the
            // money was requested after it.
            coins += 77;
            return HttpReply.Record(request, new ApiPurchaseDelevery.Types.result());
        });
        Directory.CreateDirectory(Path.Combine(_data, "Secure"));
        File.WriteAllText(Path.Combine(_data, "Secure/Orders.json"), """{ "1": { "Product": "spring.77", "User": "1001", "Trade": "" } }""");
        using var visit = new Visit(_data, server: server.Address);
        visit.Do($"{TownTests.SignIn}\nstep 90");
        Assert.Equal("12,557", visit.Read("City", "Corner/Coins/Text"));
        visit.Leave();
    }

    [Fact]
    public void A_player_whose_disk_is_full_pays_nothing_and_is_told_why()
    {
        using var visit = new Visit(_data);
        visit.Do($"{TownTests.SignIn}\n{OpenShelf}");
        // This folder lies where the file with the order would be written.
        Directory.CreateDirectory(Path.Combine(_data, "Secure/Orders.json.new"));
        Buy(visit, "Product");
        visit.Do("wait Message/Card/OK");
        Assert.StartsWith("Your disk is full or locked, so nothing was paid", visit.Read("Message", "Card/Text"));
        Assert.Equal("12,480", visit.Read("City", "Corner/Coins/Text"));
    }

    /// <summary>
    /// Ends with the confirmation and doesn't wait for the outcome, because callers expect
    /// different ones: new coins, a refusal or an error.
    /// </summary>
    private static void Buy(Visit visit, string product) => visit.Do($"""
        click Shop/Card/Products/Items/{product}/Buy
        wait Message/Card/Yes
        click Message/Card/Yes
        """);
}
