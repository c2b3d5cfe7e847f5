namespace Velmira;

/// <summary>
/// One of the mascots in a collection event. Each has an ornament on the event's tree. The player finds its parts on
/// the puzzle board.
/// </summary>
public sealed class OrnamentMascot(string name, PazzleItem.ItemType pieceType)
{
    public static readonly OrnamentMascot[] All =
    [
        new("Mofu", PazzleItem.ItemType.MOFU),
        new("Usagi", PazzleItem.ItemType.USAGI),
        new("Hiyoko", PazzleItem.ItemType.HIYOKO),
        new("Neko", PazzleItem.ItemType.NEKO),
        new("Ham", PazzleItem.ItemType.HAM),
    ];

    public PazzleItem.ItemType PieceType { get; } = pieceType;

    /// <summary>Item ID of the ornament piece in the master data.</summary>
    public string ItemId { get; } = "omt_" + name.ToLowerInvariant();

    public string PieceSprite { get; } = "piece_" + name.ToLowerInvariant();

    public string CompletedSprite { get; } = name + "_Ornament";

    public string IncompleteSprite { get; } = name + "_Ornament_Off";

    /// <summary>Returns null if the item isn't an ornament piece.</summary>
    public static OrnamentMascot? Find(string? itemId) => Array.Find(All, mascot => mascot.ItemId == itemId);

    /// <inheritdoc cref="Find(string?)"/>
    public static OrnamentMascot? Find(PazzleItem.ItemType pieceType) => Array.Find(All, mascot => mascot.PieceType == pieceType);
}
