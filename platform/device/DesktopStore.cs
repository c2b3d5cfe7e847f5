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

    public void Buy(string productId, int price, string order, Action<Purchase?> callback)
    {
        Purse.Collect();
        int money = Purse.Money;
        bool canPay = price <= money;
        string text = canPay
            ? $"お買いものごっこです。\nほんとうのお金はかかりません。\nおさいふ：{money:N0}円 → {money - price:N0}円\n買いますか？"
            : $"おさいふ：{money:N0}円\nあと{price - money:N0}円たりません。\n{Purse.NextPayday:M月d日}の月曜日に、\n{Purse.WeeklyMoney}円のおこづかいがとどきます。";

        DevicePanels.Confirm(text, canPay, bought =>
        {
            var purchase = bought ? new Purchase(Guid.NewGuid().ToString("N"), productId, price, order) : null;
            if (purchase != null)
            {
                Purse.Money -= price;
                Save([.. Load(), purchase]);
            }

            CallbackQueue.Post(() => callback(purchase));
        });
    }

    public void Finish(Purchase purchase) => Save(Load().FindAll(other => other.Receipt != purchase.Receipt));

    public void Cancel(Purchase purchase)
    {
        Purse.Money += purchase.Price;
        Finish(purchase);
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
