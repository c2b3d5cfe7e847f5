using System.Text.RegularExpressions;
using net;

namespace Velmira.Tests;

public class KillTests
{
    const int Servers = 5, KillsPerServer = 10;
    const int StartCoins = 50_000_000;

    static RequestShopBuyItem Order => new() { shopItemId = "ish_0001", count = 1 };

    [Fact]
    public async Task Killing_the_server_neither_loses_nor_repeats_purchases()
    {
        await Task.WhenAll(Enumerable.Range(0, Servers).Select(seed =>
            Task.Factory.StartNew(() => BuyBetweenKills(seed), TaskCreationOptions.LongRunning)));
    }

    static void BuyBetweenKills(int seed)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-kill-").FullName;
        var chance = new Random(seed);
        string address = "";
        using var client = new TestClient(() => address);
        int bought = 0, before = 0;
        try
        {
            CreateContentForManyPurchases(folder);
            byte[]? unanswered = null;
            for (int kill = 0; kill <= KillsPerServer; kill++)
            {
                using var server = new ServerProcess(Path.Combine(folder, "data"), contentFolder: folder);
                address = server.Address;
                if (kill == 0)
                {
                    client.CreateAccount("あかり");
                    client.LogIn();
                    before = GetItemCount(client.GetProfile());
                }
                else if (unanswered != null)
                {
                    client.Send("shop/buy_item", unanswered);
                    bought++;
                }
                if (kill < KillsPerServer)
                {
                    // Make sure that each server completes at least one purchase, even on a busy machine.
                    client.Post<ResponseShopBuyItem>(Order);
                    bought++;
                    using var _ = new Timer(_ => server.Kill(), null, chance.Next(5, 150), Timeout.Infinite);
                    unanswered = BuyUntilKilled(client, ref bought);
                }
                else
                {
                    ResponseUserProfile player = client.GetProfile();
                    MasterItemShop offer = client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterItemShop.Find(static row => row.id == Order.shopItemId)!;
                    Assert.Equal(before + offer.item_count * bought, GetItemCount(player));
                    Assert.Equal(StartCoins - offer.cost_item_count * bought, player.resource.ageageCoin);
                    server.Kill();
                }
                server.WaitForExit();
            }
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    static int GetItemCount(ResponseUserProfile player) => player.items.Single(static item => item.itemId == "pit_0001").count;

    /// <returns>The request that got no response because the server was killed.</returns>
    static byte[] BuyUntilKilled(TestClient client, ref int bought)
    {
        while (true)
        {
            byte[] request = client.Sign(Order);
            try
            {
                client.Send("shop/buy_item", request);
            }
            catch (Exception cut) when (cut is HttpRequestException or IOException)
            {
                return request;
            }
            bought++;
        }
    }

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
