using net;

namespace Velmira.Tests.Cards;

/// <summary>
/// Runs the game without a window, with a logged-in player and some master data. Card IDs have the form "crd_RR_CCCC",
/// where RR is the rarity and CCCC the character.
/// </summary>
sealed class CardWorld : IDisposable
{
    public CardWorld()
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterCharacter =
            [
                .. Enumerable.Range(1, 9).Select(number => new MasterCharacter
                {
                    id = $"chr_{number:0000}", charm = number, luck_group_id = number > 7 ? "twins" : "",
                }),
            ],
            masterRarity =
            [
                new()
                {
                    rarity = 1, max_level = 10, max_luck_point = 20, base_exp = 5, sp_exp = 50, growth_type = 1,
                    price = 100, friend_point = 15, evolution_cost_rate = 2,
                },
                new()
                {
                    rarity = 7, max_level = 50, max_luck_point = 99, base_exp = 20, growth_type = 2,
                    price = 700, friend_point = 30, evolution_cost_rate = 3,
                },
            ],
            masterCard =
            [
                .. Enumerable.Range(1, 9).Select(number => CreateIdol(rarity: 1, number)),
                .. Enumerable.Range(1, 9).Select(number => CreateIdol(rarity: 7, number)),
                new() { id = "crd_01_0000", rarity = 1, card_type = CardType.LessonNote, group_id = "" },
                new() { id = "crd_07_1000", rarity = 7, card_type = 3, friend_character_id = "chr_0002" },
            ],
            masterCardLevel = [new() { growth_type = 1, level = 2, exp = 40 }],
            masterEvolution = [new() { card_id = "crd_01_0001", item1_id = "crd_01_0001", item3_id = "crd_07_0003" }],
            masterTeamName =
            [
                new() { id_type = TeamNameType.Default, name = "anyone" },
                new() { id_type = TeamNameType.TwoIdols, member1_id = "chr_0001", member2_id = "chr_0002", name = "a pair" },
                new() { id_type = TeamNameType.ThreeIdols, member1_id = "chr_0001", member2_id = "chr_0002", member3_id = "chr_0003", name = "a trio" },
            ],
        });
        Logined.Instance.IsLogined = true;
    }

    public TestHost Host { get; } = new();

    public static CharacterData Store => CharacterData.Instance;

    /// <summary>Sets the player's cards and teams. The unique IDs of the cards start at 1.</summary>
    /// <param name="teams">The unique IDs of each team's members.</param>
    public static void SetCards(string[] cards, params long[][] teams) => Store.RecvServer(new ResponseUserProfile
    {
        cards = [.. cards.Select((id, i) => new CardInfo { uid = i + 1, cardId = id, level = 1, luckPoint = 1 })],
        teams = [.. teams.Select((uids, i) => new TeamInfo { teamId = i + 1, name = "", memberUids = [.. uids] })],
        mainTeamId = 1, cardHistory = [],
    });

    public void Dispose() => Host.Dispose();

    static MasterCard CreateIdol(int rarity, int chara) => new()
    {
        id = $"crd_{rarity:00}_{chara:0000}", name = $"{chara} of {rarity}", rarity = rarity, card_type = CardType.Idol, charm = Math.Min(chara, 7),
        group_id = $"grp_{chara}", display_order = rarity, evolution_card_id = $"crd_07_{chara:0000}",
        like_point_min = 100 * rarity, like_point_max = 1000 * rarity, dorama_id = $"drm_{chara}",
        strong1_character_id = "chr_0002", strong1_value_min = 10, strong1_value_max = 20,
    };
}
