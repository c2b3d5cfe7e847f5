namespace Platform;

/// <summary>A purchase that has been paid for.</summary>
/// <param name="Receipt">Unique for each purchase.</param>
/// <param name="Price">In yen. 0 in saves from before the <see cref="Purse"/>.</param>
/// <param name="Order">The text that was passed to <see cref="IStore.Buy"/>.</param>
public sealed record Purchase(string Receipt, string ProductId, int Price, string Order);
