using net;

namespace Velmira.Tests.Cards;

/// <summary>
/// Runs the game without a window, with a logged-in player and a small set of cards. Each idol has a normal card (N),
/// which evolves into an SR card. The digits in the card IDs are the rarity and the idol.
/// </summary>
sealed class CardWorld : IDisposable
{
    public const string Aya = "crd_01_0001", AyaSR = "crd_07_0001";
    public const string Beni = "crd_01_0002", BeniSR = "crd_07_0002";
    public const string Chie = "crd_01_0003", ChieSR = "crd_07_0003";
    public const string Dana = "crd_01_0004";
    public const string Emi = "crd_01_0005";

    /// <summary>Twins share their luck.</summary>
    public const string Twin = "crd_01_0008", OtherTwinSR = "crd_07_0009", TwinsLuckGroup = "twins";

    /// <summary>A material card, which can't join a team.</summary>
    public const string Note = "crd_01_0000";

    /// <summary>A friend ticket. When it is used on a card, the card gives a higher bonus for Beni's pieces.</summary>
    public const string BenisTicket = "crd_07_1000";

    /// <summary>A card that isn't in the master data.</summary>
    public const string UnknownCard = "crd_01_0099";

    /// <summary>An empty slot in a team.</summary>
    public const string Empty = "";

    /// <summary>Limits of the normal cards.</summary>
    public const int MaxLevel = 10, MaxLuck = 20;

    /// <summary>Luck of all cards created by <see cref="SetCards(string[], string[][])"/>.</summary>
    public const int InitialLuck = 1;

    /// <summary>Experience that a normal card needs for level 2. The table contains no other levels.</summary>
    public const int SecondLevelExp = 40;

    public const int AyaPiece = 1, BeniPiece = 2, EmiPiece = 5;

    /// <summary>Bonus for Beni's pieces that all idols give at level 1 and at their highest level, in percent.</summary>
    public const int MinBonus = 10, MaxBonus = 20;

    /// <summary>Bonus that the friend ticket adds, in percent.</summary>
    public const int TicketBonus = 30;

    public const string DefaultTeamName = "Newcomers", PairName = "Aya and Beni", TrioName = "Aya, Beni and Chie";

    public CardWorld()
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterCharacter =
            [
                .. Enumerable.Range(1, 9).Select(number => new MasterCharacter
                {
                    id = $"chr_{number:0000}", charm = number, luck_group_id = number > 7 ? TwinsLuckGroup : "",
                }),
            ],
            masterRarity =
            [
                new()
                {
                    rarity = 1, max_level = MaxLevel, max_luck_point = MaxLuck, base_exp = 5, sp_exp = 50, growth_type = 1,
                    price = 100, friend_point = 15, evolution_cost_rate = 2,
                },
                new()
                {
                    rarity = 7, max_level = 50, max_luck_point = 99, base_exp = 20, growth_type = 2,
                    price = 700, friend_point = TicketBonus, evolution_cost_rate = 3,
                },
            ],
            masterCard =
            [
                .. Enumerable.Range(1, 9).Select(number => CreateIdol(rarity: 1, number)),
                .. Enumerable.Range(1, 9).Select(number => CreateIdol(rarity: 7, number)),
                new() { id = Note, rarity = 1, card_type = CardType.LessonNote, group_id = "" },
                new() { id = BenisTicket, rarity = 7, card_type = 3, friend_character_id = "chr_0002" },
            ],
            masterCardLevel = [new() { growth_type = 1, level = 2, exp = SecondLevelExp }],
            masterEvolution = [new() { card_id = Aya, item1_id = Aya, item3_id = ChieSR }],
            masterTeamName =
            [
                new() { id_type = TeamNameType.Default, name = DefaultTeamName },
                new() { id_type = TeamNameType.TwoIdols, member1_id = "chr_0001", member2_id = "chr_0002", name = PairName },
                new() { id_type = TeamNameType.ThreeIdols, member1_id = "chr_0001", member2_id = "chr_0002", member3_id = "chr_0003", name = TrioName },
            ],
        });
        Logined.Instance.IsLogined = true;
    }

    public TestHost Host { get; } = new();

    public static CharacterData Store => CharacterData.Instance;

    public static CharacterCardData[] OwnedCards => [.. Enumerable.Range(0, Store.GetCharaCount()).Select(i => Store.GetChara(i)!)];

    /// <summary>Returns the player's first card with this ID.</summary>
    public static CharacterCardData GetCard(string id) => OwnedCards.First(card => card.CardId == id);

    /// <summary>Sets the player's cards and teams. The first member of a team is its leader.</summary>
    /// <param name="teams">The members of each team, which must be among the cards or <see cref="Empty"/>.</param>
    public static void SetCards(string[] cards, string[][] teams)
    {
        SetCards(cards, [.. teams.Select(team => Array.ConvertAll(team, GetUid))]);

        long GetUid(string id) => Array.IndexOf(cards, id) + 1;
    }

    /// <summary>Sets the player's cards and teams. The unique IDs of the cards start at 1.</summary>
    /// <param name="teams">The unique IDs of each team's members.</param>
    public static void SetCards(string[] cards, params long[][] teams) => Store.RecvServer(new ResponseUserProfile
    {
        cards = [.. cards.Select((id, i) => new CardInfo { uid = i + 1, cardId = id, level = 1, luckPoint = InitialLuck })],
        teams = [.. teams.Select((uids, i) => new TeamInfo { teamId = i + 1, name = "", memberUids = [.. uids] })],
        mainTeamId = 1, cardHistory = [],
    });

    /// <summary>Loads the objects that all screens share, such as the scene manager.</summary>
    public void LoadSharedObjects()
    {
        Scenes.Load("TestSystem");
        Host.RunFrames(2);
    }

    public void Dispose() => Host.Dispose();

    static MasterCard CreateIdol(int rarity, int chara) => new()
    {
        id = $"crd_{rarity:00}_{chara:0000}", name = $"{chara} of {rarity}", rarity = rarity, card_type = CardType.Idol, charm = Math.Min(chara, 7),
        group_id = $"grp_{chara}", display_order = rarity, evolution_card_id = $"crd_07_{chara:0000}",
        like_point_min = 100 * rarity, like_point_max = 1000 * rarity, dorama_id = $"drm_{chara}",
        strong1_character_id = "chr_0002", strong1_value_min = MinBonus, strong1_value_max = MaxBonus,
    };
}
