namespace Platform;

/// <summary>The shop that takes real money.</summary>
public interface IStore
{
    /// <summary>Paid for, maybe in an earlier run, but not handed over yet.</summary>
    IReadOnlyList<Purchase> Unfinished { get; }

    /// <param name="order">Comes back with the purchase.</param>
    /// <param name="callback">Gets the purchase, which is unfinished from now on; null when the player turned back.</param>
    void Buy(string productId, string order, Action<Purchase?> callback);

    /// <summary>The player has got what was paid for.</summary>
    void Finish(Purchase purchase);
}
