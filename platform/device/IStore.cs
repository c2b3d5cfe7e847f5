namespace Platform;

/// <summary>The platform's store, where players buy things for the game.</summary>
public interface IStore
{
    /// <summary>
    /// What players should know when they look at the prices, such as the money that they have left. Up to two lines.
    /// </summary>
    string Notice { get; }

    /// <summary>
    /// Purchases that have been paid for but not yet credited to the player. They may be from an earlier session.
    /// </summary>
    IReadOnlyList<Purchase> UnfinishedPurchases { get; }

    /// <summary>Updates the player's money. Call this at each login and before showing prices.</summary>
    void Refresh();

    /// <summary>Starts a purchase.</summary>
    /// <param name="price">The price that the game shows, in yen.</param>
    /// <param name="order">Any text. It is stored in <see cref="Purchase.Order"/>.</param>
    /// <param name="callback">Receives the unfinished purchase, or null if the player canceled.</param>
    void Buy(string productId, int price, string order, Action<Purchase?> callback);

    /// <summary>
    /// Removes a purchase from <see cref="UnfinishedPurchases"/>. Call this after crediting it to the player.
    /// </summary>
    void Finish(Purchase purchase);

    /// <summary>
    /// Removes a purchase from <see cref="UnfinishedPurchases"/> and pays the money back. Call this if the player can't
    /// get the product any more.
    /// </summary>
    void Cancel(Purchase purchase);
}
