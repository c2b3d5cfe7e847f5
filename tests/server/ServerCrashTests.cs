using net;

namespace Velmira.Tests;

public class ServerCrashTests
{
    const int ServerCount = 5, KillsPerServer = 10;
    const int StartCoins = 50_000_000;
    const string BuyPath = "shop/buy_item", Offer = "ish_0001", Item = "pit_0001";

    [Fact]
    public async Task Killing_the_server_neither_loses_nor_repeats_purchases()
    {
        IEnumerable<Task> tasks = Enumerable.Range(0, ServerCount)
            .Select(seed => Task.Factory.StartNew(() => AssertPurchasesSurviveKills(seed), TaskCreationOptions.LongRunning));

        await Task.WhenAll(tasks);
    }

    /// <summary>
    /// Buys items from a server that is killed and restarted several times. Then checks that the player has received and
    /// paid for each item once.
    /// </summary>
    /// <param name="seed">Determines how long the server runs each time.</param>
    static void AssertPurchasesSurviveKills(int seed)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-kill-").FullName;
        CreateContentForManyPurchases(folder);
        var random = new Random(seed);
        ServerProcess server = StartServer();
        using var client = new TestClient(() => server.Address);
        try
        {
            client.CreateAccount("あかり");
            client.LogIn();
            int startCount = GetItemCount(client.GetProfile()), purchases = 0;

            for (int kill = 0; kill < KillsPerServer; kill++)
            {
                byte[] lostRequest = BuyUntilKilled(client, server, milliseconds: random.Next(5, 150), ref purchases);
                server.Dispose();
                server = StartServer();
                // The game repeats a request that got no response. The server may have handled it before the crash.
                client.Send(BuyPath, lostRequest);
                purchases++;
            }

            ResponseUserProfile player = client.GetProfile();
            MasterItemShop offer = client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterItemShop.Find(static row => row.id == Offer)!;
            Assert.Equal(startCount + offer.item_count * purchases, GetItemCount(player));
            Assert.Equal(StartCoins - offer.cost_item_count * purchases, player.resource.ageageCoin);
        }
        finally
        {
            server.Dispose();
            Directory.Delete(folder, recursive: true);
        }

        ServerProcess StartServer() => new(Path.Combine(folder, "data"), contentFolder: folder);
    }

    static int GetItemCount(ResponseUserProfile player) => player.items.Single(static item => item.itemId == Item).count;

    /// <param name="milliseconds">Time until the server is killed.</param>
    /// <param name="purchases">Incremented for each purchase that gets a response.</param>
    /// <returns>The request that got no response because the server was killed.</returns>
    static byte[] BuyUntilKilled(TestClient client, ServerProcess server, int milliseconds, ref int purchases)
    {
        var request = new RequestShopBuyItem { shopItemId = Offer, count = 1 };
        // Complete at least one purchase, even on a busy machine.
        client.Post<ResponseShopBuyItem>(request);
        purchases++;

        using var timer = new Timer(_ => server.Kill(), null, milliseconds, Timeout.Infinite);
        while (true)
        {
            byte[] body = client.Sign(request);
            try
            {
                client.Send(BuyPath, body);
            }
            catch (Exception e) when (e is HttpRequestException or IOException)
            {
                return body;
            }

            purchases++;
        }
    }

    /// <summary>Copies the tables, but gives new players more coins and raises the item limit.</summary>
    static void CreateContentForManyPurchases(string folder)
    {
        string tables = Directory.CreateDirectory(Path.Combine(folder, "Tables")).FullName;
        foreach (string file in Directory.GetFiles(Path.Combine(BuiltContent.Folder, "Tables")))
            File.Copy(file, Path.Combine(tables, Path.GetFileName(file)));
        new CellChange("server_start", "ageageCoin", "value", $"{StartCoins}").ApplyIn(tables);
        new CellChange("masterItem", Item, "max_num", "99999").ApplyIn(tables);
    }
}
