using System.Text;
using Microsoft.Data.Sqlite;
using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Tests the rules of the game with requests to the server.</summary>
public sealed class RuleTests : ServerTests
{
    [Fact]
    public void Repeated_requests_get_the_same_response_and_cost_nothing()
    {
        int jewels = client.GetProfile().resource.freeJewel;
        var first = DrawGacha("gch_0001_11", 11);
        byte[] body = client.LastRequestBody;
        server.Clock.Now += TimeSpan.FromMinutes(1);
        server.Restart();

        var again = RecordJson.Read<ResponseShopGacha>(client.Send("shop/gacha", body));
        Assert.Equal(first.cards.Select(card => card.uid), again.cards.Select(card => card.uid));
        Assert.Equal(first.time + 60, again.time);
        Assert.Equal(jewels - Tables.masterGacha.Find(static row => row.id == "gch_0001_11")!.cost_count, client.GetProfile().resource.freeJewel);

        client.LogIn();
        Assert.Equal(SystemErrorCode.MISSMATCH_SESSION_ID, RecordJson.Read<ResponseBase>(client.Send("shop/gacha", body)).statusCode);
    }

    [Fact]
    public void Receipts_are_credited_only_once()
    {
        using TestClient other = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        MasterPurchase pack = Tables.masterPurchase.MaxBy(static row => row.free_num)!;
        Assert.Equal((pack.free_num, pack.pay_num), Buy(pack, "a"));
        Assert.Equal((0, 0), Buy(pack, "a"));
        Assert.Equal((0, 0), Buy(pack, "a", buyer: other));
        Assert.Equal(SystemErrorCode.ITEM_SHOP_NOT_EXIST, client.PostForStatus(new RequestShopPurchase { receipt = "b", productId = "jewel_free" }));
    }

    [Fact]
    public void Purchase_bonuses_have_a_limit()
    {
        MasterPurchaseBonus bonus = Tables.masterPurchaseBonus[0];
        MasterPurchase pack = Tables.masterPurchase.Find(row => row.product_id == bonus.product_id)!;
        for (int i = 0; i < bonus.limit_count; i++)
            Assert.Equal((pack.free_num + bonus.free_num, pack.pay_num), Buy(pack, $"{i}", bonus: bonus.id));
        Assert.Equal((pack.free_num, pack.pay_num), Buy(pack, "last", bonus: bonus.id));
    }

    [Fact]
    public void Sets_replace_free_stones_until_their_limit_is_reached()
    {
        MasterPurchaseSetItem set = Tables.masterPurchaseSetItem.Find(static row => row.limit_count > 0)!;
        MasterPurchase pack = Tables.masterPurchase.Find(row => row.pay_num == set.pay_num)!;
        for (int i = 0; i < set.limit_count; i++)
            Assert.Equal((0, pack.pay_num), Buy(pack, $"{i}", set: set.id));
        Assert.Equal((pack.free_num, pack.pay_num), Buy(pack, "last", set: set.id));
        Assert.Equal(set.limit_count, GetPurchaseCount(set));
    }

    [Fact]
    public void Sets_expire_and_return_in_the_next_season()
    {
        const int Season = 30;
        DateTimeOffset first = server.Clock.Now;
        MasterPurchaseSetItem set = Tables.masterPurchaseSetItem.Find(static row => row.close_at != "")!;
        Buy(Tables.masterPurchase.Find(row => row.pay_num == set.pay_num)!, "a", set: set.id);
        Assert.Equal(1, GetPurchaseCount(set));
        server.Clock.Now = new DateTimeOffset(DateTime.Parse(set.close_at), first.Offset);
        client.LogIn();
        Assert.Null(GetPurchaseCount(set));
        server.Clock.Now = first.AddDays(Season);
        client.LogIn();
        Assert.Equal(0, GetPurchaseCount(set));
    }

    [Fact]
    public void Free_stones_are_spent_before_paid_ones()
    {
        server.ChangeState(client, static state => (state.Resource.freeJewel, state.Resource.payJewel) = (1, 1000));
        ResourceInfo left = client.Post<ResponseShopExpandBox>(new RequestShopExpandBox()).resource;
        Assert.Equal((0, 1001 - GetSetting("box_price")), (left.freeJewel, left.payJewel));
    }

    [Fact]
    public void Buying_several_items_multiplies_the_price()
    {
        MasterItemShop offer = Tables.masterItemShop.Find(static row => row.cost_item_id == ItemIds.Coins)!;
        server.ChangeState(client, state => (state.Resource.ageageCoin, state.Items[offer.item_id]) = (3 * offer.cost_item_count, 0));
        var bought = client.Post<ResponseShopBuyItem>(new RequestShopBuyItem { shopItemId = offer.id, count = 2 });
        Assert.Equal((offer.cost_item_count, 2 * offer.item_count), (bought.resource.ageageCoin, bought.items.Single().count));
    }

    [Fact]
    public void Outdated_tables_block_purchases_unless_only_the_season_changed()
    {
        server.ChangeState(client, static state => state.Resource.freeJewel = 100);
        int shown = client.Post<ResponseAccountBoot>(new RequestAccountBoot()).masterVersion;
        server.Clock.Now += TimeSpan.FromDays(30);
        Assert.NotEqual(shown, client.Post<ResponseAccountBoot>(new RequestAccountBoot()).masterVersion);
        client.Post<ResponseShopExpandBox>(new RequestShopExpandBox { masterVersion = shown });
        client.LogIn();
        Assert.Equal(SystemErrorCode.INVALID_MASTER_VERSION, client.PostForStatus(new RequestShopExpandBox { masterVersion = shown }));
    }

    [Fact]
    public void Requests_with_a_wrong_hash_are_rejected()
    {
        byte[] body = client.Sign(new RequestUserModifyName { name = "ほのみ" });
        byte[] forged = Encoding.UTF8.GetBytes(Encoding.UTF8.GetString(body).Replace("ほのみ", "よるね"));
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, RecordJson.Read<ResponseBase>(client.Send("user/modify_name", forged)).statusCode);
        Assert.Equal("あかり", client.GetProfile().profile.name);
    }

    [Fact]
    public void First_gacha_gives_its_guaranteed_cards_only_once()
    {
        var master = client.Post<ResponseMasterGetList>(new RequestMasterGetList());
        ResponseShopGacha draw = DrawGacha("gch_0001_11", 11);
        Assert.Equal(11, draw.cards.Count);
        Assert.True(draw.cards.Count(card => master.masterCard.Find(row => row.id == card.cardId)!.rarity >= 7) >= 2);
        Assert.DoesNotContain("gch_0001_11", draw.gachaIds);

        // The gacha isn't available in the next season, either.
        server.Clock.Now += TimeSpan.FromDays(30);
        client.LogIn();
        Assert.Equal(SystemErrorCode.GACHA_LIMIT_COUNT, client.PostForStatus(new RequestShopGacha { gachaId = "gch_0001_11", lotCount = 11 }));
        Assert.Equal(SystemErrorCode.GACHACOST_NOT_ENOUGHED, client.PostForStatus(new RequestShopGacha { gachaId = "gch_0002_11", lotCount = 11 }));
    }

    [Fact]
    public void Clearing_a_stage_gives_its_rewards_and_opens_the_next()
    {
        var failure = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
        {
            gameId = StartStage("stg_01_0001").gameId, likePoint = 5_999, ageageCoin = 100, endState = 1, isPerfect = 1, rewards = [],
        });
        Assert.Equal((0, 2, 0), (failure.state, failure.stories.Single().state, failure.rewards.Count));

        int stamina = failure.resource.stamina;
        var start = StartStage("stg_01_0001");
        Assert.Equal(stamina - Tables.masterStage.Find(static row => row.id == "stg_01_0001")!.stamina, start.resource.stamina);
        Assert.Equal((3, 3), (start.supporters.Count, start.friendRewards.Count));

        var result = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
        {
            gameId = start.gameId, likePoint = 35_000, ageageCoin = 700, endState = 1, isDorama = 1,
            rewards = [start.friendRewards[2], start.friendRewards[2], new RewardInfo { itemType = 1, itemId = "itm_jewel", count = 9999 }],
        });
        Assert.Equal((3, 2), (result.state, result.clearRank));
        Assert.Equal([start.friendRewards[2].itemId, start.doramaReward.itemId], result.rewards.Select(reward => reward.itemId));
        Assert.Equal(2, result.rankUpRewards.Count);
        Assert.Contains(result.stories, story => story is { storyId: "stg_01_0002", state: 1 });
        Assert.Contains(result.missions, mission => mission is { missionId: "mis_0_0001", state: 1 });
        Assert.Contains(result.missions, mission => mission is { missionId: "mis_0_0010", state: 0, value: 1 });
        Assert.Equal(2, result.resource.rank);
        Assert.Equal(SystemErrorCode.STAGE_NOT_EXIST, client.PostForStatus(new RequestStoryPuzzleResult { gameId = start.gameId, endState = 1 }));
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, client.PostForStatus(new RequestStoryPuzzleStart { teamId = 1, storyId = "stg_01_0003" }));
    }

    [Fact]
    public void Coins_per_play_have_a_limit()
    {
        int coins = client.GetProfile().resource.ageageCoin;
        var result = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = StartStage("stg_01_0001").gameId, ageageCoin = int.MaxValue, endState = 1 });
        Assert.Equal(coins + 99_999, result.resource.ageageCoin);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(999)]
    public void New_rank_refills_stamina_but_never_reduces_it(int stamina)
    {
        string game = StartStage("stg_01_0001").gameId;
        server.ChangeState(client, state => (state.Resource.exp, state.Resource.stamina) = (Tables.masterUserRank[1].exp, stamina));
        ResourceInfo now = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = game, likePoint = 35_000, endState = 1 }).resource;
        Assert.True(now.rank > 1);
        Assert.Equal(Math.Max(stamina, Tables.masterUserRank.Find(row => row.rank == now.rank)!.stamina), now.stamina);
    }

    [Fact]
    public void Experience_stays_full_at_the_highest_rank()
    {
        MasterUserRank highest = Tables.masterUserRank.MaxBy(static row => row.rank)!;
        server.ChangeState(client, state => (state.Resource.rank, state.Resource.exp) = (highest.rank - 2, 3 * highest.exp));
        var result = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = StartStage("stg_01_0001").gameId, likePoint = 35_000, endState = 1 });
        Assert.Equal((highest.rank, highest.exp), (result.resource.rank, result.resource.exp));
    }

    [Fact]
    public void Giving_up_always_succeeds_without_rewards()
    {
        var start = StartStage("stg_01_0001");
        for (int i = 0; i < 2; i++)
        {
            var result = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = start.gameId });
            Assert.Equal(0, result.state);
            Assert.Equal(start.resource.ToString(), result.resource.ToString());
        }
    }

    [Fact]
    public void Idols_train_up_to_the_highest_level_and_evolve()
    {
        foreach (string stage in new[] { "stg_01_0001", "stg_01_0002" })
            client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
            {
                gameId = StartStage(stage).gameId, likePoint = 35_000, ageageCoin = 20_000, endState = 1, isPerfect = 1, rewards = [],
            });
        List<CardInfo> cards = client.GetProfile().cards;
        CardInfo idol = cards.Find(card => card.cardId == "crd_11_0009")!;
        List<long> notes = [.. cards.Where(card => card.cardId is "crd_91_1002" or "crd_92_1002").Select(card => card.uid)];
        List<long> ribbon = [cards.Find(card => card.cardId == "crd_72_1002")!.uid];
        Assert.Equal(SystemErrorCode.EVOL_CARD_NOT_MAX_LEVEL, client.PostForStatus(new RequestCardEvolution { cardUid = idol.uid, materialUids = ribbon }));

        server.ChangeState(client, state => state.Cards.Find(card => card.uid == idol.uid)!.attachedCardId = "friend");
        var lesson = client.Post<ResponseCardComposite>(new RequestCardComposite { cardUid = idol.uid, materialUids = notes });
        Assert.Equal((20, 0, "friend"), (lesson.card.level, lesson.card.exp, lesson.card.attachedCardId));
        Assert.Equal(notes, lesson.lostUids);
        Assert.Equal(SystemErrorCode.CARD_NOT_FOUND, client.PostForStatus(new RequestCardComposite { cardUid = idol.uid, materialUids = notes }));

        int coins = lesson.resource.ageageCoin;
        var evolved = client.Post<ResponseCardEvolution>(new RequestCardEvolution { cardUid = idol.uid, materialUids = ribbon });
        Assert.Equal(("crd_12_0009", 1, coins - 2000), (evolved.card.cardId, evolved.card.level, evolved.resource.ageageCoin));
        Assert.Contains("crd_12_0009", client.GetProfile().cardHistory);
    }

    [Fact]
    public void Cards_in_teams_and_favorites_cannot_be_used_up()
    {
        List<CardInfo> cards = client.GetProfile().cards;
        CardInfo note = cards.Find(card => card.cardId == "crd_91_1002")!;
        client.Post<ResponseCardModifyFavorites>(new RequestCardModifyFavorites { favoriteUids = [note.uid], unfavoriteUids = [] });
        foreach (long uid in new[] { cards[0].uid, note.uid })
        {
            Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardSell { cardUids = [uid] }));
            Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardComposite { cardUid = cards[1].uid, materialUids = [uid] }));
        }

        const long Ribbon = 1000;
        MasterEvolution step = Tables.masterEvolution.Find(static row => row.item2_id == "")!;
        server.ChangeState(client, state =>
        {
            (state.Cards[0].cardId, state.Cards[0].level) = (step.card_id, 99);
            state.Cards.Add(new CardInfo { uid = Ribbon, cardId = step.item1_id, level = 1, favorite = 1, attachedCardId = "" });
        });
        Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardEvolution { cardUid = cards[0].uid, materialUids = [Ribbon] }));
    }

    [Fact]
    public void Cards_without_room_are_merged_into_one_present()
    {
        MasterTowerShopItem offer = Tables.masterTowerShopItem.Find(static row => row is { item_type: ItemKind.Card, daily_limit_count: > 1 })!;
        server.ChangeState(client, state =>
        {
            state.Items[offer.cost_item_id] = 1000;
            state.Cards.AddRange(Enumerable.Range(1000, 500).Select(uid => new CardInfo { uid = uid, cardId = offer.item_id, level = 1, attachedCardId = "" }));
        });
        for (int i = 0; i < 2; i++)
            client.Post<ResponseTowerBuyShopItem>(new RequestTowerBuyShopItem { towerShopItemId = offer.id, count = 1 });
        PresentInfo waiting = Assert.Single(client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents, present => present.title == offer.name);
        Assert.Equal((offer.item_id, 2 * offer.item_count), (waiting.itemId, waiting.count));
    }

    [Fact]
    public void Tower_accepts_idols_but_no_materials()
    {
        ReplaceStoredState("json_set(state, '$.Cards[#-1].cardId', 'crd_31_0005')");
        List<CardInfo> cards = client.GetProfile().cards;
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, client.PostForStatus(new RequestTowerCardExchange { cardUids = [cards[^2].uid] }));
        var answer = client.Post<ResponseTowerCardExchange>(new RequestTowerCardExchange { cardUids = [cards[^1].uid] });
        Assert.Equal([("itm_gold_point", 15)], answer.items.Select(item => (item.itemId, item.count)));
        Assert.Equal(cards.Count - 1, client.GetProfile().cards.Count);
    }

    [Fact]
    public void Stamina_recovers_over_time_and_can_be_bought_beyond_the_maximum()
    {
        // Time at full stamina doesn't count. Time left over after a recovered point counts toward the next one.
        int point = GetSetting("stamina_recover_second");
        server.Clock.Now += TimeSpan.FromHours(1);
        int full = client.GetProfile().resource.stamina, left = StartStage("stg_01_0001").resource.stamina;
        server.Clock.Now += TimeSpan.FromSeconds(point * 4 / 3);
        Assert.Equal(left + 1, client.GetProfile().resource.stamina);
        server.Clock.Now += TimeSpan.FromSeconds(point * 2 / 3 + 1);
        Assert.Equal(left + 2, client.GetProfile().resource.stamina);
        var bought = client.Post<ResponseShopRecoverStamina>(new RequestShopRecoverStamina());
        Assert.Equal(left + 2 + full, bought.resource.stamina);
        Assert.Equal(SystemErrorCode.STAMINA_IS_MAX, client.PostForStatus(new RequestShopRecoverStamina()));
    }

    [Fact]
    public void Friends_can_greet_each_other_once_a_day()
    {
        using TestClient other = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        string code = client.GetProfile().profile.userCode;
        Assert.Equal(0, client.Post<ResponseFriendSearch>(new RequestFriendSearch { userCode = code }).state);
        OtherProfileInfo found = other.Post<ResponseFriendSearch>(new RequestFriendSearch { userCode = code }).otherProfile;

        other.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = found.userId });
        Assert.Equal(3, client.Post<ResponseFriendAccept>(new RequestFriendAccept { targetUserId = other.AccountId }).otherProfile.friendState);
        for (int i = 0; i < 2; i++)
            Assert.Equal(10, client.Post<ResponseFriendLike>(new RequestFriendLike { targetUserId = other.AccountId }).otherProfile.likePoint);
        OtherProfileInfo friend = other.Post<ResponseFriendGetList>(new RequestFriendGetList())
            .friends.Single(friend => friend.userId == client.AccountId);
        Assert.Equal((3, 10, "あかり"), (friend.friendState, friend.likePoint, friend.name));

        friend = other.Post<ResponseFriendDisolve>(new RequestFriendDisolve { targetUserId = client.AccountId }).otherProfile;
        Assert.Equal((0, 0), (friend.friendState, friend.likePoint));
        Assert.Equal(0, client.Post<ResponseFriendLike>(new RequestFriendLike { targetUserId = other.AccountId }).otherProfile.likePoint);
    }

    [Fact]
    public void Recommended_players_still_support_after_a_friend_request()
    {
        for (var others = client.GetProfile().recommendUsers; others.Count > 0; others = client.GetProfile().recommendUsers)
        {
            client.Post<ResponseFriendGetList>(new RequestFriendGetList());
            others.ForEach(other => client.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = other.userId }));
        }
        Assert.Equal(3, StartStage("stg_01_0001").supporters.Count);
    }

    [Fact]
    public void Expired_daily_missions_give_nothing_but_do_not_fail()
    {
        Assert.Contains(client.GetProfile().missions, mission => mission is { missionId: "mis_1_0001", state: 1 });
        server.Clock.Now += TimeSpan.FromDays(1);
        var answer = client.Post<ResponseMissionReceive>(new RequestMissionReceive { missionIds = ["mis_1_0001"] });
        Assert.Empty(answer.presents);
        Assert.Contains(answer.missions, mission => mission is { missionId: "mis_1_0001", state: 0 });
    }

    [Fact]
    public void Accounts_are_transferred_by_code_and_password()
    {
        // This is the longest password allowed.
        string code = client.Post<ResponseUserRegisterInherit>(new RequestUserRegisterInherit { inheritPassword = "himitsu12345" }).inheritCode;
        using var device = new TestClient(() => server.Address);
        ResponseAccountInherit Inherit(string with, string password) => RuleTests.TransferAccount(device, with, password);

        Assert.Equal(code, client.GetProfile().inheritCode);
        server.Clock.Now += TimeSpan.FromDays(31);
        Assert.Equal((3, ""), (Inherit(code, "himitsu").state, client.GetProfile().inheritCode));
        code = client.Post<ResponseUserRegisterInherit>(new RequestUserRegisterInherit { inheritPassword = "himitsu" }).inheritCode;

        Assert.Equal(2, Inherit("ABCDEFGHJKLM", "himitsu").state);
        Assert.Equal(4, Inherit(code, "himitsu?").state);
        Assert.Equal(4, Inherit("引きつぎコード / Transfer code: " + code.Insert(4, "-"), "himitsu?").state);
        Assert.Equal(4, Inherit(string.Concat(code.ToLowerInvariant().Select(static sign => (char)(sign - '!' + '！'))), "himitsu?").state);
        Assert.Equal((1, client.AccountId), (Inherit(code, "himitsu").state, Inherit(code, "ｈｉｍｉｔｓｕ").accountId));
        Assert.Equal(SystemErrorCode.MISSMATCH_SESSION_ID, client.PostForStatus(new RequestUserProfile()));

        int Login(string uuid) => device.PostForStatus(new RequestAccountLogin { uuid = uuid, accountId = client.AccountId });
        Assert.Equal(SystemErrorCode.INHERITED_USER_ID, Login(client.Uuid));
        Assert.Equal(SystemErrorCode.LOGIN_FAILED, Login(Guid.NewGuid().ToString()));
        Assert.Equal(0, Login(device.Uuid));
        Assert.Equal(2, Inherit(code, "himitsu").state);
    }

    [Fact]
    public void Transfer_password_attempts_are_limited()
    {
        string code = client.Post<ResponseUserRegisterInherit>(new RequestUserRegisterInherit { inheritPassword = "himitsu" }).inheritCode;
        using var device = new TestClient(() => server.Address);
        Assert.All(Enumerable.Range(0, 10), _ => Assert.Equal(4, TransferAccount(device, code, "himitsu?").state));
        Assert.Equal(3, TransferAccount(device, code, "himitsu").state);
    }

    [Fact]
    public void Full_width_passwords_from_older_versions_still_work()
    {
        string code = client.Post<ResponseUserRegisterInherit>(new RequestUserRegisterInherit { inheritPassword = "himitsu" }).inheritCode;
        ReplaceStoredState("""
            json_set(state, '$.Transfer.Salt', 'AQ==', '$.Transfer.PasswordHash', 'TrhQE1xZKp6uOCGisZ9b56oLREGN+PPV+aOIdnD1KkE=')
            """);
        using var device = new TestClient(() => server.Address);
        Assert.Equal((4, 1), (TransferAccount(device, code, "１２３４５７").state, TransferAccount(device, code, "１２３４５６").state));
    }

    [Fact]
    public void Saves_from_older_versions_still_load()
    {
        ReplaceStoredState("""
            json_insert(json_remove(state, '$.Friends', '$.Season', '$.MissionsTold', '$.SnsRecover'), '$.Stories[#]', json_extract(state, '$.Stories[0]'))
            """);
        Assert.Equal(3, client.GetProfile().profile.stepId);
        Assert.NotEmpty(client.Post<ResponseUserHome>(new RequestUserHome()).notices);
    }

    /// <summary>
    /// Replaces the stored state with the result of an SQL expression while the server is stopped. Removes the hash,
    /// which older versions of the game don't write.
    /// </summary>
    void ReplaceStoredState(string state)
    {
        server.Stop();
        using (var file = new SqliteConnection($"Data Source={server.DatabaseFile};Pooling=false"))
        {
            file.Open();
            SqliteCommand command = file.CreateCommand();
            command.CommandText = $"update player set state = cast(json_remove({state}, '$.Digest') as blob)";
            Assert.Equal(1, command.ExecuteNonQuery());
        }
        server.Restart();
    }

    ResponseMasterGetList Tables => field ??= client.Post<ResponseMasterGetList>(new RequestMasterGetList());

    int GetSetting(string name) => int.Parse(Tables.masterGameConfig.Find(row => row.name == name)!.value);

    /// <summary>Buys a pack of stones and returns the number of free and paid stones received.</summary>
    (int Free, int Paid) Buy(MasterPurchase pack, string receipt, string set = "", string bonus = "", TestClient? buyer = null)
    {
        buyer ??= client;
        ResourceInfo before = buyer.GetProfile().resource;
        ResourceInfo after = buyer.Post<ResponseShopPurchase>(new RequestShopPurchase
        {
            receipt = receipt, productId = pack.product_id, purchaseBonusId = bonus, purchaseSetItemId = set,
        }).resource;
        return (after.freeJewel - before.freeJewel, after.payJewel - before.payJewel);
    }

    /// <summary>Returns how many times the player has bought a set, or null if it isn't for sale.</summary>
    int? GetPurchaseCount(MasterPurchaseSetItem set) => client.Post<ResponseShopGetItemList>(new RequestShopGetItemList())
        .purchaseSetItems.Find(offer => offer.purchaseSetItemId == set.id)?.payCount;

    static ResponseAccountInherit TransferAccount(TestClient device, string code, string password) => device.Post<ResponseAccountInherit>(
        new RequestAccountInherit { uuid = device.Uuid, inheritCode = code, inheritPassword = password });

    ResponseShopGacha DrawGacha(string id, int cards) => client.Post<ResponseShopGacha>(new RequestShopGacha { gachaId = id, lotCount = cards });

    ResponseStoryPuzzleStart StartStage(string id) =>
        client.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = id, skillItems = [] });
}
