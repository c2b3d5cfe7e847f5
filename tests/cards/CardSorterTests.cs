namespace Velmira.Tests.Cards;

public class CardSorterTests
{
    const int SortedPiece = 2, OtherPiece = 9;

    /// <summary>Idols with the IDs 1 to 4, and material cards with the IDs 5 and 6.</summary>
    static readonly CharacterCardData[] Cards =
    [
        CreateCard(1, idol: 3, rarity: 4, level: 10, luck: 5, charm: 3, pieceBonus: 10),
        CreateCard(2, idol: 1, rarity: 7, level: 10, luck: 5, charm: 1, pieceBonus: 0),
        CreateCard(3, idol: 1, rarity: 4, level: 20, luck: 5, charm: 7, pieceBonus: 30),
        CreateCard(4, idol: 1, rarity: 4, level: 5, luck: 5, charm: 4, pieceBonus: 0),
        CreateCard(5, idol: 5, rarity: 4, level: 1, luck: 1, charm: 2, pieceBonus: 0, isMaterial: true),
        CreateCard(6, idol: 2, rarity: 4, level: 1, luck: 1, charm: 0, pieceBonus: 0, isMaterial: true),
    ];

    public static TheoryData<string, IComparer<CharacterCardData>, int[]> Orders => new()
    {
        { "newest first", new CharacterBaseCompare(upper: false), [6, 5, 4, 3, 2, 1] },
        { "idol, ascending", new CharacterCharaCompare(upper: true), [3, 4, 2, 1, 6, 5] },
        { "idol, descending", new CharacterCharaCompare(upper: false), [1, 2, 4, 3, 6, 5] },
        { "level, ascending", new CharacterLevelCompare(upper: true), [6, 5, 4, 2, 1, 3] },
        { "level, descending", new CharacterLevelCompare(upper: false), [3, 1, 2, 4, 6, 5] },
        { "rarity, descending", new CharacterRareCompare(upper: false), [2, 1, 4, 3, 6, 5] },
        { "luck, ascending", new CharacterLuckCompare(upper: true), [6, 5, 3, 4, 2, 1] },
        { "charm 3, 2, 1, 7 or none, then 4", new CharacterColorCompare(upper: true, color: 3), [1, 5, 2, 3, 6, 4] },
        { "piece bonus, descending", new CharacterFriendCompare(upper: false, SortedPiece), [3, 1, 2, 4, 6, 5] },
        { "bonus for a piece that no card supports", new CharacterFriendCompare(upper: true, OtherPiece), [3, 4, 2, 1, 6, 5] },
    };

    /// <summary>
    /// Cards with the same value are sorted by idol, then by rarity and ID, in the same direction as the value. In the
    /// order by idol, material cards always come last, and always in ascending order.
    /// </summary>
    [Theory]
    [MemberData(nameof(Orders), DisableDiscoveryEnumeration = true)]
    public void Cards_are_sorted_by_a_value_and_then_by_idol(string order, IComparer<CharacterCardData> comparer, int[] expectedIds)
    {
        int[] ids = [.. Cards.Order(comparer).Select(card => (int)card.Id)];

        Assert.True(ids.SequenceEqual(expectedIds), $"Sorted by {order}: {string.Join(", ", ids)}");
    }

    static CharacterCardData CreateCard(long id, int idol, int rarity, int level, int luck, int charm, int pieceBonus, bool isMaterial = false) => new()
    {
        Id = id, CharaId = idol, RareBase = rarity, Level = level, Luck = luck, Charm = charm, SynthesisOnly = isMaterial,
        Friends = pieceBonus == 0 ? null : [new CharacterFriendData(SortedPiece, pieceBonus)],
    };
}
