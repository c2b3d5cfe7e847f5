using System.Text;
using Microsoft.Data.Sqlite;
using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Tests the rules of the game with requests to the server.</summary>
public sealed class RuleTests : ServerTests
{
    /// <summary>The <c>state</c> in the result of a stage that was lost or given up.</summary>
    const int NotCleared = 0;

    [Fact]
    public void Repeated_requests_get_the_same_response_and_cost_nothing()
    {
        int stones = client.GetProfile().resource.freeJewel;
        int price = Tables.masterGacha.Find(static row => row.id == "gch_0001_11")!.cost_count;
        ResponseShopGacha firstResponse = DrawGacha("gch_0001_11", 11);
        byte[] request = client.LastRequestBody;
        server.Clock.Now += TimeSpan.FromMinutes(1);
        server.Restart();

        var repeatedResponse = RecordJson.Read<ResponseShopGacha>(client.Send("shop/gacha", request));
        Assert.Equal(firstResponse.cards.Select(card => card.uid), repeatedResponse.cards.Select(card => card.uid));
        Assert.Equal(firstResponse.time + 60, repeatedResponse.time);
        Assert.Equal(stones - price, client.GetProfile().resource.freeJewel);

        client.LogIn();
        Assert.Equal(SystemErrorCode.MISSMATCH_SESSION_ID, RecordJson.Read<ResponseBase>(client.Send("shop/gacha", request)).statusCode);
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
            Assert.Equal((pack.free_num + bonus.free_num, pack.pay_num), Buy(pack, $"{i}", bonusId: bonus.id));
        Assert.Equal((pack.free_num, pack.pay_num), Buy(pack, "last", bonusId: bonus.id));
    }

    [Fact]
    public void Sets_replace_free_stones_until_their_limit_is_reached()
    {
        MasterPurchaseSetItem set = Tables.masterPurchaseSetItem.Find(static row => row.limit_count > 0)!;
        MasterPurchase pack = Tables.masterPurchase.Find(row => row.pay_num == set.pay_num)!;
        for (int i = 0; i < set.limit_count; i++)
            Assert.Equal((0, pack.pay_num), Buy(pack, $"{i}", setId: set.id));
        Assert.Equal((pack.free_num, pack.pay_num), Buy(pack, "last", setId: set.id));
        Assert.Equal(set.limit_count, GetPurchaseCount(set));
    }

    [Fact]
    public void Sets_expire_and_return_in_the_next_season()
    {
        const int DaysPerSeason = 30;
        DateTimeOffset start = server.Clock.Now;
        MasterPurchaseSetItem set = Tables.masterPurchaseSetItem.Find(static row => row.close_at != "")!;
        Buy(Tables.masterPurchase.Find(row => row.pay_num == set.pay_num)!, "a", setId: set.id);
        Assert.Equal(1, GetPurchaseCount(set));
        server.Clock.Now = new DateTimeOffset(DateTime.Parse(set.close_at), start.Offset);
        client.LogIn();
        Assert.Null(GetPurchaseCount(set));
        server.Clock.Now = start.AddDays(DaysPerSeason);
        client.LogIn();
        Assert.Equal(0, GetPurchaseCount(set));
    }

    [Fact]
    public void Free_stones_are_spent_before_paid_ones()
    {
        server.ChangeState(client, static state =>
        {
            state.Resource.freeJewel = 1;
            state.Resource.payJewel = 1000;
        });
        ResourceInfo remaining = client.Post<ResponseShopExpandBox>(new RequestShopExpandBox()).resource;
        Assert.Equal((0, 1001 - GetSetting("box_price")), (remaining.freeJewel, remaining.payJewel));
    }

    [Fact]
    public void Buying_several_items_multiplies_the_price()
    {
        MasterItemShop offer = Tables.masterItemShop.Find(static row => row.cost_item_id == ItemIds.Coins)!;
        server.ChangeState(client, state =>
        {
            state.Resource.ageageCoin = 3 * offer.cost_item_count;
            state.Items[offer.item_id] = 0;
        });
        var bought = client.Post<ResponseShopBuyItem>(new RequestShopBuyItem { shopItemId = offer.id, count = 2 });
        Assert.Equal(offer.cost_item_count, bought.resource.ageageCoin);
        Assert.Equal(2 * offer.item_count, bought.items.Single().count);
    }

    [Fact]
    public void Outdated_tables_block_purchases_unless_only_the_season_changed()
    {
        server.ChangeState(client, static state => state.Resource.freeJewel = 100);
        int shownVersion = client.Post<ResponseAccountBoot>(new RequestAccountBoot()).masterVersion;
        server.Clock.Now += TimeSpan.FromDays(30);
        Assert.NotEqual(shownVersion, client.Post<ResponseAccountBoot>(new RequestAccountBoot()).masterVersion);
        client.Post<ResponseShopExpandBox>(new RequestShopExpandBox { masterVersion = shownVersion });
        client.LogIn();
        Assert.Equal(SystemErrorCode.INVALID_MASTER_VERSION, client.PostForStatus(new RequestShopExpandBox { masterVersion = shownVersion }));
    }

    [Fact]
    public void Requests_with_a_wrong_hash_are_rejected()
    {
        string request = Encoding.UTF8.GetString(client.Sign(new RequestUserModifyName { name = "ほのみ" }));
        byte[] changedRequest = Encoding.UTF8.GetBytes(request.Replace("ほのみ", "よるね"));
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, RecordJson.Read<ResponseBase>(client.Send("user/modify_name", changedRequest)).statusCode);
        Assert.Equal("あかり", client.GetProfile().profile.name);
    }

    [Fact]
    public void First_gacha_gives_its_guaranteed_cards_only_once()
    {
        const int SuperRare = 7;
        ResponseShopGacha draw = DrawGacha("gch_0001_11", 11);
        Assert.Equal(11, draw.cards.Count);
        Assert.True(draw.cards.Count(card => Tables.masterCard.Find(row => row.id == card.cardId)!.rarity >= SuperRare) >= 2);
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
            gameId = StartStage("stg_01_0001").gameId, likePoint = 5_999, ageageCoin = 100, endState = EndState.Finished, isPerfect = 1, rewards = [],
        });
        Assert.Equal(NotCleared, failure.state);
        Assert.Equal(StoryState.Tried, failure.stories.Single().state);
        Assert.Empty(failure.rewards);

        int stamina = failure.resource.stamina;
        var start = StartStage("stg_01_0001");
        Assert.Equal(stamina - Tables.masterStage.Find(static row => row.id == "stg_01_0001")!.stamina, start.resource.stamina);
        Assert.Equal(3, start.supporters.Count);
        Assert.Equal(3, start.friendRewards.Count);

        // The game reports one reward twice, and one that the stage doesn't give. Only the first entry is valid.
        var result = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
        {
            gameId = start.gameId, likePoint = 35_000, ageageCoin = 700, endState = EndState.Finished, isDorama = 1,
            rewards = [start.friendRewards[2], start.friendRewards[2], new RewardInfo { itemType = ItemKind.Item, itemId = ItemIds.Stones, count = 9999 }],
        });
        Assert.Equal((StoryState.Cleared, ClearRank.B), (result.state, result.clearRank));
        Assert.Equal([start.friendRewards[2].itemId, start.doramaReward.itemId], result.rewards.Select(reward => reward.itemId));
        Assert.Equal(2, result.rankUpRewards.Count);
        Assert.Contains(result.stories, story => story is { storyId: "stg_01_0002", state: StoryState.New });
        Assert.Contains(result.missions, mission => mission is { missionId: "mis_0_0001", state: MissionState.Cleared });
        Assert.Contains(result.missions, mission => mission is { missionId: "mis_0_0010", state: MissionState.InProgress, value: 1 });
        Assert.Equal(2, result.resource.rank);
        Assert.Equal(SystemErrorCode.STAGE_NOT_EXIST, client.PostForStatus(new RequestStoryPuzzleResult { gameId = start.gameId, endState = EndState.Finished }));
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, client.PostForStatus(new RequestStoryPuzzleStart { teamId = 1, storyId = "stg_01_0003" }));
    }

    [Fact]
    public void Coins_per_play_have_a_limit()
    {
        const int MaxCoinsPerPlay = 99_999;
        int coins = client.GetProfile().resource.ageageCoin;
        ResponseStoryPuzzleResult result = FinishStage(StartStage("stg_01_0001").gameId, coins: int.MaxValue);
        Assert.Equal(coins + MaxCoinsPerPlay, result.resource.ageageCoin);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(999)]
    public void New_rank_refills_stamina_but_never_reduces_it(int stamina)
    {
        string gameId = StartStage("stg_01_0001").gameId;
        server.ChangeState(client, state =>
        {
            state.Resource.exp = Tables.masterUserRank[1].exp;
            state.Resource.stamina = stamina;
        });
        ResourceInfo resource = FinishStage(gameId, likePoint: 35_000).resource;
        Assert.True(resource.rank > 1);
        int fullStamina = Tables.masterUserRank.Find(row => row.rank == resource.rank)!.stamina;
        Assert.Equal(Math.Max(stamina, fullStamina), resource.stamina);
    }

    [Fact]
    public void Experience_stays_full_at_the_highest_rank()
    {
        MasterUserRank highest = Tables.masterUserRank.MaxBy(static row => row.rank)!;
        server.ChangeState(client, state =>
        {
            state.Resource.rank = highest.rank - 2;
            state.Resource.exp = 3 * highest.exp;
        });
        ResponseStoryPuzzleResult result = FinishStage(StartStage("stg_01_0001").gameId, likePoint: 35_000);
        Assert.Equal((highest.rank, highest.exp), (result.resource.rank, result.resource.exp));
    }

    [Fact]
    public void Giving_up_always_succeeds_without_rewards()
    {
        var start = StartStage("stg_01_0001");
        for (int i = 0; i < 2; i++)
        {
            var result = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = start.gameId });
            Assert.Equal(NotCleared, result.state);
            Assert.Equal(start.resource.ToString(), result.resource.ToString());
        }
    }

    [Fact]
    public void Idols_train_up_to_the_highest_level_and_evolve()
    {
        foreach (string stage in new[] { "stg_01_0001", "stg_01_0002" })
            client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
            {
                gameId = StartStage(stage).gameId, likePoint = 35_000, ageageCoin = 20_000, endState = EndState.Finished, isPerfect = 1, rewards = [],
            });
        List<CardInfo> cards = client.GetProfile().cards;
        CardInfo idol = cards.Find(card => card.cardId == "crd_11_0009")!;
        List<long> notes = [.. cards.Where(card => card.cardId is "crd_91_1002" or "crd_92_1002").Select(card => card.uid)];
        List<long> ribbon = [cards.Find(card => card.cardId == "crd_72_1002")!.uid];
        Assert.Equal(SystemErrorCode.EVOL_CARD_NOT_MAX_LEVEL, client.PostForStatus(new RequestCardEvolution { cardUid = idol.uid, materialUids = ribbon }));

        server.ChangeState(client, state => state.Cards.Find(card => card.uid == idol.uid)!.attachedCardId = "friend");
        var lesson = client.Post<ResponseCardComposite>(new RequestCardComposite { cardUid = idol.uid, materialUids = notes });
        Assert.Equal((20, 0), (lesson.card.level, lesson.card.exp));
        Assert.Equal("friend", lesson.card.attachedCardId);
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
        long cardInTeam = cards[0].uid;
        foreach (long uid in new[] { cardInTeam, note.uid })
        {
            Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardSell { cardUids = [uid] }));
            Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardComposite { cardUid = cards[1].uid, materialUids = [uid] }));
        }

        const long Ribbon = 1000;
        MasterEvolution step = Tables.masterEvolution.Find(static row => row.item2_id == "")!;
        server.ChangeState(client, state =>
        {
            state.Cards[0].cardId = step.card_id;
            state.Cards[0].level = 99;
            state.Cards.Add(new CardInfo { uid = Ribbon, cardId = step.item1_id, level = 1, favorite = 1, attachedCardId = "" });
        });
        Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardEvolution { cardUid = cardInTeam, materialUids = [Ribbon] }));
    }

    [Fact]
    public void Cards_that_do_not_fit_are_merged_into_one_present()
    {
        MasterTowerShopItem offer = Tables.masterTowerShopItem.Find(static row => row is { item_type: ItemKind.Card, daily_limit_count: > 1 })!;
        server.ChangeState(client, state =>
        {
            state.Items[offer.cost_item_id] = 1000;
            for (int uid = 1000; uid < 1500; uid++)
                state.Cards.Add(new CardInfo { uid = uid, cardId = offer.item_id, level = 1, attachedCardId = "" });
        });
        for (int i = 0; i < 2; i++)
            client.Post<ResponseTowerBuyShopItem>(new RequestTowerBuyShopItem { towerShopItemId = offer.id, count = 1 });
        PresentInfo cards = Assert.Single(client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents, present => present.title == offer.name);
        Assert.Equal((offer.item_id, 2 * offer.item_count), (cards.itemId, cards.count));
    }

    [Fact]
    public void Tower_accepts_idols_but_no_materials()
    {
        ReplaceStoredState("json_set(state, '$.Cards[#-1].cardId', 'crd_31_0005')");
        List<CardInfo> cards = client.GetProfile().cards;
        CardInfo material = cards[^2], idol = cards[^1];
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, client.PostForStatus(new RequestTowerCardExchange { cardUids = [material.uid] }));
        var exchange = client.Post<ResponseTowerCardExchange>(new RequestTowerCardExchange { cardUids = [idol.uid] });
        Assert.Equal([("itm_gold_point", 15)], exchange.items.Select(item => (item.itemId, item.count)));
        Assert.Equal(cards.Count - 1, client.GetProfile().cards.Count);
    }

    [Fact]
    public void Stamina_recovers_over_time_and_can_be_bought_beyond_the_maximum()
    {
        // Time at full stamina doesn't count. Time left over after a recovered point counts toward the next one.
        int secondsPerPoint = GetSetting("stamina_recover_second");
        server.Clock.Now += TimeSpan.FromHours(1);
        int fullStamina = client.GetProfile().resource.stamina;
        int remaining = StartStage("stg_01_0001").resource.stamina;
        server.Clock.Now += TimeSpan.FromSeconds(secondsPerPoint * 4 / 3);
        Assert.Equal(remaining + 1, client.GetProfile().resource.stamina);
        server.Clock.Now += TimeSpan.FromSeconds(secondsPerPoint * 2 / 3 + 1);
        Assert.Equal(remaining + 2, client.GetProfile().resource.stamina);
        var bought = client.Post<ResponseShopRecoverStamina>(new RequestShopRecoverStamina());
        Assert.Equal(remaining + 2 + fullStamina, bought.resource.stamina);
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
        OtherProfileInfo accepted = client.Post<ResponseFriendAccept>(new RequestFriendAccept { targetUserId = other.AccountId }).otherProfile;
        Assert.Equal((int)FriendState.Friends, accepted.friendState);
        for (int i = 0; i < 2; i++)
            Assert.Equal(10, client.Post<ResponseFriendLike>(new RequestFriendLike { targetUserId = other.AccountId }).otherProfile.likePoint);
        OtherProfileInfo friend = other.Post<ResponseFriendGetList>(new RequestFriendGetList())
            .friends.Single(friend => friend.userId == client.AccountId);
        Assert.Equal(((int)FriendState.Friends, 10, "あかり"), (friend.friendState, friend.likePoint, friend.name));

        friend = other.Post<ResponseFriendDisolve>(new RequestFriendDisolve { targetUserId = client.AccountId }).otherProfile;
        Assert.Equal(((int)FriendState.None, 0), (friend.friendState, friend.likePoint));
        Assert.Equal(0, client.Post<ResponseFriendLike>(new RequestFriendLike { targetUserId = other.AccountId }).otherProfile.likePoint);
    }

    [Fact]
    public void Recommended_players_remain_supporters_after_a_friend_request()
    {
        List<OtherProfileInfo> recommended = client.GetProfile().recommendUsers;
        while (recommended.Count > 0)
        {
            client.Post<ResponseFriendGetList>(new RequestFriendGetList());
            foreach (OtherProfileInfo other in recommended)
                client.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = other.userId });
            recommended = client.GetProfile().recommendUsers;
        }

        Assert.Equal(3, StartStage("stg_01_0001").supporters.Count);
    }

    [Fact]
    public void Expired_daily_missions_give_nothing_but_do_not_fail()
    {
        Assert.Contains(client.GetProfile().missions, mission => mission is { missionId: "mis_1_0001", state: MissionState.Cleared });
        server.Clock.Now += TimeSpan.FromDays(1);
        var response = client.Post<ResponseMissionReceive>(new RequestMissionReceive { missionIds = ["mis_1_0001"] });
        Assert.Empty(response.presents);
        Assert.Contains(response.missions, mission => mission is { missionId: "mis_1_0001", state: MissionState.InProgress });
    }

    [Fact]
    public void Accounts_are_transferred_by_code_and_password()
    {
        const string Password = "himitsu", LongestPassword = "himitsu12345", WrongPassword = "himitsu?";
        string code = CreateTransferCode(LongestPassword);
        using var device = new TestClient(() => server.Address);

        Assert.Equal(code, client.GetProfile().inheritCode);
        server.Clock.Now += TimeSpan.FromDays(31);
        Assert.Equal(TransferState.ExpiredCode, TransferAccount(device, code, Password).state);
        Assert.Equal("", client.GetProfile().inheritCode);

        code = CreateTransferCode(Password);
        string fullWidthCode = string.Concat(code.ToLowerInvariant().Select(static character => (char)(character - '!' + '！')));
        Assert.Equal(TransferState.UnknownCode, TransferAccount(device, "ABCDEFGHJKLM", Password).state);
        foreach (string input in new[] { code, "引きつぎコード / Transfer code: " + code.Insert(4, "-"), fullWidthCode })
            Assert.Equal(TransferState.WrongPassword, TransferAccount(device, input, WrongPassword).state);
        Assert.Equal(TransferState.Transferred, TransferAccount(device, code, Password).state);
        Assert.Equal(client.AccountId, TransferAccount(device, code, "ｈｉｍｉｔｓｕ").accountId);
        Assert.Equal(SystemErrorCode.MISSMATCH_SESSION_ID, client.PostForStatus(new RequestUserProfile()));

        Assert.Equal(SystemErrorCode.INHERITED_USER_ID, LogIn(client.Uuid));
        Assert.Equal(SystemErrorCode.LOGIN_FAILED, LogIn(Guid.NewGuid().ToString()));
        Assert.Equal(0, LogIn(device.Uuid));
        Assert.Equal(TransferState.UnknownCode, TransferAccount(device, code, Password).state);

        int LogIn(string uuid) => device.PostForStatus(new RequestAccountLogin { uuid = uuid, accountId = client.AccountId });
    }

    [Fact]
    public void Transfer_password_attempts_are_limited()
    {
        string code = CreateTransferCode("himitsu");
        using var device = new TestClient(() => server.Address);
        for (int attempt = 0; attempt < 10; attempt++)
            Assert.Equal(TransferState.WrongPassword, TransferAccount(device, code, "himitsu?").state);
        Assert.Equal(TransferState.ExpiredCode, TransferAccount(device, code, "himitsu").state);
    }

    [Fact]
    public void Full_width_passwords_from_older_versions_still_work()
    {
        string code = CreateTransferCode("himitsu");
        ReplaceStoredState("""
            json_set(state, '$.Transfer.Salt', 'AQ==', '$.Transfer.PasswordHash', 'TrhQE1xZKp6uOCGisZ9b56oLREGN+PPV+aOIdnD1KkE=')
            """);
        using var device = new TestClient(() => server.Address);
        Assert.Equal(TransferState.WrongPassword, TransferAccount(device, code, "１２３４５７").state);
        Assert.Equal(TransferState.Transferred, TransferAccount(device, code, "１２３４５６").state);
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
    /// Replaces the stored state with the result of an SQL expression. Also removes the state's hash, which no longer
    /// matches. The server accepts states without a hash, because older versions of the game didn't write one.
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

    /// <summary>The master data, requested on first use. Not updated when a new season starts.</summary>
    ResponseMasterGetList Tables => field ??= client.Post<ResponseMasterGetList>(new RequestMasterGetList());

    int GetSetting(string name) => int.Parse(Tables.masterGameConfig.Find(row => row.name == name)!.value);

    /// <summary>Buys a pack of stones and returns the number of free and paid stones received.</summary>
    (int Free, int Paid) Buy(MasterPurchase pack, string receipt, string setId = "", string bonusId = "", TestClient? buyer = null)
    {
        buyer ??= client;
        ResourceInfo before = buyer.GetProfile().resource;
        ResourceInfo after = buyer.Post<ResponseShopPurchase>(new RequestShopPurchase
        {
            receipt = receipt, productId = pack.product_id, purchaseBonusId = bonusId, purchaseSetItemId = setId,
        }).resource;
        return (after.freeJewel - before.freeJewel, after.payJewel - before.payJewel);
    }

    /// <summary>Returns how many times the player has bought a set, or null if it isn't for sale.</summary>
    int? GetPurchaseCount(MasterPurchaseSetItem set) => client.Post<ResponseShopGetItemList>(new RequestShopGetItemList())
        .purchaseSetItems.Find(offer => offer.purchaseSetItemId == set.id)?.payCount;

    string CreateTransferCode(string password) =>
        client.Post<ResponseUserRegisterInherit>(new RequestUserRegisterInherit { inheritPassword = password }).inheritCode;

    static ResponseAccountInherit TransferAccount(TestClient device, string code, string password) => device.Post<ResponseAccountInherit>(
        new RequestAccountInherit { uuid = device.Uuid, inheritCode = code, inheritPassword = password });

    ResponseShopGacha DrawGacha(string id, int cards) => client.Post<ResponseShopGacha>(new RequestShopGacha { gachaId = id, lotCount = cards });

    ResponseStoryPuzzleResult FinishStage(string gameId, int likePoint = 0, int coins = 0) => client.Post<ResponseStoryPuzzleResult>(
        new RequestStoryPuzzleResult { gameId = gameId, likePoint = likePoint, ageageCoin = coins, endState = EndState.Finished });

    ResponseStoryPuzzleStart StartStage(string id) =>
        client.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = id, skillItems = [] });
}
