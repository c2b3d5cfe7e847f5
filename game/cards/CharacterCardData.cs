using net;

namespace Velmira;

/// <summary>A card. Combines the player's data for the card, such as its level, with the master data.</summary>
public class CharacterCardData
{
    public const int RARE_PLUS_MAX = 2;

    /// <summary>Icon for unknown cards and empty team slots.</summary>
    public const string UnknownIcon = "xx_yy_zz_99";

    public static float ExpBonusSame = GameSetting.SameIdolExp.Default / 100f;
    public static float ExpBonusCharm = GameSetting.SameCharmExp.Default / 100f;
    public static int PriceLesson = GameSetting.LessonPriceRate.Default;

    public string Name = "";
    public string CardId = "";
    public string LuckGroupId = "";

    /// <summary>
    /// Unique ID of the player's card, or 0 for an empty slot. Not unique if the card was created by
    /// <see cref="CharacterData.CreateNewCard"/>.
    /// </summary>
    public long Id;

    public int CharaId;

    /// <summary>Rarity, as a <see cref="RarityT"/>.</summary>
    public int Rare;

    /// <summary>Step within the rarity: 0 for normal, 1 for plus, 2 for double plus.</summary>
    public int RarePlus;

    /// <summary>Rarity including its step, as a <see cref="RaritySubT"/>.</summary>
    public int RareBase;

    public int GrowthType;
    public int Level;
    public int LevelMax;

    /// <summary>Likes (♥) at the current level.</summary>
    public int Power;

    public int PowerMax;
    public int PowerMin;
    public int Luck;
    public int LuckMax;

    /// <summary>The card's charm (its color), from 1 to 7.</summary>
    public int Charm;

    public int Price;
    public int TowerGoldPoint;
    public int EffectType;

    /// <summary>Experience gained since the last level-up.</summary>
    public int Exp;

    /// <summary>Base value for calculating the experience required for each level.</summary>
    public int ExpBase;

    /// <summary>Experience that the card gives when it is consumed in a lesson, per level of the card.</summary>
    public int ExpLesson;

    public string Skill = "";

    /// <summary>ID of the card's stage drama, which takes effect if the card leads the team.</summary>
    public string Making = "";

    /// <summary>Whether this is a material card, which can't join a team.</summary>
    public bool SynthesisOnly;

    public bool TowerExchange;

    /// <summary>Whether the player has locked the card.</summary>
    public bool Favorite;

    public bool NewFlag;
    public CharacterFriendData[]? Friends;

    /// <summary>IDs of the cards needed for the evolution.</summary>
    public string[]? EvolCards;

    public bool EvolutionOk;

    /// <summary>ID of the friend ticket attached to the card, or "".</summary>
    public string AttachCardId = "";

    /// <summary>For friend tickets, the ID of the character whose pieces get the bonus. Otherwise "".</summary>
    public string FriendCharaId = "";

    public string Profile = "";
    public string Costume = "";
    public int UniquePosX;
    public int UniquePosY;
    public float UniqueScaling = 1;
    public string PathTexIcon = "";
    public string PathTexWhole = "";
    public string PathTexCard = "";

    // Images and bonus multipliers for the special attack on the current stage. Null and 1 if there is none.
    public string? PathTexIconSp;
    public string? PathTexWholeSp;
    public string? PathTexCardSp;
    public float SpAtkFriendRate = 1;
    public float SpAtkLuckRate = 1;

    /// <summary>Index in the card list of <see cref="CharacterData"/>.</summary>
    public int ListNum;

    /// <summary>Position in the current selection, starting at 1, or 0 if the card isn't selected.</summary>
    public int SelectNum;

    /// <summary>Bit n is set if the card is in team n.</summary>
    public int DeckFlag;

    static ResponseMasterGetList? Master => WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;

    public bool IsEntryTeam(int team) => (DeckFlag & (1 << team)) != 0;

    /// <summary>Sets or clears a team's bit in <see cref="DeckFlag"/>. Clearing an unset bit would set it.</summary>
    public void SetDeckFlag(int team, bool remove)
    {
        int flag = 1 << team;
        DeckFlag = remove ? DeckFlag ^ flag : DeckFlag | flag;
    }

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
        Rare = (int)GetRarityWithoutStep(rarity);
        RarePlus = (rarity - 1) % (RARE_PLUS_MAX + 1);
    }

    /// <summary>Returns the rarity without plus signs, such as SR for SR+ and SR++.</summary>
    public static RarityT GetRarityWithoutStep(int rarity) => (RarityT)((rarity - 1) / (RARE_PLUS_MAX + 1) + 1);

    public void SetGrowType(int rarity)
    {
        if (FindMasterRarity(rarity) is { } row)
            GrowthType = row.growth_type;
    }

    public int GetPower() => GetPower(Level);

    public int GetPower(int lv) => GetPower(lv, LevelMax, PowerMin, PowerMax);

    /// <summary>
    /// Returns the experience still needed for the next level, or 0 at the maximum level. Resets <see cref="Exp"/> to 0
    /// if it exceeds what the next level requires.
    /// </summary>
    public int GetNeedExp()
    {
        if (Level >= LevelMax)
            return 0;

        int levelExp = GetNeedExp(Level + 1, GrowthType, ExpBase);
        bool isExpInvalid = Exp > levelExp;
        if (isExpInvalid)
            Exp = 0;
        return levelExp - Exp;
    }

    /// <summary>Returns the number of levels gained by adding experience, up to the maximum level.</summary>
    public int GetLevelUp(int add_exp, out int rest_exp) =>
        kx_u.Clampi(GetLevelUp(Level, GrowthType, Exp, ExpBase, add_exp, out rest_exp), 0, LevelMax - Level);

    public void AddExp(int exp)
    {
        int gainedLevels = GetLevelUp(exp, out int remainingExp);
        if (gainedLevels == 0)
        {
            Exp += exp;
            return;
        }

        Level += gainedLevels;
        Power = GetPower();
        Exp = remainingExp;
    }

    /// <summary>Returns the stats that the card would have after gaining the given number of levels.</summary>
    public void GetLevelParam(int add_lv, out int pow, out int luck, out int price)
    {
        pow = GetPower(Level + add_lv);
        luck = Luck;
        price = Price;
    }

    /// <summary>
    /// Returns the experience that this card gives when it is consumed in another card's lesson. The parameters are the
    /// character and charm of the card being trained.
    /// </summary>
    public int GetLessonExp(int chara_id, int charm) =>
        CardMath.GetLessonExp(Level, ExpLesson, chara_id == CharaId, charm == Charm, ExpBonusSame, ExpBonusCharm);

    /// <summary>Returns the lesson price per material card, in coins. It depends on this card's level.</summary>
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
        CardMath.GetLuckGain(Luck, LuckMax, GetAddLuckLesson(CharaId, LuckGroupId, materials));

    public void AddLuckLesson(CharacterCardData[] materials) => Luck += GetAddLuckLesson(materials);

    public void UpdateFriendData()
    {
        foreach (var friend in Friends ?? [])
            friend.UpdateLevel(Level, LevelMax);
    }

    public void Evolution() => Evolution(this);

    /// <summary>Makes this card the evolved form of the given card, which can be the same object.</summary>
    public void Evolution(CharacterCardData chara)
    {
        if (FindMasterCard(chara.CardId) is not { } card)
        {
            // Only the sample cards, which are used without a login, aren't in the master data.
            EvolveOffline(chara);
            return;
        }

        SetCardId(card.evolution_card_id);
        Id = chara.Id;
        Level = 1;
        Exp = 0;
        Luck = chara.Luck;
        RarePlus = chara.RarePlus + 1;

        CharacterData.RecvCharaMaster(this);
    }

    public Texture? LoadTexIcon() => LoadTexture(PathTexIconSp, PathTexIcon, static path => CommonResourceLoad.LoadTextureIcon(path));

    public Texture? LoadTexWhole() => LoadTexture(PathTexWholeSp, PathTexWhole, static path => CommonResourceLoad.LoadTextureWhole(path));

    public Texture? LoadTexCard() => LoadTexture(PathTexCardSp, PathTexCard, static path => CommonResourceLoad.LoadTextureCard(path));

    public Texture? LoadTexCardSmall() =>
        LoadTexture(PathTexCardSp, PathTexCard, static path => CommonResourceLoad.LoadTextureCardSmall(path + "_S"));

    /// <summary>Shows the card's icon. If it has none, shows the icon for unknown cards and returns false.</summary>
    public bool SetIconAtlas(Sprite sprite)
    {
        string? icon = FirstNonEmpty(PathTexIconSp, PathTexIcon);
        if (CardIcon.Instance == null)
            return false;
        bool isFound = CardIcon.Instance.SetIcon(sprite, icon ?? UnknownIcon);
        return isFound && icon != null;
    }

    public static int GetCharaId(string card_id) => CardMath.GetCharaId(card_id);

    public static int GetCharaNumber(string chara_id) => CardMath.GetCharaNumber(chara_id);

    // GetCharaNumber returns the first number of an ID. In card IDs, that is the rarity.
    public static int GetRare(string card_id) => CardMath.GetCharaNumber(card_id);

    public static int GetCardId(string card_id) => GetCharaId(card_id) + 10000 * GetRare(card_id);

    public static string GetLuckGroup(string charaId) =>
        Master?.masterCharacter?.Find(row => row.id == charaId)?.luck_group_id ?? "";

    /// <summary>Returns the experience needed to get from the previous level to level <paramref name="lv"/>.</summary>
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

    /// <summary>Loads the lesson settings from the game configuration. Ignores missing and invalid values.</summary>
    public static void UpdateMasterConfig()
    {
        ExpBonusSame = GameConfig.GetFloat(GameSetting.SameIdolExp.Name, ExpBonusSame * 100) / 100;
        ExpBonusCharm = GameConfig.GetFloat(GameSetting.SameCharmExp.Name, ExpBonusCharm * 100) / 100;
        PriceLesson = GameConfig.GetInt(GameSetting.LessonPriceRate.Name, PriceLesson);
    }

    /// <summary>
    /// Returns a number for comparing rarities. The enum values are out of order, because SPPR ranks below MR.
    /// </summary>
    public static int GetReOrderRarity(RaritySubT rarity) => CardMath.GetReOrderRarity((int)rarity);

    /// <summary>Returns a reward's name and quantity for a two-line label.</summary>
    public static string GetCardNameCR(int item_type, string card_name, int value)
    {
        const int LongNumber = 1000000;
        string count = $"×{value:N0}";
        if (item_type == ItemKind.Card)
        {
            string name = AddLineBreak(card_name);
            return value > 1 ? name + count : name;
        }

        return value >= LongNumber ? $"{card_name}\n{count}" : card_name + count;
    }

    /// <summary>
    /// Fills <paramref name="friend_list"/> with the card's piece bonuses. Includes the bonuses from the friend ticket,
    /// the card's own character and the special attack.
    /// </summary>
    public static void CalcFriendPoint(CharacterCardData chara, List<CharacterFriendData> friend_list, int myself_bonus, float sp_atk_rate)
    {
        friend_list.Clear();
        if (chara.CharaId == 0)
            return;

        foreach (var friend in chara.Friends ?? [])
            friend_list.Add(new CharacterFriendData(friend.PieceId, friend.Level));

        if (chara.AttachCardId != "")
            AddTicketBonus(chara, friend_list);
        AddOwnPieceBonus(chara.CharaId, friend_list, myself_bonus);
        if (sp_atk_rate > 1)
            ApplySpecialAttack(friend_list, sp_atk_rate);

        friend_list.Sort(new CharacterFriendsCompare(upper: true));
    }

    /// <summary>Multiplies a value by a special-attack multiplier and rounds the result down.</summary>
    internal static int ApplyMultiplier(int value, float rate)
    {
        // Prevents a product such as 29.9999, which should be 30, from being rounded down to 29.
        const float Tolerance = 0.005f;
        return (int)(value * rate + Tolerance);
    }

    internal static MasterCard? FindMasterCard(string card_id) => Master?.masterCard?.Find(row => row.id == card_id);

    internal static MasterRarity? FindMasterRarity(int rarity) => Master?.masterRarity?.Find(row => row.rarity == rarity);

    /// <summary>
    /// Adds a line break after the title in brackets. If there is no title, adds the line break after the stars, but
    /// not after a single star.
    /// </summary>
    static string AddLineBreak(string name)
    {
        if (name.Contains(']'))
            return name.Replace("]", "]\n");
        int lastStar = name.LastIndexOf('★');
        bool hasSeveralStars = lastStar > name.IndexOf('★');
        return hasSeveralStars ? name.Insert(lastStar + 1, "\n") : name;
    }

    static void AddOwnPieceBonus(int charaId, List<CharacterFriendData> bonuses, int percent)
    {
        var ownBonus = bonuses.Find(bonus => bonus.PieceId == charaId);
        if (ownBonus == null)
            bonuses.Add(new CharacterFriendData(charaId, percent));
        else
            ownBonus.Level += percent;
    }

    static void ApplySpecialAttack(List<CharacterFriendData> bonuses, float rate)
    {
        foreach (var bonus in bonuses)
        {
            bonus.Level = ApplyMultiplier(bonus.Level, rate);
            bonus.IsSpAtk = true;
        }
    }

    static void AddTicketBonus(CharacterCardData chara, List<CharacterFriendData> friend_list)
    {
        var ticket = FindMasterCard(chara.AttachCardId);
        var rarity = ticket == null ? null : FindMasterRarity(ticket.rarity);
        int piece = GetCharaNumber(ticket?.friend_character_id ?? "");

        // A ticket only raises a bonus that the card already has.
        var pieceBonus = friend_list.Find(bonus => bonus.PieceId == piece);
        if (ticket == null || rarity == null || piece == 0 || pieceBonus == null)
        {
            Log.Line($"Card {chara.CardId}: ticket {chara.AttachCardId} has no effect.");
            return;
        }

        Log.Line($"Card {chara.CardId}: ticket {ticket.id}, piece {piece}, rarity {ticket.rarity}, {rarity.friend_point} points.");
        pieceBonus.Level += rarity.friend_point;
        pieceBonus.IsBondslip = true;
    }

    /// <summary>Evolves a sample card. Raises its stats by a quarter.</summary>
    void EvolveOffline(CharacterCardData previousForm)
    {
        Id = previousForm.Id;
        CharaId = previousForm.CharaId;
        Name = previousForm.Name + "+";
        Profile = previousForm.Profile;
        Rare = previousForm.Rare;
        RarePlus = previousForm.RarePlus + 1;

        Level = 1;
        LevelMax = previousForm.LevelMax;
        LuckMax = previousForm.LuckMax;
        Power = RaiseByQuarter(previousForm.Power);
        Luck = RaiseByQuarter(previousForm.Luck);
        Price = RaiseByQuarter(previousForm.Price);

        Charm = previousForm.Charm;
        Skill = previousForm.Skill;
        Making = previousForm.Making;
        Friends = previousForm.Friends;
        PathTexCard = previousForm.PathTexCard;
        PathTexIcon = previousForm.PathTexIcon;
        PathTexWhole = previousForm.PathTexWhole;
    }

    static int RaiseByQuarter(int stat) => stat * 10 / 8;

    static string? FirstNonEmpty(string? preferred, string? fallback)
    {
        string? path = string.IsNullOrEmpty(preferred) ? fallback : preferred;
        return string.IsNullOrEmpty(path) ? null : path;
    }

    static Texture? LoadTexture(string? specialPath, string? normalPath, Func<string, Texture?> load) =>
        FirstNonEmpty(specialPath, normalPath) is { } path ? load(path) : null;
}
