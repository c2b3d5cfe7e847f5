using net;

namespace Velmira;

/// <summary>One card: the server's record of it joined with the master rows of its card, rarity and evolution.</summary>
public class CharacterCardData
{
    public const int RARE_PLUS_MAX = 2;

    /// <summary>The icon of a card that nobody knows, and of an empty team slot.</summary>
    public const string UnknownIcon = "xx_yy_zz_99";

    public static float ExpBonusSame = 1.5f;
    public static float ExpBonusCharm = 1.5f;
    public static int PriceLesson = 100;

    public string Name = "";
    public string CardId = "";
    public string LuckGroupId = "";

    /// <summary>The card's unique id; 0 marks no card.</summary>
    public long Id;

    /// <summary>Character number.</summary>
    public int CharaId;

    /// <summary>A <see cref="RarityT"/>.</summary>
    public int Rare;

    public int RarePlus;

    /// <summary>A <see cref="RaritySubT"/>.</summary>
    public int RareBase;

    public int GrowthType;
    public int Level;
    public int LevelMax;

    /// <summary>Like points at the present level.</summary>
    public int Power;

    public int PowerMax;
    public int PowerMin;
    public int Luck;
    public int LuckMax;

    /// <summary>Charm colour 1 to 7.</summary>
    public int Charm;

    public int Price;
    public int TowerGoldPoint;
    public int EffectType;

    /// <summary>Experience gathered inside the present level.</summary>
    public int Exp;

    public int ExpBase;

    /// <summary>Experience for each level that the card gives as material.</summary>
    public int ExpLesson;

    public string Skill = "";

    /// <summary>The stage-drama skill.</summary>
    public string Making = "";

    /// <summary>A material card: it never joins a team.</summary>
    public bool SynthesisOnly;

    public bool TowerExchange;

    /// <summary>Locked by the player.</summary>
    public bool Favorite;

    public bool NewFlag;
    public CharacterFriendData[]? Friends;

    /// <summary>Ids of the cards that the evolution needs.</summary>
    public string[]? EvolCards;

    public bool EvolutionOk;

    /// <summary>The friend ticket that the card carries.</summary>
    public string AttachCardId = "";

    /// <summary>Set when this card is itself a friend ticket.</summary>
    public string FriendCharaId = "";

    public string Profile = "";
    public string Costume = "";
    public int UniquePosX;
    public int UniquePosY;
    public float UniqueScaling = 1;
    public string PathTexIcon = "";
    public string PathTexWhole = "";
    public string PathTexCard = "";

    // Pictures and rates of the stage's special attack; empty and 1 outside such a stage.
    public string? PathTexIconSp;
    public string? PathTexWholeSp;
    public string? PathTexCardSp;
    public float SpAtkFriendRate = 1;
    public float SpAtkLuckRate = 1;

    /// <summary>Index in the store's list.</summary>
    public int ListNum;

    /// <summary>Number in a multi-selection of the grid, 0 when not selected.</summary>
    public int SelectNum;

    /// <summary>Bit n is set while the card sits in team n.</summary>
    public int DeckFlag;

    static ResponseMasterGetList? Master => WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;

    public bool IsEntryTeam(int team) => (DeckFlag & 1 << team) != 0;

    public void SetDeckFlag(int team, bool remove) => DeckFlag = remove ? DeckFlag ^ 1 << team : DeckFlag | 1 << team;

    public void SetCardId(string card_id)
    {
        CardId = card_id ?? "";
        CharaId = GetCharaId(CardId);
        LuckGroupId = GetLuckGroup(GetCharaId());
    }

    public string GetCharaId() => $"chr_{CharaId:0000}";

    public void SetRarity(int rarity)
    {
        RareBase = rarity;
        Rare = (int)GetRarityT(rarity);
        RarePlus = (rarity - 1) % (RARE_PLUS_MAX + 1);
    }

    /// <summary>The class of a rarity step.</summary>
    public static RarityT GetRarityT(int rarity) => (RarityT)((rarity - 1) / (RARE_PLUS_MAX + 1) + 1);

    public void SetGrowType(int rarity)
    {
        if (FindMasterRarity(rarity) is { } row)
            GrowthType = row.growth_type;
    }

    public int GetPower() => GetPower(Level);

    public int GetPower(int lv) => GetPower(lv, LevelMax, PowerMin, PowerMax);

    /// <summary>Experience still needed for the next level.</summary>
    public int GetNeedExp()
    {
        if (Level >= LevelMax)
            return 0;
        int need = GetNeedExp(Level + 1, GrowthType, ExpBase);
        if (need < Exp)
            Exp = 0;
        return need - Exp;
    }

    /// <summary>Levels gained by adding experience, up to the level cap.</summary>
    public int GetLevelUp(int add_exp, out int rest_exp) =>
        kx_u.Clampi(GetLevelUp(Level, GrowthType, Exp, ExpBase, add_exp, out rest_exp), 0, LevelMax - Level);

    public void AddExp(int exp)
    {
        int levels = GetLevelUp(exp, out int rest);
        if (levels == 0)
        {
            Exp += exp;
            return;
        }
        Power = GetPower(Level + levels);
        Level += levels;
        Exp = rest;
    }

    /// <summary>What the card would be worth some levels higher.</summary>
    public void GetLevelParam(int add_lv, out int pow, out int luck, out int price) =>
        (pow, luck, price) = (GetPower(Level + add_lv), Luck, Price);

    /// <summary>Experience that this card gives as material to a card of that character and charm.</summary>
    public int GetLessonExp(int chara_id, int charm) =>
        CardMath.GetLessonExp(Level, ExpLesson, chara_id == CharaId, charm == Charm, ExpBonusSame, ExpBonusCharm);

    /// <summary>Coins for each material of a lesson of this card.</summary>
    public int GetLessonPrice() => CardMath.GetLessonPrice(Level, PriceLesson);

    public int GetEvolutionPrice()
    {
        int price = 0;
        foreach (string id in EvolCards ?? [])
        {
            if (FindMasterCard(id) is { } card && FindMasterRarity(card.rarity) is { } rarity)
                price += CardMath.GetEvolutionPrice(rarity.evolution_cost_rate);
        }
        return price;
    }

    public int GetAddLuckLesson(CharacterCardData[] materials) =>
        CardMath.GetAddLuck(Luck, LuckMax, GetAddLuckLesson(CharaId, LuckGroupId, materials));

    public void AddLuckLesson(CharacterCardData[] materials) => Luck += GetAddLuckLesson(materials);

    public void UpdateFriendData()
    {
        foreach (var friend in Friends ?? [])
            friend.UpdateLevel(Level, LevelMax);
    }

    public void Evolution() => Evolution(this);

    /// <summary>Turns this record into the evolved form of another, or of itself.</summary>
    public void Evolution(CharacterCardData chara)
    {
        if (FindMasterCard(chara.CardId) is { } card)
        {
            SetCardId(card.evolution_card_id);
            (Id, Level, Exp, Luck, RarePlus) = (chara.Id, 1, 0, chara.Luck, chara.RarePlus + 1);
            CharacterData.RecvCharaMaster(this);
            return;
        }
        Level = 1;
        (LevelMax, LuckMax, Rare, Profile) = (chara.LevelMax, chara.LuckMax, chara.Rare, chara.Profile);
        (Id, CharaId, Charm, Skill, Making, Friends) = (chara.Id, chara.CharaId, chara.Charm, chara.Skill, chara.Making, chara.Friends);
        (PathTexCard, PathTexIcon, PathTexWhole) = (chara.PathTexCard, chara.PathTexIcon, chara.PathTexWhole);
        Name = chara.Name + "+";
        (Power, Luck, Price) = (chara.Power * 10 / 8, chara.Luck * 10 / 8, chara.Price * 10 / 8);
        RarePlus = chara.RarePlus + 1;
    }

    public Texture? LoadTexIcon() => LoadTexture(PathTexIconSp, PathTexIcon, static path => CommonResourceLoad.LoadTextureIcon(path));

    public Texture? LoadTexWhole() => LoadTexture(PathTexWholeSp, PathTexWhole, static path => CommonResourceLoad.LoadTextureWhole(path));

    public Texture? LoadTexCard() => LoadTexture(PathTexCardSp, PathTexCard, static path => CommonResourceLoad.LoadTextureCard(path));

    public Texture? LoadTexCardSmall() =>
        LoadTexture(PathTexCardSp, PathTexCard, static path => CommonResourceLoad.LoadTextureCardSmall(path + "_S"));

    /// <summary>Shows the card's icon on a sprite; the unknown icon, and false, when it has none.</summary>
    public bool SetIconAtlas(Sprite sprite)
    {
        string? icon = FirstNonEmpty(PathTexIconSp, PathTexIcon);
        bool isFound = CardIcon.Instance != null && CardIcon.Instance.SetIcon(sprite, icon ?? UnknownIcon);
        return isFound && icon != null;
    }

    public static int GetCharaId(string card_id) => CardMath.GetCharaId(card_id);

    public static int GetCharaNumber(string chara_id) => CardMath.GetCharaNumber(chara_id);

    // The rarity stands where a character id has its number.
    public static int GetRare(string card_id) => CardMath.GetCharaNumber(card_id);

    public static int GetCardId(string card_id) => GetCharaId(card_id) + 10000 * GetRare(card_id);

    public static string GetLuckGroup(string charaId) =>
        Master?.masterCharacter?.Find(row => row.id == charaId)?.luck_group_id ?? "";

    /// <summary>Experience from level <paramref name="lv"/> − 1 to <paramref name="lv"/>.</summary>
    public static int GetNeedExp(int lv, int growth_type, int base_exp)
    {
        if (Logined.Instance != null && Logined.Instance.IsLogined)
        {
            foreach (var row in Master?.masterCardLevel ?? [])
            {
                if (row.growth_type == growth_type && row.level == lv)
                    return row.exp;
            }
        }
        return CardMath.GetNeedExp(lv, base_exp);
    }

    public static int GetNeedExpTotal(int lv, int growth_type, int base_exp)
    {
        int total = 0;
        for (int i = 2; i <= lv; i++)
            total += GetNeedExp(i, growth_type, base_exp);
        return total;
    }

    public static int GetLevelUp(int lv, int growth_type, int exp, int base_exp, int add_exp, out int rest_exp) =>
        CardMath.GetLevelUp(lv, exp, add_exp, next => GetNeedExp(next, growth_type, base_exp), out rest_exp);

    public static int GetPower(int lv, int lv_max, int min, int max) => CardMath.GetPower(lv, lv_max, min, max);

    public static int GetFriendLevel(int lv, int lv_max, int min, int max) => CardMath.GetPower(lv, lv_max, min, max);

    public static int GetLessonExpSuccess(int exp, int success) => CardMath.GetLessonExpSuccess(exp, success);

    public static int GetAddLuckLesson(int chara_id, string luck_group, CharacterCardData[] materials) =>
        materials.Where(m => CardMath.AddsLuck(chara_id, luck_group, m.CharaId, m.LuckGroupId)).Sum(m => m.Luck);

    /// <summary>Takes the lesson settings from the game configuration; what is missing or no number stays.</summary>
    public static void UpdateMasterConfig()
    {
        ExpBonusSame = GameConfig.GetFloat("lesson_same_bonus", ExpBonusSame * 100) / 100;
        ExpBonusCharm = GameConfig.GetFloat("lesson_charm_bonus", ExpBonusCharm * 100) / 100;
        PriceLesson = GameConfig.GetInt("lesson_cost_rate", PriceLesson);
    }

    /// <summary>The rarity step in ranking order.</summary>
    public static int GetReOrderRarity(RaritySubT rarity) => CardMath.GetReOrderRarity((int)rarity);

    /// <summary>A reward's name, broken for a label of two lines.</summary>
    public static string GetCardNameCR(int item_type, string card_name, int value)
    {
        if (item_type != ItemKind.Card)
            return card_name + (value >= 1000000 ? "\n" : "") + $"×{value:N0}";
        string several = value > 1 ? $"×{value:N0}" : "";
        if (card_name.Contains(']'))
            return card_name.Replace("]", "]\n") + several;
        int last = card_name.LastIndexOf('★');
        return (last > card_name.IndexOf('★') ? card_name.Insert(last + 1, "\n") : card_name) + several;
    }

    /// <summary>Fills the list with the card's effective piece bonuses: own levels, ticket, own character, special attack.</summary>
    public static void CalcFriendPoint(CharacterCardData chara, List<CharacterFriendData> friend_list, int myself_bonus, float sp_atk_rate)
    {
        friend_list.Clear();
        if (chara.CharaId == 0)
            return;
        foreach (var friend in chara.Friends ?? [])
            friend_list.Add(new CharacterFriendData(friend.PieceId, friend.Level));
        if (chara.AttachCardId != "")
            AddTicketBonus(chara, friend_list);
        var ownBonus = friend_list.Find(f => f.PieceId == chara.CharaId);
        if (ownBonus == null)
            friend_list.Add(new CharacterFriendData(chara.CharaId, myself_bonus));
        else
            ownBonus.Level += myself_bonus;
        if (sp_atk_rate > 1)
        {
            foreach (var friend in friend_list)
            {
                friend.Level = (int)(friend.Level * sp_atk_rate + 0.005f);
                friend.IsSpAtk = true;
            }
        }
        friend_list.Sort(new CharacterFriendsCompare(true));
    }

    internal static MasterCard? FindMasterCard(string card_id) => Master?.masterCard?.Find(row => row.id == card_id);

    internal static MasterRarity? FindMasterRarity(int rarity) => Master?.masterRarity?.Find(row => row.rarity == rarity);

    static void AddTicketBonus(CharacterCardData chara, List<CharacterFriendData> friend_list)
    {
        var ticket = FindMasterCard(chara.AttachCardId);
        int piece = GetCharaNumber(ticket?.friend_character_id ?? "");
        var friend = piece == 0 ? null : friend_list.Find(f => f.PieceId == piece);
        var rarity = ticket == null ? null : FindMasterRarity(ticket.rarity);
        if (friend == null || rarity == null)
        {
            Log.Line($"Card {chara.CardId}: ticket {chara.AttachCardId} has no effect.");
            return;
        }
        Log.Line($"Card {chara.CardId}: ticket {ticket!.id}, piece {piece}, rarity {ticket.rarity}, {rarity.friend_point} points.");
        friend.Level += rarity.friend_point;
        friend.IsBondslip = true;
    }

    static string? FirstNonEmpty(string? preferred, string? fallback) =>
        !string.IsNullOrEmpty(preferred) ? preferred : !string.IsNullOrEmpty(fallback) ? fallback : null;

    static Texture? LoadTexture(string? specialPath, string? normalPath, Func<string, Texture?> load) =>
        FirstNonEmpty(specialPath, normalPath) is { } path ? load(path) : null;
}
