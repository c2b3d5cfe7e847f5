using net;

namespace Velmira.Tests.Cards;

public sealed class CardRecordTests : IDisposable
{
    readonly CardWorld world = new();

    public void Dispose() => world.Dispose();

    [Fact]
    public void Card_combines_the_server_record_and_the_master_data()
    {
        var card = CreateCard("crd_07_0009", 50, luck: 3);
        Assert.Equal(9, card.CharaId);
        Assert.Equal("twins", card.LuckGroupId);
        Assert.Equal((int)RarityT.SR, card.Rare);
        Assert.Equal(0, card.RarePlus);
        Assert.Equal(50, card.LevelMax);
        Assert.Equal(99, card.LuckMax);
        Assert.Equal(7000, card.Power);
        Assert.Equal(700, card.Price);
        Assert.Equal(20, card.ExpLesson);
        Assert.Equal(2, card.Friends![0].PieceId);
        Assert.Equal(20, card.Friends[0].Level);
        Assert.False(card.SynthesisOnly);
        Assert.False(card.EvolutionOk);
        var materialCard = CreateCard("crd_01_0000");
        Assert.True(materialCard.SynthesisOnly);
        Assert.Equal(50, materialCard.ExpLesson);

        Assert.False(CharacterData.RecvChara(card, new CardInfo { uid = 8, cardId = "crd_01_0099" }));
        Assert.Equal(1, card.Id);
    }

    [Theory]
    [InlineData(1, 1, 0, 1)]
    [InlineData(9, 3, 2, 9)]
    [InlineData(17, 6, 1, 20)]
    [InlineData(21, 7, 2, 18)]
    [InlineData(27, 9, 2, 27)]
    public void Rarity_step_determines_class_plus_and_rank(int step, int expectedClass, int expectedPlus, int expectedRank)
    {
        var card = new CharacterCardData();
        card.SetRarity(step);
        Assert.Equal(expectedClass, card.Rare);
        Assert.Equal(expectedPlus, card.RarePlus);
        Assert.Equal(expectedRank, CharacterCardData.GetReOrderRarity((RaritySubT)step));
    }

    [Fact]
    public void Level_costs_come_from_the_table_or_the_base_experience()
    {
        var card = CreateCard("crd_01_0001");
        Assert.Equal(40, card.GetNeedExp());
        Assert.Equal(1, card.GetLevelUp(46, out int remainingExp));
        Assert.Equal(6, remainingExp);
        Assert.Equal(9, card.GetLevelUp(100_000, out _));

        card.Exp = 41;
        Assert.Equal(40, card.GetNeedExp());
        Assert.Equal(0, card.Exp);
        card.Level = card.LevelMax;
        Assert.Equal(0, card.GetNeedExp());

        Logined.Instance.IsLogined = false;
        int[] costs = [.. Enumerable.Range(2, 4).Select(level => CharacterCardData.GetNeedExp(level, growth_type: 1, base_exp: 100))];
        Assert.Equal([100, 150, 200, 250], costs);
    }

    [Theory]
    [InlineData("crd_01_0001", 1, 5)]
    [InlineData("crd_01_0008", 1, 6)]
    [InlineData("crd_01_0008", 18, 2)]
    [InlineData("crd_01_0008", 30, 0)]
    public void Lesson_adds_luck_from_the_same_character_or_group_up_to_the_cap(string cardId, int luck, int expectedGain)
    {
        var card = CreateCard(cardId, luck: luck);
        CharacterCardData[] materials =
            [CreateCard("crd_01_0001", luck: 5), CreateCard("crd_07_0009", luck: 6), CreateCard("crd_01_0003", luck: 7)];
        Assert.Equal(expectedGain, card.GetAddLuckLesson(materials));
    }

    [Fact]
    public void Evolution_resets_the_level_and_keeps_luck_lock_and_ticket()
    {
        var card = CreateCard("crd_01_0001", 10, luck: 4);
        card.Favorite = true;
        card.AttachCardId = "crd_07_1000";
        card.DeckFlag = 2;
        Assert.Equal(["crd_01_0001", "crd_07_0003"], card.EvolCards!);
        Assert.Equal(5000, card.GetEvolutionPrice());

        card.Evolution();
        Assert.Equal(1, card.Id);
        Assert.Equal("crd_07_0001", card.CardId);
        Assert.Equal(1, card.Level);
        Assert.Equal(0, card.Exp);
        Assert.Equal(4, card.Luck);
        Assert.Equal(7, card.RareBase);
        Assert.Equal(700, card.Power);
        Assert.Equal(50, card.LevelMax);
        Assert.True(card.Favorite);
        Assert.Equal("crd_07_1000", card.AttachCardId);
        Assert.Equal(2, card.DeckFlag);
        Assert.False(card.EvolutionOk);
    }

    /// <param name="ticket">The friend ticket used on the card.</param>
    /// <param name="expected">
    /// The bonuses as "character:percent", followed by "s" for a special attack and "t" for a friend ticket.
    /// </param>
    [Theory]
    [InlineData("crd_01_0005", "", 1, "2:10 5:50")]
    [InlineData("crd_01_0002", "", 1, "2:60")]
    [InlineData("crd_01_0005", "crd_07_1000", 1, "2:40t 5:50")]
    [InlineData("crd_01_0005", "crd_01_0001", 1, "2:10 5:50")]
    [InlineData("crd_01_0001", "crd_07_1000", 1.5f, "1:75s 2:60st")]
    public void Piece_bonuses_include_ticket_own_character_and_special_attack(string id, string ticket, float rate, string expected)
    {
        var card = CreateCard(id);
        card.AttachCardId = ticket;
        // The method must remove this old bonus from the list.
        var bonuses = new List<CharacterFriendData> { new(9, 9) };
        CharacterCardData.CalcFriendPoint(card, bonuses, 50, rate);
        Assert.Equal(expected, string.Join(' ', bonuses.Select(Describe)));

        CharacterCardData.CalcFriendPoint(new CharacterCardData(), bonuses, 50, rate);
        Assert.Empty(bonuses);

        static string Describe(CharacterFriendData bonus)
        {
            string specialAttack = bonus.IsSpAtk ? "s" : "";
            string friendTicket = bonus.IsBondslip ? "t" : "";
            return $"{bonus.PieceId}:{bonus.Level}{specialAttack}{friendTicket}";
        }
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

    static CharacterCardData CreateCard(string id, int level = 1, int luck = 1)
    {
        var card = new CharacterCardData();
        Assert.True(CardWorld.Store.OverrideCard(card, new CardInfo { uid = 1, cardId = id, level = level, luckPoint = luck }));
        return card;
    }
}
