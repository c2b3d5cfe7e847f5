using System.Text.Json;

namespace Platform;

/// <summary>A store without real payments. Players pay with the pretend money in the <see cref="Purse"/>.</summary>
sealed class DesktopStore : IStore
{
    const string Key = "store.unfinished";

    public string Notice => $"ごっこのお店です。ほんとうのお金はかかりません。\nおさいふ：{Purse.Money:N0}円（毎週月曜日に＋{Purse.WeeklyMoney}円）";

    public IReadOnlyList<Purchase> UnfinishedPurchases => Load();

    public void Refresh() => Purse.AddPocketMoney();

    public void Buy(string productId, int price, string order, Action<Purchase?> callback)
    {
        // A new week may have begun while the player was looking at the prices.
        Refresh();

        if (price > Purse.Money)
        {
            DevicePanels.ShowNotice(GetShortageText(price), () => CallbackQueue.Post(() => callback(null)));
            return;
        }

        DevicePanels.Confirm(GetQuestion(price), isConfirmed =>
        {
            Purchase? purchase = isConfirmed ? Pay(productId, price, order) : null;
            CallbackQueue.Post(() => callback(purchase));
        });
    }

    public void Finish(Purchase purchase) => Save(Load().FindAll(other => other.Receipt != purchase.Receipt));

    public void Cancel(Purchase purchase)
    {
        Purse.Money += purchase.Price;
        Finish(purchase);
    }

    static Purchase Pay(string productId, int price, string order)
    {
        var purchase = new Purchase(Guid.NewGuid().ToString("N"), productId, price, order);
        Purse.Money -= price;
        Save([.. Load(), purchase]);
        return purchase;
    }

    static string GetQuestion(int price) =>
        $"お買いものごっこです。\nほんとうのお金はかかりません。\nおさいふ：{Purse.Money:N0}円 → {Purse.Money - price:N0}円\n買いますか？";

    static string GetShortageText(int price) =>
        $"ごっこのお金が、\nあと{price - Purse.Money:N0}円たりません。\n{Purse.NextPayday:M月d日}の月曜日に、\n{Purse.WeeklyMoney}円のおこづかいがとどきます。";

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
