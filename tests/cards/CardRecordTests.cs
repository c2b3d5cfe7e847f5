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
        Assert.Equal((9, "twins", (int)RarityT.SR, 0), (card.CharaId, card.LuckGroupId, card.Rare, card.RarePlus));
        Assert.Equal((50, 99, 7000, 700, 20), (card.LevelMax, card.LuckMax, card.Power, card.Price, card.ExpLesson));
        Assert.Equal((2, 20), (card.Friends![0].PieceId, card.Friends[0].Level));
        Assert.Equal((false, false), (card.SynthesisOnly, card.EvolutionOk));
        Assert.Equal((true, 50), (CreateCard("crd_01_0000").SynthesisOnly, CreateCard("crd_01_0000").ExpLesson));

        Assert.False(CharacterData.RecvChara(card, new CardInfo { uid = 8, cardId = "crd_01_0099" }));
        Assert.Equal(1, card.Id);
    }

    [Theory]
    [InlineData(1, 1, 0, 1)]
    [InlineData(9, 3, 2, 9)]
    [InlineData(17, 6, 1, 20)]
    [InlineData(21, 7, 2, 18)]
    [InlineData(27, 9, 2, 27)]
    public void Rarity_step_determines_class_plus_and_rank(int step, int rare, int plus, int rank)
    {
        var card = new CharacterCardData();
        card.SetRarity(step);
        Assert.Equal((rare, plus, rank), (card.Rare, card.RarePlus, CharacterCardData.GetReOrderRarity((RaritySubT)step)));
    }

    [Fact]
    public void Level_costs_come_from_the_table_or_the_base_experience()
    {
        var card = CreateCard("crd_01_0001");
        Assert.Equal(40, card.GetNeedExp());
        Assert.Equal((1, 6), (card.GetLevelUp(46, out int rest), rest));
        Assert.Equal(9, card.GetLevelUp(100_000, out _));

        card.Exp = 41;
        Assert.Equal((40, 0), (card.GetNeedExp(), card.Exp));
        card.Level = card.LevelMax;
        Assert.Equal(0, card.GetNeedExp());

        Logined.Instance.IsLogined = false;
        Assert.Equal([100, 150, 200, 250], Enumerable.Range(2, 4).Select(level => CharacterCardData.GetNeedExp(level, 1, 100)));
    }

    [Theory]
    [InlineData("crd_01_0001", 1, 5)]
    [InlineData("crd_01_0008", 1, 6)]
    [InlineData("crd_01_0008", 18, 2)]
    [InlineData("crd_01_0008", 30, 0)]
    public void Lesson_adds_luck_from_the_same_character_or_group_up_to_the_cap(string cardId, int luck, int gained) =>
        Assert.Equal(gained, CreateCard(cardId, luck: luck).GetAddLuckLesson(
            [CreateCard("crd_01_0001", luck: 5), CreateCard("crd_07_0009", luck: 6), CreateCard("crd_01_0003", luck: 7)]));

    [Fact]
    public void Evolution_resets_the_level_and_keeps_luck_lock_and_ticket()
    {
        var card = CreateCard("crd_01_0001", 10, luck: 4);
        (card.Favorite, card.AttachCardId, card.DeckFlag) = (true, "crd_07_1000", 2);
        Assert.Equal(["crd_01_0001", "crd_07_0003"], card.EvolCards!);
        Assert.Equal(5000, card.GetEvolutionPrice());

        card.Evolution();
        Assert.Equal((1L, "crd_07_0001", 1, 0, 4), (card.Id, card.CardId, card.Level, card.Exp, card.Luck));
        Assert.Equal((7, 700, 50), (card.RareBase, card.Power, card.LevelMax));
        Assert.Equal((true, "crd_07_1000", 2, false), (card.Favorite, card.AttachCardId, card.DeckFlag, card.EvolutionOk));
    }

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
        var friends = new List<CharacterFriendData> { new(9, 9) };
        CharacterCardData.CalcFriendPoint(card, friends, 50, rate);
        Assert.Equal(expected, string.Join(' ', friends.Select(f => $"{f.PieceId}:{f.Level}{(f.IsSpAtk ? "s" : "")}{(f.IsBondslip ? "t" : "")}")));

        CharacterCardData.CalcFriendPoint(new CharacterCardData(), friends, 50, rate);
        Assert.Empty(friends);
    }

    [Theory]
    [InlineData(3, "[けいこ着]ほのみ", 1, "[けいこ着]\nほのみ")]
    [InlineData(3, "★ほのみ", 1, "★ほのみ")]
    [InlineData(3, "★★★ほのみ", 1, "★★★\nほのみ")]
    [InlineData(3, "きらめきノート", 10, "きらめきノート×10")]
    [InlineData(1, "コイン", 999999, "コイン×999,999")]
    [InlineData(1, "コイン", 1000000, "コイン\n×1,000,000")]
    public void Long_reward_names_break_into_two_lines(int type, string name, int count, string expected) =>
        Assert.Equal(expected, CharacterCardData.GetCardNameCR(type, name, count));

    static CharacterCardData CreateCard(string id, int level = 1, int luck = 1)
    {
        var card = new CharacterCardData();
        Assert.True(CardWorld.Store.OverrideCard(card, new CardInfo { uid = 1, cardId = id, level = level, luckPoint = luck }));
        return card;
    }
}
