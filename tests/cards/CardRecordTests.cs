using net;
using static Velmira.Tests.Cards.CardWorld;

namespace Velmira.Tests.Cards;

public sealed class CardRecordTests : IDisposable
{
    /// <summary>Bonus for the pieces of the card's own idol, in percent.</summary>
    const int OwnPieceBonus = 50;

    const int AyasLuck = 5, OtherTwinsLuck = 6;

    readonly CardWorld world = new();

    public void Dispose() => world.Dispose();

    [Fact]
    public void Idol_gets_its_properties_from_the_master_data()
    {
        const int OtherTwin = 9;
        MasterCard master = CharacterCardData.FindMasterCard(OtherTwinSR)!;
        MasterRarity rarity = GetMasterRarity(OtherTwinSR);

        var card = CreateCard(OtherTwinSR, level: rarity.max_level);

        Assert.Equal(OtherTwin, card.CharaId);
        Assert.Equal(TwinsLuckGroup, card.LuckGroupId);
        Assert.Equal((int)RarityT.SR, card.Rare);
        Assert.Equal(rarity.max_level, card.LevelMax);
        Assert.Equal(rarity.max_luck_point, card.LuckMax);
        Assert.Equal(rarity.price, card.Price);
        Assert.Equal(rarity.base_exp, card.ExpLesson);
        Assert.Equal(master.like_point_max, card.Power);
        Assert.Equal((BeniPiece, MaxBonus), (card.Friends![0].PieceId, card.Friends[0].Level));
        Assert.False(card.SynthesisOnly);
        Assert.False(card.EvolutionOk);
    }

    [Fact]
    public void Note_is_a_material_card_with_special_experience()
    {
        var note = CreateCard(Note);

        Assert.True(note.SynthesisOnly);
        Assert.Equal(GetMasterRarity(Note).sp_exp, note.ExpLesson);
    }

    [Fact]
    public void Data_of_a_card_missing_in_the_master_data_is_rejected()
    {
        var card = CreateCard(Aya);
        long uid = card.Id;

        bool isAccepted = CharacterData.RecvChara(card, new CardInfo { uid = uid + 1, cardId = UnknownCard });

        Assert.False(isAccepted);
        Assert.Equal((uid, Aya), (card.Id, card.CardId));
    }

    [Theory]
    [InlineData(RaritySubT.N, RarityT.N, 0)]
    [InlineData(RaritySubT.SR_PP, RarityT.SR, 2)]
    [InlineData(RaritySubT.MR_P, RarityT.MR, 1)]
    [InlineData(RaritySubT.SPPR_PP, RarityT.SPPR, 2)]
    [InlineData(RaritySubT.GOD_PP, RarityT.GOD, 2)]
    public void Rarity_is_split_into_its_name_and_its_plus_signs(RaritySubT rarity, RarityT expectedName, int expectedPlusSigns)
    {
        var card = new CharacterCardData();

        card.SetRarity((int)rarity);

        Assert.Equal(expectedName, (RarityT)card.Rare);
        Assert.Equal(expectedPlusSigns, card.RarePlus);
    }

    /// <summary>The enum lists MR before SPPR, but MR is the higher rarity, so they swap their ranks.</summary>
    [Theory]
    [InlineData(RaritySubT.N, 1)]
    [InlineData(RaritySubT.SR_PP, 9)]
    [InlineData(RaritySubT.SPPR_PP, 18)] // the number of MR_PP in the enum
    [InlineData(RaritySubT.MR_P, 20)] // the number of SPPR_P in the enum
    [InlineData(RaritySubT.GOD_PP, 27)]
    public void Rarities_are_ranked_in_the_order_of_the_enum_except_for_MR_and_SPPR(RaritySubT rarity, int expectedRank) =>
        Assert.Equal(expectedRank, CharacterCardData.GetReOrderRarity(rarity));

    [Fact]
    public void Next_level_needs_the_experience_in_the_table() => Assert.Equal(SecondLevelExp, CreateCard(Aya).GetNeedExp());

    [Fact]
    public void Card_at_the_maximum_level_needs_no_experience() => Assert.Equal(0, CreateCard(Aya, MaxLevel).GetNeedExp());

    [Fact]
    public void Without_a_table_each_level_needs_half_the_base_experience_more()
    {
        // The table is only used after a login.
        Logined.Instance.IsLogined = false;

        int[] levels = [2, 3, 4, 5];
        Assert.Equal([100, 150, 200, 250], levels.Select(level => CharacterCardData.GetNeedExp(level, growth_type: 1, base_exp: 100)));
    }

    [Fact]
    public void Experience_that_is_not_enough_for_another_level_remains()
    {
        const int Rest = 6;
        var card = CreateCard(Aya);

        int gainedLevels = card.GetLevelUp(SecondLevelExp + Rest, out int remainingExp);

        Assert.Equal(1, gainedLevels);
        Assert.Equal(Rest, remainingExp);
    }

    [Fact]
    public void Card_cannot_exceed_the_maximum_level()
    {
        const int MoreThanEnoughExp = 100_000;
        var card = CreateCard(Aya);

        int gainedLevels = card.GetLevelUp(MoreThanEnoughExp, out _);

        Assert.Equal(MaxLevel, card.Level + gainedLevels);
    }

    [Fact]
    public void Invalid_experience_is_reset()
    {
        var card = CreateCard(Aya);
        // With this much experience, the card should already have the second level.
        card.Exp = SecondLevelExp + 1;

        // This also resets the card's experience if it is invalid.
        int neededExp = card.GetNeedExp();

        Assert.Equal(0, card.Exp);
        Assert.Equal(SecondLevelExp, neededExp);
    }

    [Theory]
    [InlineData(Aya, InitialLuck, AyasLuck)]
    [InlineData(Twin, InitialLuck, OtherTwinsLuck)]
    [InlineData(Twin, MaxLuck - 2, 2)]
    [InlineData(Twin, MaxLuck + 10, 0)]
    public void Lesson_adds_the_luck_of_the_same_idol_or_her_twin_up_to_the_maximum(string id, int luck, int expectedGain)
    {
        var card = CreateCard(id, luck: luck);
        CharacterCardData[] materials =
            [CreateCard(Aya, luck: AyasLuck), CreateCard(OtherTwinSR, luck: OtherTwinsLuck), CreateCard(Chie, luck: 7)];

        Assert.Equal(expectedGain, card.GetAddLuckLesson(materials));
    }

    [Fact]
    public void Evolution_price_depends_on_the_rarity_of_each_material()
    {
        const int PricePerRate = 1000;
        // Aya's evolution needs these cards according to the master data.
        string[] materials = [Aya, ChieSR];
        int totalRate = materials.Sum(id => GetMasterRarity(id).evolution_cost_rate);

        var card = CreateCard(Aya);

        Assert.Equal(materials, card.EvolCards!);
        Assert.Equal(totalRate * PricePerRate, card.GetEvolutionPrice());
    }

    [Fact]
    public void Evolution_changes_the_card_and_resets_its_level()
    {
        var card = CreateCard(Aya, MaxLevel);

        card.Evolution();

        Assert.Equal(AyaSR, card.CardId);
        Assert.Equal((1, 0), (card.Level, card.Exp));
        Assert.Equal(CharacterCardData.FindMasterCard(AyaSR)!.like_point_min, card.Power);
        Assert.Equal((int)RaritySubT.SR, card.RareBase);
        Assert.Equal(GetMasterRarity(AyaSR).max_level, card.LevelMax);
        Assert.False(card.EvolutionOk);
    }

    [Fact]
    public void Evolution_keeps_luck_lock_ticket_and_teams()
    {
        const int Luck = 4, Teams = 0b10;
        var card = CreateCard(Aya, MaxLevel, Luck);
        long uid = card.Id;
        card.Favorite = true;
        card.AttachCardId = BenisTicket;
        card.DeckFlag = Teams;

        card.Evolution();

        Assert.Equal(uid, card.Id);
        Assert.Equal(Luck, card.Luck);
        Assert.True(card.Favorite);
        Assert.Equal(BenisTicket, card.AttachCardId);
        Assert.Equal(Teams, card.DeckFlag);
    }

    /// <summary>According to the master data, all idols give a small bonus for Beni's pieces.</summary>
    [Fact]
    public void Idol_gives_an_additional_bonus_for_her_own_pieces()
    {
        AssertPieceBonuses(GetPieceBonuses(Emi), new(BeniPiece, MinBonus), new(EmiPiece, OwnPieceBonus));
        AssertPieceBonuses(GetPieceBonuses(Beni), new CharacterFriendData(BeniPiece, MinBonus + OwnPieceBonus));
    }

    [Fact]
    public void Friend_ticket_raises_only_the_bonus_for_its_idol()
    {
        var bonuses = GetPieceBonuses(Emi, BenisTicket);

        AssertPieceBonuses(bonuses, new(BeniPiece, MinBonus + TicketBonus) { IsBondslip = true }, new(EmiPiece, OwnPieceBonus));
    }

    [Fact]
    public void Card_that_is_not_a_friend_ticket_raises_no_bonus()
    {
        var bonuses = GetPieceBonuses(Emi, ticket: Aya);

        AssertPieceBonuses(bonuses, new(BeniPiece, MinBonus), new(EmiPiece, OwnPieceBonus));
    }

    [Fact]
    public void Special_attack_multiplies_all_bonuses()
    {
        const float Rate = 1.5f;

        var bonuses = GetPieceBonuses(Aya, BenisTicket, Rate);

        AssertPieceBonuses(
            bonuses,
            new(AyaPiece, (int)(OwnPieceBonus * Rate)) { IsSpAtk = true },
            new(BeniPiece, (int)((MinBonus + TicketBonus) * Rate)) { IsSpAtk = true, IsBondslip = true });
    }

    [Fact]
    public void Empty_slot_gives_no_bonuses()
    {
        // The game reuses the list, so it still contains the bonus of another card.
        var bonuses = new List<CharacterFriendData> { new(BeniPiece, MinBonus) };

        CharacterCardData.CalcFriendPoint(new CharacterCardData(), bonuses, OwnPieceBonus, sp_atk_rate: 1);

        Assert.Empty(bonuses);
    }

    /// <summary>The line breaks after a title in brackets or several stars, and before a count of a million.</summary>
    [Theory]
    [InlineData(ItemKind.Card, "[けいこ着]ほのみ", 1, "[けいこ着]\nほのみ")]
    [InlineData(ItemKind.Card, "★ほのみ", 1, "★ほのみ")]
    [InlineData(ItemKind.Card, "★★★ほのみ", 1, "★★★\nほのみ")]
    [InlineData(ItemKind.Card, "きらめきノート", 10, "きらめきノート×10")]
    [InlineData(ItemKind.Item, "コイン", 999999, "コイン×999,999")]
    [InlineData(ItemKind.Item, "コイン", 1000000, "コイン\n×1,000,000")]
    public void Long_reward_names_break_into_two_lines(int type, string name, int count, string expected) =>
        Assert.Equal(expected, CharacterCardData.GetCardNameCR(type, name, count));

    static MasterRarity GetMasterRarity(string id) =>
        CharacterCardData.FindMasterRarity(CharacterCardData.FindMasterCard(id)!.rarity)!;

    static CharacterCardData CreateCard(string id, int level = 1, int luck = InitialLuck)
    {
        var card = new CharacterCardData();
        Assert.True(Store.OverrideCard(card, new CardInfo { uid = 1, cardId = id, level = level, luckPoint = luck }));
        return card;
    }

    static List<CharacterFriendData> GetPieceBonuses(string id, string ticket = "", float specialAttackRate = 1)
    {
        var card = CreateCard(id);
        card.AttachCardId = ticket;
        // The game reuses the list, so it still contains the bonus of another card.
        var bonuses = new List<CharacterFriendData> { new(piece: 9, level: 9) };
        CharacterCardData.CalcFriendPoint(card, bonuses, OwnPieceBonus, specialAttackRate);
        return bonuses;
    }

    static void AssertPieceBonuses(List<CharacterFriendData> bonuses, params CharacterFriendData[] expected)
    {
        Assert.Equal(expected.Select(GetValues), bonuses.Select(GetValues));

        static (int Piece, int Percent, bool HasTicket, bool HasSpecialAttack) GetValues(CharacterFriendData bonus) =>
            (bonus.PieceId, bonus.Level, bonus.IsBondslip, bonus.IsSpAtk);
    }
}
