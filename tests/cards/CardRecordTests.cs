using net;
using static Velmira.Tests.Cards.CardWorld;

namespace Velmira.Tests.Cards;

public sealed class CardRecordTests : IDisposable
{
    /// <summary>Bonus for the pieces of the card's own idol, in percent.</summary>
    const int OwnPieceBonus = 50;

    readonly CardWorld world = new();

    public void Dispose() => world.Dispose();

    [Fact]
    public void Card_combines_the_servers_data_and_the_master_data()
    {
        MasterCard master = CharacterCardData.FindMasterCard(OtherTwinSR)!;
        MasterRarity rarity = GetMasterRarity(OtherTwinSR);

        var card = CreateCard(OtherTwinSR, level: rarity.max_level);

        Assert.Equal(9, card.CharaId);
        Assert.Equal("twins", card.LuckGroupId);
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
    public void Note_is_a_material_card_with_its_own_experience()
    {
        var note = CreateCard(Note);

        Assert.True(note.SynthesisOnly);
        Assert.Equal(GetMasterRarity(Note).sp_exp, note.ExpLesson);
    }

    [Fact]
    public void Card_missing_in_the_master_data_is_ignored()
    {
        var card = CreateCard(Aya);
        long uid = card.Id;

        Assert.False(CharacterData.RecvChara(card, new CardInfo { uid = uid + 1, cardId = UnknownCard }));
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

    [Theory]
    [InlineData(RaritySubT.N, 1)]
    [InlineData(RaritySubT.SR_PP, 9)]
    [InlineData(RaritySubT.SPPR_PP, 18)]
    [InlineData(RaritySubT.MR_P, 20)]
    [InlineData(RaritySubT.GOD_PP, 27)]
    public void SPPR_ranks_below_MR(RaritySubT rarity, int expectedRank) =>
        Assert.Equal(expectedRank, CharacterCardData.GetReOrderRarity(rarity));

    [Fact]
    public void Card_needs_the_experience_from_the_table_until_it_has_the_highest_level()
    {
        Assert.Equal(SecondLevelExp, CreateCard(Aya).GetNeedExp());
        Assert.Equal(0, CreateCard(Aya, MaxLevel).GetNeedExp());
    }

    [Fact]
    public void Without_a_table_each_level_needs_half_the_base_experience_more()
    {
        Logined.Instance.IsLogined = false;

        int[] levels = [2, 3, 4, 5];
        Assert.Equal([100, 150, 200, 250], levels.Select(level => CharacterCardData.GetNeedExp(level, growth_type: 1, base_exp: 100)));
    }

    [Fact]
    public void Experience_raises_the_level_and_the_rest_is_kept()
    {
        // Not enough for level 3
        const int Rest = 6;
        var card = CreateCard(Aya);

        Assert.Equal(1, card.GetLevelUp(SecondLevelExp + Rest, out int remainingExp));
        Assert.Equal(Rest, remainingExp);
        Assert.Equal(MaxLevel - card.Level, card.GetLevelUp(100_000, out _));
    }

    [Fact]
    public void Experience_above_the_next_level_is_invalid_and_reset()
    {
        var card = CreateCard(Aya);
        card.Exp = SecondLevelExp + 1;

        Assert.Equal(SecondLevelExp, card.GetNeedExp());
        Assert.Equal(0, card.Exp);
    }

    [Theory]
    [InlineData(Aya, 1, 5)]
    [InlineData(Twin, 1, 6)]
    [InlineData(Twin, MaxLuck - 2, 2)]
    [InlineData(Twin, MaxLuck + 10, 0)]
    public void Lesson_adds_the_luck_of_the_same_idol_or_her_twin_up_to_the_maximum(string id, int luck, int expectedGain)
    {
        var card = CreateCard(id, luck: luck);
        CharacterCardData[] materials = [CreateCard(Aya, luck: 5), CreateCard(OtherTwinSR, luck: 6), CreateCard(Chie, luck: 7)];

        Assert.Equal(expectedGain, card.GetAddLuckLesson(materials));
    }

    [Fact]
    public void Evolution_price_depends_on_the_rarity_of_each_material()
    {
        var card = CreateCard(Aya);

        Assert.Equal([Aya, ChieSR], card.EvolCards!);
        int totalRate = GetMasterRarity(Aya).evolution_cost_rate + GetMasterRarity(ChieSR).evolution_cost_rate;
        Assert.Equal(1000 * totalRate, card.GetEvolutionPrice());
    }

    [Fact]
    public void Evolution_resets_the_level_and_keeps_luck_lock_ticket_and_teams()
    {
        const int Luck = 4, Teams = 0b10;
        var card = CreateCard(Aya, MaxLevel, Luck);
        long uid = card.Id;
        card.Favorite = true;
        card.AttachCardId = FriendTicket;
        card.DeckFlag = Teams;

        card.Evolution();

        Assert.Equal(AyaSR, card.CardId);
        Assert.Equal((1, 0), (card.Level, card.Exp));
        Assert.Equal(CharacterCardData.FindMasterCard(AyaSR)!.like_point_min, card.Power);
        Assert.Equal((int)RaritySubT.SR, card.RareBase);
        Assert.Equal(GetMasterRarity(AyaSR).max_level, card.LevelMax);
        Assert.False(card.EvolutionOk);

        Assert.Equal(uid, card.Id);
        Assert.Equal(Luck, card.Luck);
        Assert.True(card.Favorite);
        Assert.Equal(FriendTicket, card.AttachCardId);
        Assert.Equal(Teams, card.DeckFlag);
    }

    [Fact]
    public void Idol_adds_a_bonus_for_her_own_pieces()
    {
        AssertPieceBonuses(GetPieceBonuses(Emi), (BeniPiece, MinBonus), (EmiPiece, OwnPieceBonus));
        AssertPieceBonuses(GetPieceBonuses(Beni), (BeniPiece, MinBonus + OwnPieceBonus));
    }

    [Theory]
    [InlineData(FriendTicket, MinBonus + TicketBonus)]
    [InlineData(Aya, MinBonus)]
    public void Only_a_friend_ticket_raises_the_bonus_for_its_idol(string ticket, int expectedBonus)
    {
        var bonuses = GetPieceBonuses(Emi, ticket);

        AssertPieceBonuses(bonuses, (BeniPiece, expectedBonus), (EmiPiece, OwnPieceBonus));
        Assert.Equal([ticket == FriendTicket, false], bonuses.Select(bonus => bonus.IsBondslip));
        Assert.DoesNotContain(bonuses, bonus => bonus.IsSpAtk);
    }

    [Fact]
    public void Special_attack_multiplies_all_bonuses()
    {
        var bonuses = GetPieceBonuses(Aya, FriendTicket, specialAttackRate: 1.5f);

        AssertPieceBonuses(bonuses, (AyaPiece, OwnPieceBonus * 3 / 2), (BeniPiece, (MinBonus + TicketBonus) * 3 / 2));
        Assert.All(bonuses, bonus => Assert.True(bonus.IsSpAtk));
    }

    [Fact]
    public void Empty_slot_gives_no_bonuses()
    {
        var bonuses = new List<CharacterFriendData> { new(BeniPiece, MinBonus) };
        CharacterCardData.CalcFriendPoint(new CharacterCardData(), bonuses, OwnPieceBonus, sp_atk_rate: 1);
        Assert.Empty(bonuses);
    }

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

    static CharacterCardData CreateCard(string id, int level = 1, int luck = 1)
    {
        var card = new CharacterCardData();
        Assert.True(Store.OverrideCard(card, new CardInfo { uid = 1, cardId = id, level = level, luckPoint = luck }));
        return card;
    }

    static List<CharacterFriendData> GetPieceBonuses(string id, string ticket = "", float specialAttackRate = 1)
    {
        var card = CreateCard(id);
        card.AttachCardId = ticket;
        // The game reuses the list, so it still contains the bonuses of another card.
        var bonuses = new List<CharacterFriendData> { new(piece: 9, level: 9) };
        CharacterCardData.CalcFriendPoint(card, bonuses, OwnPieceBonus, specialAttackRate);
        return bonuses;
    }

    static void AssertPieceBonuses(List<CharacterFriendData> bonuses, params (int Piece, int Percent)[] expected) =>
        Assert.Equal(expected, bonuses.Select(bonus => (bonus.PieceId, bonus.Level)));
}
