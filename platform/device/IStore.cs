namespace Platform;

/// <summary>The platform's store for purchases with real money.</summary>
public interface IStore
{
    /// <summary>
    /// Purchases that are paid for, but not yet credited to the player. They may be from an earlier session.
    /// </summary>
    IReadOnlyList<Purchase> Unfinished { get; }

    /// <summary>Starts a purchase.</summary>
    /// <param name="order">Any text. It is returned with the purchase.</param>
    /// <param name="callback">Gets the unfinished purchase, or null if the player canceled.</param>
    void Buy(string productId, string order, Action<Purchase?> callback);

    /// <summary>Called after the purchase has been credited to the player.</summary>
    void Finish(Purchase purchase);
}
