namespace Velmira.Tests.Cards;

public class CardSorterTests
{
    /// <summary>Idols with the IDs 1 to 4, and material cards with the IDs 5 and 6.</summary>
    static readonly CharacterCardData[] Cards =
    [
        CreateCard(1, chara: 3, rare: 4, level: 10, luck: 5, charm: 3, bonus: 10),
        CreateCard(2, chara: 1, rare: 7, level: 10, luck: 5, charm: 1, bonus: 0),
        CreateCard(3, chara: 1, rare: 4, level: 20, luck: 5, charm: 7, bonus: 30),
        CreateCard(4, chara: 1, rare: 4, level: 5, luck: 5, charm: 4, bonus: 0),
        CreateCard(5, chara: 5, rare: 4, level: 1, luck: 1, charm: 2, bonus: 0, material: true),
        CreateCard(6, chara: 2, rare: 4, level: 1, luck: 1, charm: 0, bonus: 0, material: true),
    ];

    public static TheoryData<string, IComparer<CharacterCardData>, string> ComparerCases => new()
    {
        { "ID", new CharacterBaseCompare(upper: false), "654321" },
        { "level up", new CharacterLevelCompare(upper: true), "654213" },
        { "level down", new CharacterLevelCompare(upper: false), "312465" },
        { "rarity down", new CharacterRareCompare(upper: false), "214365" },
        { "luck up", new CharacterLuckCompare(upper: true), "653421" },
        { "character up", new CharacterCharaCompare(upper: true), "342165" },
        { "character down", new CharacterCharaCompare(upper: false), "124365" },
        { "color 3", new CharacterColorCompare(upper: true, color: 3), "152364" },
        { "piece down", new CharacterFriendCompare(upper: false, piece: 2), "312465" },
        { "piece without bonuses", new CharacterFriendCompare(upper: true, piece: 9), "342165" },
    };

    [Theory]
    [MemberData(nameof(ComparerCases), DisableDiscoveryEnumeration = true)]
    public void Comparers_give_a_unique_order(string name, IComparer<CharacterCardData> comparer, string expectedIds)
    {
        string ids = string.Concat(Cards.Order(comparer).Select(card => card.Id));
        Assert.True(ids == expectedIds, $"{name}: {ids}");
    }

    static CharacterCardData CreateCard(long uid, int chara, int rare, int level, int luck, int charm, int bonus, bool material = false) => new()
    {
        Id = uid, CharaId = chara, RareBase = rare, Level = level, Luck = luck, Charm = charm, SynthesisOnly = material,
        Friends = bonus == 0 ? null : [new CharacterFriendData(2, bonus)],
    };
}
