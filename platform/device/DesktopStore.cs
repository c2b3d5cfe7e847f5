namespace Platform;

/// <summary>No money is taken on a desktop: the player only confirms the purchase.</summary>
sealed class DesktopStore : IStore
{
    public void Buy(string productId, Action<bool> done) =>
        DevicePanels.Ask("この商品を購入しますか？\n（お金はかかりません）", bought => Answers.Post(() => done(bought)));
}
