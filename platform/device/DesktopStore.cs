using System.Text.Json;

namespace Platform;

/// <summary>A store without real payments. The player only has to confirm the purchase.</summary>
sealed class DesktopStore : IStore
{
    const string Key = "store.unfinished";

    public IReadOnlyList<Purchase> UnfinishedPurchases => Load();

    public void Buy(string productId, string order, Action<Purchase?> callback) =>
        DevicePanels.Confirm("お買いものごっこです。\nほんとうのお金はかかりません。\n買いますか？", bought =>
        {
            var purchase = bought ? new Purchase(Guid.NewGuid().ToString("N"), productId, order) : null;
            if (purchase != null)
                Save([.. Load(), purchase]);
            CallbackQueue.Post(() => callback(purchase));
        });

    public void Finish(Purchase purchase) => Save(Load().FindAll(other => other.Receipt != purchase.Receipt));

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
