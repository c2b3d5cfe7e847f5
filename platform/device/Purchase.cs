namespace Platform;

/// <summary>Something that was paid for.</summary>
/// <param name="Receipt">Tells it from all other purchases.</param>
/// <param name="Order">What the game noted when it asked.</param>
public sealed record Purchase(string Receipt, string ProductId, string Order);
