using System.Text.RegularExpressions;
using net;

namespace Velmira.Tests;

public class ServerCrashTests
{
    const int ServerCount = 5, KillsPerServer = 10;
    const int StartCoins = 50_000_000;
    const string BuyPath = "shop/buy_item", ShopItem = "ish_0001", Item = "pit_0001";

    [Fact]
    public async Task Killing_the_server_neither_loses_nor_repeats_purchases()
    {
        await Task.WhenAll(Enumerable.Range(0, ServerCount).Select(seed =>
            Task.Factory.StartNew(() => BuyBetweenKills(seed), TaskCreationOptions.LongRunning)));
    }

    static void BuyBetweenKills(int seed)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-kill-").FullName;
        string dataFolder = Path.Combine(folder, "data");
        var random = new Random(seed);
        string address = "";
        using var client = new TestClient(() => address);
        try
        {
            CreateContentForManyPurchases(folder);
            int startCount = 0, purchases = 0;
            byte[]? lostRequest = null;
            for (int kill = 0; kill < KillsPerServer; kill++)
            {
                using var server = new ServerProcess(dataFolder, contentFolder: folder);
                address = server.Address;
                if (lostRequest == null)
                {
                    client.CreateAccount("あかり");
                    client.LogIn();
                    startCount = GetItemCount(client.GetProfile());
                }
                else
                {
                    client.Send(BuyPath, lostRequest);
                    purchases++;
                }
                // Make sure that each server completes at least one purchase, even on a busy machine.
                client.Post<ResponseShopBuyItem>(CreateRequest());
                purchases++;
                using var _ = new Timer(_ => server.Kill(), null, random.Next(5, 150), Timeout.Infinite);
                lostRequest = BuyUntilKilled(client, ref purchases);
                server.WaitForExit();
            }

            using var lastServer = new ServerProcess(dataFolder, contentFolder: folder);
            address = lastServer.Address;
            client.Send(BuyPath, lostRequest!);
            purchases++;
            ResponseUserProfile player = client.GetProfile();
            MasterItemShop offer = client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterItemShop.Find(static row => row.id == ShopItem)!;
            Assert.Equal(startCount + offer.item_count * purchases, GetItemCount(player));
            Assert.Equal(StartCoins - offer.cost_item_count * purchases, player.resource.ageageCoin);
            lastServer.Kill();
            lastServer.WaitForExit();
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    static RequestShopBuyItem CreateRequest() => new() { shopItemId = ShopItem, count = 1 };

    static int GetItemCount(ResponseUserProfile player) => player.items.Single(static item => item.itemId == Item).count;

    /// <param name="purchases">Number of completed purchases.</param>
    /// <returns>The request that got no response because the server was killed.</returns>
    static byte[] BuyUntilKilled(TestClient client, ref int purchases)
    {
        while (true)
        {
            byte[] request = client.Sign(CreateRequest());
            try
            {
                client.Send(BuyPath, request);
            }
            catch (Exception e) when (e is HttpRequestException or IOException)
            {
                return request;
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
        Replace(Path.Combine(tables, "server_start.tsv"), "(?<=ageageCoin\t)\\d+", $"{StartCoins}");
        Replace(Path.Combine(tables, "masterItem.tsv"), "\\d+(?=\titm_pit1)", "99999");
    }

    static void Replace(string file, string pattern, string replacement)
    {
        string text = File.ReadAllText(file);
        Assert.Matches(pattern, text);
        File.WriteAllText(file, Regex.Replace(text, pattern, replacement));
    }
}
