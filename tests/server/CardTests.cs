using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Tests lessons, evolutions, sales, teams and the limit of the card box.</summary>
public sealed class CardTests : ServerTests
{
    /// <summary>An idol in every new player's team.</summary>
    const string Idol = "crd_11_0009";

    /// <summary>A material card for lessons. Two of them are more than enough for all of the idol's levels.</summary>
    const string Note = "crd_93_1002";

    readonly long idol;

    public CardTests() => idol = client.GetProfile().cards.Find(static card => card.cardId == Idol)!.uid;

    int MaxLevel => GetRarity(Idol).max_level;

    /// <summary>The only material for the idol's evolution.</summary>
    string Ribbon => Tables.masterEvolution.Find(static row => row.card_id == Idol)!.MaterialIds().Single();

    [Fact]
    public void Lessons_consume_the_notes()
    {
        List<long> notes = [AddCard(Note), AddCard(Note)];

        ResponseCardComposite lesson = Train(notes);

        Assert.Equal(notes, lesson.lostUids);
        Assert.DoesNotContain(client.GetProfile().cards, card => notes.Contains(card.uid));
    }

    [Fact]
    public void Lessons_cannot_use_notes_that_the_player_no_longer_has()
    {
        long note = AddCard(Note);
        Train([note]);

        int status = client.PostForStatus(new RequestCardComposite { cardUid = idol, materialUids = [note] });

        Assert.Equal(SystemErrorCode.CARD_NOT_FOUND, status);
    }

    [Fact]
    public void Lessons_stop_at_the_highest_level()
    {
        ResponseCardComposite lesson = Train([AddCard(Note), AddCard(Note)]);

        Assert.Equal(MaxLevel, lesson.card.level);
        Assert.Equal(0, lesson.card.exp);
    }

    [Fact]
    public void Lessons_without_a_friend_ticket_keep_the_attached_friend()
    {
        // The card stores the ticket from an earlier lesson, which stands for the friend.
        const string EarlierTicket = "ticket";
        ChangeCard(idol, static card => card.attachedCardId = EarlierTicket);

        ResponseCardComposite lesson = Train([AddCard(Note)]);

        Assert.Equal(EarlierTicket, lesson.card.attachedCardId);
    }

    [Fact]
    public void Idols_below_the_highest_level_cannot_evolve()
    {
        long ribbon = AddCard(Ribbon);
        ChangeCard(idol, card => card.level = MaxLevel - 1);

        int status = client.PostForStatus(new RequestCardEvolution { cardUid = idol, materialUids = [ribbon] });

        Assert.Equal(SystemErrorCode.EVOL_CARD_NOT_MAX_LEVEL, status);
    }

    [Fact]
    public void Evolution_costs_coins_and_replaces_the_idol_with_a_new_card_at_level_1()
    {
        string evolvedIdol = Tables.masterEvolution.Find(static row => row.card_id == Idol)!.evolution_card_id;
        int price = CardMath.GetEvolutionPrice(GetRarity(Ribbon).evolution_cost_rate);
        long ribbon = AddCard(Ribbon);
        ChangeCard(idol, card => card.level = MaxLevel);
        server.ChangeState(client, state => state.Resource.ageageCoin = price);

        var response = client.Post<ResponseCardEvolution>(new RequestCardEvolution { cardUid = idol, materialUids = [ribbon] });

        Assert.Equal(0, response.resource.ageageCoin);
        Assert.Equal((evolvedIdol, 1), (response.card.cardId, response.card.level));
        Assert.Contains(evolvedIdol, client.GetProfile().cardHistory);
    }

    /// <summary>As in text fields, an emoji is one character, although it consists of two UTF-16 code units.</summary>
    [Fact]
    public void A_team_name_can_contain_twenty_emoji_and_is_then_truncated()
    {
        const int MaxLength = 20;
        string longName = string.Concat(Enumerable.Repeat("🎀", MaxLength + 1));
        List<TeamInfo> teams = client.GetProfile().teams;
        teams[0].name = longName;

        var saved = client.Post<ResponseCardModifyTeam>(new RequestCardModifyTeam { mainTeamId = 1, teams = teams });

        Assert.Equal(longName[..^"🎀".Length], saved.teams[0].name);
    }

    /// <summary>Without a leader, the home screen would show no idols.</summary>
    /// <param name="missingCount">Number of members whose cards aren't in the tables, starting with the leader.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void Missing_leader_is_replaced_until_her_card_returns(int missingCount)
    {
        const string Unknown = "unknown_";
        List<long> team = GetMainTeam();
        List<long> idols = [.. team, AddCard(Idol)];

        foreach (long uid in team.Take(missingCount))
            ChangeCard(uid, static card => card.cardId = Unknown + card.cardId);
        Assert.Equal(idols[missingCount], GetMainTeam()[0]);

        // The game sends all teams, even if the player has only marked a favorite.
        client.Post<ResponseCardModifyTeam>(new RequestCardModifyTeam { mainTeamId = 1, teams = client.GetProfile().teams });
        foreach (long uid in team.Take(missingCount))
            ChangeCard(uid, static card => card.cardId = card.cardId.Replace(Unknown, ""));
        Assert.Equal(team, GetMainTeam());

        List<long> GetMainTeam() => client.GetProfile().teams[0].memberUids;
    }

    [Fact]
    public void Team_members_and_favorites_cannot_be_sold_or_used_in_lessons()
    {
        long leader = client.GetProfile().profile.leaderCardUid, favorite = AddCard(Note);
        client.Post<ResponseCardModifyFavorites>(new RequestCardModifyFavorites { favoriteUids = [favorite] });

        Assert.All([leader, favorite], card =>
        {
            Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardSell { cardUids = [card] }));
            Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardComposite { cardUid = idol, materialUids = [card] }));
        });
    }

    [Fact]
    public void Favorites_cannot_be_used_in_evolutions()
    {
        long favorite = AddCard(Ribbon);
        ChangeCard(favorite, static card => card.favorite = 1);
        ChangeCard(idol, card => card.level = MaxLevel);

        int status = client.PostForStatus(new RequestCardEvolution { cardUid = idol, materialUids = [favorite] });

        // Favorites and team members have the same error code.
        Assert.Equal(SystemErrorCode.CARD_IN_TEAM, status);
    }

    /// <summary>With a present for each card, players could fill the present box without limit.</summary>
    [Fact]
    public void Cards_bought_with_a_full_box_are_merged_into_one_present()
    {
        MasterTowerShopItem offer = Tables.masterTowerShopItem.Find(static row => row is { item_type: ItemKind.Card, daily_limit_count: > 1 })!;
        FillCardBox();
        server.ChangeState(client, state => state.Items[offer.cost_item_id] = 2 * offer.cost_item_count);

        for (int purchase = 1; purchase <= 2; purchase++)
            client.Post<ResponseTowerBuyShopItem>(new RequestTowerBuyShopItem { towerShopItemId = offer.id, count = 1 });

        List<PresentInfo> presents = client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents;
        PresentInfo cards = Assert.Single(presents, present => present.title == offer.name);
        Assert.Equal((offer.item_id, 2 * offer.item_count), (cards.itemId, cards.count));
    }

    [Fact]
    public void Idols_can_be_exchanged_for_golden_bells_in_the_tower()
    {
        const string RareIdol = "crd_31_0005";
        int bellCount = GetRarity(RareIdol).tower_price1;
        long rareIdol = AddCard(RareIdol);

        var exchange = client.Post<ResponseTowerCardExchange>(new RequestTowerCardExchange { cardUids = [rareIdol] });

        ItemInfo bells = Assert.Single(exchange.items);
        Assert.Equal((ItemIds.GoldenBells, bellCount), (bells.itemId, bells.count));
        Assert.DoesNotContain(client.GetProfile().cards, card => card.uid == rareIdol);
    }

    [Fact]
    public void Material_cards_cannot_be_exchanged_in_the_tower()
    {
        int status = client.PostForStatus(new RequestTowerCardExchange { cardUids = [AddCard(Note)] });

        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, status);
    }

    MasterRarity GetRarity(string cardId)
    {
        MasterCard card = Tables.masterCard.Find(row => row.id == cardId)!;
        return Tables.masterRarity.Find(row => row.rarity == card.rarity)!;
    }

    /// <summary>Gives the idol a lesson with the given material cards.</summary>
    ResponseCardComposite Train(List<long> materials) =>
        client.Post<ResponseCardComposite>(new RequestCardComposite { cardUid = idol, materialUids = materials });

    /// <summary>Adds a card to the player's box and returns its uid.</summary>
    long AddCard(string id)
    {
        long uid = 0;
        server.ChangeState(client, state =>
        {
            uid = ++state.LastCardUid;
            state.Cards.Add(new CardInfo { uid = uid, cardId = id, level = 1, attachedCardId = "" });
        });
        return uid;
    }

    void ChangeCard(long uid, Action<CardInfo> change) => server.ChangeState(client, state => change(state.Cards.Find(card => card.uid == uid)!));

    void FillCardBox() => server.ChangeState(client, static state =>
    {
        const int MoreCardsThanFit = 500;
        for (int i = 0; i < MoreCardsThanFit; i++)
            state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = Note, attachedCardId = "" });
    });
}
