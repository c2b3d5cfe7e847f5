using System.Text.Json;

namespace Platform;

/// <summary>
/// A store without real payments. The player only has to confirm the purchase, and pays with the money in the
/// <see cref="Purse"/>.
/// </summary>
sealed class DesktopStore : IStore
{
    const string Key = "store.unfinished";

    public IReadOnlyList<Purchase> UnfinishedPurchases
    {
        get
        {
            // The game reads this at each login. So players save money from the first evening on, even if they don't
            // buy anything.
            Purse.Collect();
            return Load();
        }
    }

    public void Buy(string productId, string order, Action<Purchase?> callback)
    {
        Purse.Collect();
        int price = GetPrice(productId);
        int money = Purse.Money - Load().Sum(static purchase => GetPrice(purchase.ProductId));
        bool canPay = price <= money;
        string text = canPay
            ? $"お買いものごっこです。\nほんとうのお金はかかりません。\nおさいふ：{money:N0}円 → {money - price:N0}円\n買いますか？"
            : $"おさいふ：{money:N0}円\nあと{price - money:N0}円たりません。\n{Purse.NextPayday:M月d日}の月曜日に、\n{Purse.WeeklyMoney}円のおこづかいがとどきます。";

        DevicePanels.Confirm(text, canPay, bought =>
        {
            var purchase = bought ? new Purchase(Guid.NewGuid().ToString("N"), productId, order) : null;
            if (purchase != null)
                Save([.. Load(), purchase]);
            CallbackQueue.Post(() => callback(purchase));
        });
    }

    /// <summary>
    /// Takes the money only now, so that a purchase costs nothing if an update has removed the product in the meantime.
    /// </summary>
    public void Finish(Purchase purchase)
    {
        var purchases = Load();
        if (purchases.RemoveAll(other => other.Receipt == purchase.Receipt) == 0)
            return;

        Purse.Money = Math.Max(Purse.Money - GetPrice(purchase.ProductId), 0);
        Save(purchases);
    }

    /// <summary>Returns the price that the game shows, in yen, or 0 if the product isn't for sale.</summary>
    static int GetPrice(string productId)
    {
        string[][] rows = [.. File.ReadLines(ContentFolder.Find("Tables/masterPurchase.tsv")!).Select(static line => line.Split('\t'))];
        int idColumn = Array.IndexOf(rows[0], "product_id"), priceColumn = Array.IndexOf(rows[0], "currency_num");
        string[]? product = Array.Find(rows, row => row[idColumn] == productId);
        return product == null ? 0 : int.Parse(product[priceColumn]);
    }

    static List<Purchase> Load()
    {
        try
        {
            return JsonSerializer.Deserialize<List<Purchase>>(Prefs.GetString(Key, "[]")) ?? [];
        }
        catch (JsonException e)
        {
            Log.Line($"Can't read the unfinished purchases: {e.Message}");
            return [];
        }
    }

    static void Save(List<Purchase> purchases)
    {
        Prefs.Set(Key, JsonSerializer.Serialize(purchases));
        Prefs.Save();
    }
}
