using System.Security.Cryptography;
using System.Text;
using Microsoft.Data.Sqlite;
using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Tests the rules of the game with requests to the server. All prices and limits come from the master data.</summary>
public sealed class RuleTests : ServerTests
{
    const string FirstStage = "stg_01_0001", SecondStage = "stg_01_0002", ThirdStage = "stg_01_0003";

    /// <summary>The <c>state</c> in the result of a stage that was lost or given up.</summary>
    const int NotCleared = 0;

    /// <summary>An idol in every new player's team.</summary>
    const string Idol = "crd_11_0009";

    /// <summary>A material card for lessons.</summary>
    const string Note = "crd_93_1002";

    /// <summary>A password of the maximum length.</summary>
    const string Password = "himitsu12345";

    /// <summary>The game repeats a request if it gets no response, for example because the server has crashed.</summary>
    [Fact]
    public void Repeated_request_gets_the_same_response_and_costs_nothing()
    {
        int stones = client.GetProfile().resource.freeJewel;
        ResponseShopGacha firstResponse = DrawGacha(BeginnerGacha);
        byte[] request = client.LastRequestBody;

        server.Clock.Now += TimeSpan.FromMinutes(1);
        server.Restart();
        var repeatedResponse = RecordJson.Read<ResponseShopGacha>(client.Send("shop/gacha", request));

        Assert.Equal(firstResponse.cards.Select(card => card.uid), repeatedResponse.cards.Select(card => card.uid));
        Assert.Equal(stones - BeginnerGacha.cost_count, client.GetProfile().resource.freeJewel);
        // Only the time is new, because the game sets its clock by it.
        Assert.Equal(server.Clock.Now.ToUnixTimeSeconds(), repeatedResponse.time);
    }

    [Fact]
    public void Requests_from_before_the_last_login_are_rejected()
    {
        DrawGacha(BeginnerGacha);
        byte[] request = client.LastRequestBody;

        client.LogIn();

        var response = RecordJson.Read<ResponseBase>(client.Send("shop/gacha", request));
        Assert.Equal(SystemErrorCode.MISSMATCH_SESSION_ID, response.statusCode);
    }

    [Fact]
    public void Requests_with_a_wrong_hash_are_rejected()
    {
        string request = Encoding.UTF8.GetString(client.Sign(new RequestUserModifyName { name = "ほのみ" }));
        byte[] changedRequest = Encoding.UTF8.GetBytes(request.Replace("ほのみ", "よるね"));

        var response = RecordJson.Read<ResponseBase>(client.Send("user/modify_name", changedRequest));

        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, response.statusCode);
        Assert.Equal("あかり", client.GetProfile().profile.name);
    }

    [Fact]
    public void Receipts_are_credited_only_once()
    {
        const string Receipt = "receipt";
        using TestClient other = TestClient.CreatePlayerAfterTutorial(server, "もふ");

        Assert.Equal((StonePack.free_num, StonePack.pay_num), Buy(StonePack, receipt: Receipt));
        Assert.Equal((0, 0), Buy(StonePack, receipt: Receipt));
        Assert.Equal((0, 0), Buy(StonePack, receipt: Receipt, buyer: other));
    }

    [Fact]
    public void Unknown_products_cannot_be_bought()
    {
        var request = new RequestShopPurchase { receipt = "receipt", productId = "unknown" };
        Assert.Equal(SystemErrorCode.ITEM_SHOP_NOT_EXIST, client.PostForStatus(request));
    }

    [Fact]
    public void Purchase_bonuses_have_a_limit()
    {
        MasterPurchaseBonus bonus = Tables.masterPurchaseBonus[0];
        MasterPurchase pack = Tables.masterPurchase.Find(row => row.product_id == bonus.product_id)!;

        for (int i = 0; i < bonus.limit_count; i++)
            Assert.Equal((pack.free_num + bonus.free_num, pack.pay_num), Buy(pack, bonusId: bonus.id));
        Assert.Equal((pack.free_num, pack.pay_num), Buy(pack, bonusId: bonus.id));
    }

    /// <summary>A set consists of paid stones and items. After that, the player gets the free stones as usual.</summary>
    [Fact]
    public void Sets_replace_free_stones_until_their_limit_is_reached()
    {
        MasterPurchaseSetItem set = Tables.masterPurchaseSetItem.Find(static row => row.limit_count > 0)!;
        MasterPurchase pack = GetPack(set);

        for (int i = 0; i < set.limit_count; i++)
            Assert.Equal((0, pack.pay_num), Buy(pack, setId: set.id));
        Assert.Equal((pack.free_num, pack.pay_num), Buy(pack, setId: set.id));
        Assert.Equal(set.limit_count, GetPurchaseCount(set));
    }

    [Fact]
    public void Sets_expire_and_return_in_the_next_season()
    {
        DateTimeOffset firstDay = server.Clock.Now;
        MasterPurchaseSetItem set = Tables.masterPurchaseSetItem.Find(static row => row.close_at != "")!;
        DateTimeOffset closing = new(DateTime.Parse(set.close_at), firstDay.Offset);
        Buy(GetPack(set), setId: set.id);
        Assert.Equal(1, GetPurchaseCount(set));

        LogInAfter(closing - firstDay);
        Assert.Null(GetPurchaseCount(set));

        LogInAfter(firstDay + OneSeason - closing);
        Assert.Equal(0, GetPurchaseCount(set));
    }

    [Fact]
    public void Free_stones_are_spent_before_paid_ones()
    {
        int price = GetSetting(GameSetting.BoxPrice);
        server.ChangeState(client, state => (state.Resource.freeJewel, state.Resource.payJewel) = (1, price));

        ResourceInfo remaining = client.Post<ResponseShopExpandBox>(new RequestShopExpandBox()).resource;

        Assert.Equal((0, 1), (remaining.freeJewel, remaining.payJewel));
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

        var response = client.Post<ResponseShopBuyItem>(new RequestShopBuyItem { shopItemId = offer.id, count = 2 });

        Assert.Equal(offer.cost_item_count, response.resource.ageageCoin);
        Assert.Equal(2 * offer.item_count, Assert.Single(response.items).count);
    }

    /// <summary>
    /// A new season changes only the dates in the tables. So a player who has been online since the day before can
    /// still buy something, but after the next login, the game must use the new tables.
    /// </summary>
    [Fact]
    public void Outdated_tables_block_purchases_only_after_the_first_login_of_the_day()
    {
        server.ChangeState(client, static state => state.Resource.freeJewel = 100);
        int oldVersion = GetTablesVersion();

        server.Clock.Now += OneSeason;
        Assert.NotEqual(oldVersion, GetTablesVersion());
        Assert.Equal(TestClient.Success, client.PostForStatus(new RequestShopExpandBox { masterVersion = oldVersion }));

        client.LogIn();
        Assert.Equal(SystemErrorCode.INVALID_MASTER_VERSION, client.PostForStatus(new RequestShopExpandBox { masterVersion = oldVersion }));

        int GetTablesVersion() => client.Post<ResponseAccountBoot>(new RequestAccountBoot()).masterVersion;
    }

    [Fact]
    public void Beginner_gacha_guarantees_rare_cards()
    {
        List<CardInfo> cards = DrawGacha(BeginnerGacha).cards;

        Assert.Equal(BeginnerGacha.draw_count, cards.Count);
        int rareCards = cards.Count(card => GetRarity(card.cardId).rarity >= BeginnerGacha.fixed_rarity);
        Assert.InRange(rareCards, BeginnerGacha.fixed_count, cards.Count);
    }

    [Fact]
    public void Beginner_gacha_can_be_drawn_only_once_even_in_later_seasons()
    {
        Assert.DoesNotContain(BeginnerGacha.id, DrawGacha(BeginnerGacha).gachaIds);

        LogInAfter(OneSeason);

        Assert.Equal(SystemErrorCode.GACHA_LIMIT_COUNT, client.PostForStatus(CreateGachaRequest(BeginnerGacha)));
    }

    [Fact]
    public void Gachas_cannot_be_drawn_without_enough_stones()
    {
        MasterGacha gacha = Tables.masterGacha.Find(static row => row is { cost_item_id: ItemIds.Stones, limit_count: 0 })!;
        server.ChangeState(client, state => state.Resource.freeJewel = gacha.cost_count - 1);

        Assert.Equal(SystemErrorCode.GACHACOST_NOT_ENOUGHED, client.PostForStatus(CreateGachaRequest(gacha)));
    }

    [Fact]
    public void Starting_a_stage_costs_stamina_and_brings_three_supporters_with_gifts()
    {
        int stamina = client.GetProfile().resource.stamina;

        ResponseStoryPuzzleStart start = StartStage(FirstStage);

        Assert.Equal(stamina - GetStage(FirstStage).stamina, start.resource.stamina);
        Assert.Equal(3, start.supporters.Count);
        Assert.Equal(3, start.friendRewards.Count);
    }

    [Fact]
    public void Stage_with_too_few_likes_is_not_cleared_and_gives_no_rewards()
    {
        ResponseStoryPuzzleResult result = FinishStage(StartStage(FirstStage), new()
        {
            likePoint = GetStage(FirstStage).clear_like_point - 1, isPerfect = 1,
        });

        Assert.Equal(NotCleared, result.state);
        Assert.Equal(StoryState.Tried, Assert.Single(result.stories).state);
        Assert.Empty(result.rewards);
    }

    [Fact]
    public void Cleared_stage_gives_each_offered_reward_only_once()
    {
        ResponseStoryPuzzleStart start = StartStage(FirstStage);
        RewardInfo offered = start.friendRewards[0], notOffered = new() { itemType = ItemKind.Item, itemId = ItemIds.Stones, count = 9999 };

        ResponseStoryPuzzleResult result = FinishStage(start, new()
        {
            likePoint = GetStage(FirstStage).clear_like_point, isDorama = 1, rewards = [offered, offered, notOffered],
        });

        // The stage can also give a random panel of a music record.
        IEnumerable<RewardInfo> rewards = result.rewards.Where(reward => reward.itemType != ItemKind.SoundPart);
        Assert.Equal([offered.itemId, start.doramaReward.itemId], rewards.Select(reward => reward.itemId));
    }

    [Fact]
    public void Clear_rank_depends_on_the_likes_and_includes_the_rewards_for_lower_ranks()
    {
        MasterStage stage = GetStage(FirstStage);

        ResponseStoryPuzzleResult result = FinishStage(StartStage(FirstStage), new() { likePoint = stage.rank_b_like_point });

        Assert.Equal(ClearRank.B, result.clearRank);
        Assert.Equal([stage.rank_c_first_gift_id, stage.rank_b_first_gift_id], result.rankUpRewards.Select(reward => reward.itemId));
    }

    [Fact]
    public void Clearing_a_main_stage_opens_the_next_one()
    {
        ResponseStoryPuzzleResult result = ClearStage(FirstStage);

        Assert.Equal(StoryState.Cleared, result.state);
        Assert.Contains(result.stories, story => story is { storyId: SecondStage, state: StoryState.New });
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, client.PostForStatus(new RequestStoryPuzzleStart { teamId = 1, storyId = ThirdStage }));
    }

    [Fact]
    public void Clearing_a_main_stage_counts_for_missions()
    {
        List<MasterMission> missions = Tables.masterMission.FindAll(static row => row.condition_type == (int)MissionCondition.MainStageCleared);
        string clearFirstStage = missions.Find(static row => row.condition_value == 1)!.id;
        string clearSixthStage = missions.Find(static row => row.condition_value == 6)!.id;

        ResponseStoryPuzzleResult result = ClearStage(FirstStage);

        Assert.Equal(MissionState.Cleared, result.missions.Find(mission => mission.missionId == clearFirstStage)!.state);
        MissionInfo unfinished = result.missions.Find(mission => mission.missionId == clearSixthStage)!;
        Assert.Equal((MissionState.InProgress, 1), (unfinished.state, unfinished.value));
    }

    [Fact]
    public void Play_can_be_finished_only_once()
    {
        ResponseStoryPuzzleStart start = StartStage(FirstStage);
        FinishStage(start, new());

        var repeatedResult = new RequestStoryPuzzleResult { gameId = start.gameId, endState = EndState.Finished };
        Assert.Equal(SystemErrorCode.STAGE_NOT_EXIST, client.PostForStatus(repeatedResult));
    }

    [Fact]
    public void Coins_per_play_have_a_limit()
    {
        const int MaxCoinsPerPlay = 99_999;
        int coins = client.GetProfile().resource.ageageCoin;

        ResponseStoryPuzzleResult result = FinishStage(StartStage(FirstStage), new() { ageageCoin = int.MaxValue });

        Assert.Equal(coins + MaxCoinsPerPlay, result.resource.ageageCoin);
    }

    /// <summary>Players can have more stamina than the maximum, because they can buy it.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(999)]
    public void New_rank_refills_stamina_but_never_reduces_it(int stamina)
    {
        MasterUserRank secondRank = Tables.masterUserRank.Find(static row => row.rank == 2)!;
        ResponseStoryPuzzleStart start = StartStage(FirstStage);
        server.ChangeState(client, state => (state.Resource.exp, state.Resource.stamina) = (secondRank.exp - 1, stamina));

        ResourceInfo resource = FinishStage(start, new() { likePoint = GetStage(FirstStage).clear_like_point }).resource;

        Assert.Equal(secondRank.rank, resource.rank);
        Assert.Equal(Math.Max(stamina, secondRank.stamina), resource.stamina);
    }

    [Fact]
    public void Experience_stays_full_at_the_highest_rank()
    {
        MasterUserRank highest = Tables.masterUserRank.MaxBy(static row => row.rank)!;
        server.ChangeState(client, state =>
        {
            state.Resource.rank = highest.rank - 2;
            // Enough for the last two ranks, and to fill the gauge again.
            state.Resource.exp = 3 * highest.exp;
        });

        ResourceInfo resource = ClearStage(FirstStage).resource;

        Assert.Equal((highest.rank, highest.exp), (resource.rank, resource.exp));
    }

    /// <summary>Giving up is the only way out of a stage, so it must work even if the server has forgotten the play.</summary>
    [Fact]
    public void Giving_up_always_succeeds_without_rewards()
    {
        ResponseStoryPuzzleStart start = StartStage(FirstStage);

        for (int attempt = 0; attempt < 2; attempt++)
        {
            var result = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = start.gameId, endState = EndState.GivenUp });
            Assert.Equal(NotCleared, result.state);
            Assert.Equal(start.resource.ToString(), result.resource.ToString());
        }
    }

    [Fact]
    public void Lessons_use_up_the_notes_and_stop_at_the_highest_level()
    {
        long idol = FindCard(Idol);
        List<long> notes = [AddCard(Note), AddCard(Note)];

        var lesson = client.Post<ResponseCardComposite>(new RequestCardComposite { cardUid = idol, materialUids = notes });

        Assert.Equal((GetRarity(Idol).max_level, 0), (lesson.card.level, lesson.card.exp));
        Assert.Equal(notes, lesson.lostUids);
        Assert.Equal(SystemErrorCode.CARD_NOT_FOUND, client.PostForStatus(new RequestCardComposite { cardUid = idol, materialUids = notes }));
    }

    [Fact]
    public void Lessons_without_a_friend_ticket_keep_the_attached_friend()
    {
        long idol = FindCard(Idol);
        ChangeCard(idol, static card => card.attachedCardId = "friend");

        var lesson = client.Post<ResponseCardComposite>(new RequestCardComposite { cardUid = idol, materialUids = [AddCard(Note)] });

        Assert.Equal("friend", lesson.card.attachedCardId);
    }

    [Fact]
    public void Idols_evolve_at_the_highest_level()
    {
        const int Price = 2000;
        MasterEvolution evolution = Tables.masterEvolution.Find(static row => row.card_id == Idol)!;
        long idol = FindCard(Idol);
        var request = new RequestCardEvolution { cardUid = idol, materialUids = [AddCard(evolution.item1_id)] };
        server.ChangeState(client, static state => state.Resource.ageageCoin = Price);

        ChangeCard(idol, card => card.level = GetRarity(Idol).max_level - 1);
        Assert.Equal(SystemErrorCode.EVOL_CARD_NOT_MAX_LEVEL, client.PostForStatus(request));

        ChangeCard(idol, card => card.level = GetRarity(Idol).max_level);
        var response = client.Post<ResponseCardEvolution>(request);
        Assert.Equal((evolution.evolution_card_id, 1), (response.card.cardId, response.card.level));
        Assert.Equal(0, response.resource.ageageCoin);
        Assert.Contains(evolution.evolution_card_id, client.GetProfile().cardHistory);
    }

    [Fact]
    public void Team_members_and_favorites_cannot_be_sold_or_used_up()
    {
        long idol = FindCard(Idol), leader = client.GetProfile().profile.leaderCardUid, favorite = AddCard(Note);
        client.Post<ResponseCardModifyFavorites>(new RequestCardModifyFavorites { favoriteUids = [favorite], unfavoriteUids = [] });

        Assert.All([leader, favorite], card =>
        {
            Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardSell { cardUids = [card] }));
            Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardComposite { cardUid = idol, materialUids = [card] }));
        });
    }

    [Fact]
    public void Favorites_cannot_be_used_up_in_an_evolution()
    {
        long idol = FindCard(Idol), ribbon = AddCard(Tables.masterEvolution.Find(static row => row.card_id == Idol)!.item1_id);
        ChangeCard(idol, card => card.level = GetRarity(Idol).max_level);
        ChangeCard(ribbon, static card => card.favorite = 1);

        Assert.Equal(SystemErrorCode.CARD_IN_TEAM, client.PostForStatus(new RequestCardEvolution { cardUid = idol, materialUids = [ribbon] }));
    }

    [Fact]
    public void Cards_that_do_not_fit_are_merged_into_one_present()
    {
        MasterTowerShopItem offer = Tables.masterTowerShopItem.Find(static row => row is { item_type: ItemKind.Card, daily_limit_count: > 1 })!;
        server.ChangeState(client, state =>
        {
            const int MoreCardsThanFit = 500;
            state.Cards.AddRange(Enumerable.Range(1000, MoreCardsThanFit).Select(static uid => new CardInfo { uid = uid, cardId = Note, attachedCardId = "" }));
            state.Items[offer.cost_item_id] = 2 * offer.cost_item_count;
        });

        for (int i = 0; i < 2; i++)
            client.Post<ResponseTowerBuyShopItem>(new RequestTowerBuyShopItem { towerShopItemId = offer.id, count = 1 });

        List<PresentInfo> presents = client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents;
        PresentInfo cards = Assert.Single(presents, present => present.title == offer.name);
        Assert.Equal((offer.item_id, 2 * offer.item_count), (cards.itemId, cards.count));
    }

    [Fact]
    public void Tower_exchanges_idols_but_no_materials()
    {
        const string RareIdol = "crd_31_0005";
        long idol = AddCard(RareIdol), note = AddCard(Note);

        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, client.PostForStatus(new RequestTowerCardExchange { cardUids = [note] }));
        var exchange = client.Post<ResponseTowerCardExchange>(new RequestTowerCardExchange { cardUids = [idol] });

        ItemInfo bells = Assert.Single(exchange.items);
        Assert.Equal((ItemIds.GoldenBells, GetRarity(RareIdol).tower_price1), (bells.itemId, bells.count));
        Assert.DoesNotContain(client.GetProfile().cards, card => card.uid == idol);
    }

    [Fact]
    public void Stamina_recovers_over_time()
    {
        TimeSpan timePerPoint = TimeSpan.FromSeconds(GetSetting(GameSetting.StaminaInterval));

        // Time at full stamina doesn't count.
        server.Clock.Now += timePerPoint / 2;
        int stamina = StartStage(FirstStage).resource.stamina;
        server.Clock.Now += timePerPoint / 2;
        Assert.Equal(stamina, client.GetProfile().resource.stamina);

        // Time left over after a recovered point counts toward the next one.
        server.Clock.Now += timePerPoint;
        Assert.Equal(stamina + 1, client.GetProfile().resource.stamina);
        server.Clock.Now += timePerPoint / 2;
        Assert.Equal(stamina + 2, client.GetProfile().resource.stamina);
    }

    [Fact]
    public void Bought_stamina_is_added_even_beyond_the_maximum()
    {
        int fullStamina = client.GetProfile().resource.stamina;
        int remaining = StartStage(FirstStage).resource.stamina;

        var response = client.Post<ResponseShopRecoverStamina>(new RequestShopRecoverStamina());

        Assert.Equal(remaining + fullStamina, response.resource.stamina);
        Assert.Equal(SystemErrorCode.STAMINA_IS_MAX, client.PostForStatus(new RequestShopRecoverStamina()));
    }

    [Fact]
    public void Expired_daily_missions_give_nothing_but_do_not_fail()
    {
        const string LogInToday = "mis_1_0001";
        Assert.Equal(MissionState.Cleared, GetState(client.GetProfile().missions));

        server.Clock.Now += TimeSpan.FromDays(1);
        var response = client.Post<ResponseMissionReceive>(new RequestMissionReceive { missionIds = [LogInToday] });

        Assert.Empty(response.presents);
        Assert.Equal(MissionState.InProgress, GetState(response.missions));

        static int GetState(List<MissionInfo> missions) => missions.Find(static mission => mission.missionId == LogInToday)!.state;
    }

    [Fact]
    public void Transferred_account_can_only_be_used_on_the_new_device()
    {
        string code = CreateTransferCode();
        using var newDevice = new TestClient(() => server.Address);

        Assert.Equal(TransferState.Transferred, TransferAccount(newDevice, code));

        Assert.Equal(SystemErrorCode.MISSMATCH_SESSION_ID, client.PostForStatus(new RequestUserProfile()));
        Assert.Equal(SystemErrorCode.INHERITED_USER_ID, LogIn(client.Uuid));
        Assert.Equal(SystemErrorCode.LOGIN_FAILED, LogIn(Guid.NewGuid().ToString()));
        Assert.Equal(TestClient.Success, LogIn(newDevice.Uuid));

        int LogIn(string uuid) => newDevice.PostForStatus(new RequestAccountLogin { uuid = uuid, accountId = client.AccountId });
    }

    /// <summary>Until the login, the device may have to repeat the transfer because it got no response.</summary>
    [Fact]
    public void Transfer_code_is_valid_until_the_new_device_logs_in()
    {
        string code = CreateTransferCode();
        using var newDevice = new TestClient(() => server.Address);

        Assert.Equal(TransferState.Transferred, TransferAccount(newDevice, code));
        Assert.Equal(TransferState.Transferred, TransferAccount(newDevice, code));

        newDevice.Post<ResponseAccountLogin>(new RequestAccountLogin { uuid = newDevice.Uuid, accountId = client.AccountId });
        Assert.Equal(TransferState.UnknownCode, TransferAccount(newDevice, code));
    }

    [Fact]
    public void Transfer_code_expires_after_a_month()
    {
        string code = CreateTransferCode();
        Assert.Equal(code, client.GetProfile().inheritCode);

        server.Clock.Now += TimeSpan.FromDays(31);

        using var newDevice = new TestClient(() => server.Address);
        Assert.Equal(TransferState.ExpiredCode, TransferAccount(newDevice, code));
        Assert.Equal("", client.GetProfile().inheritCode);
    }

    [Fact]
    public void Transfer_code_and_password_can_be_typed_in_different_ways()
    {
        string code = CreateTransferCode();
        using var newDevice = new TestClient(() => server.Address);

        Assert.Equal(TransferState.Transferred, TransferAccount(newDevice, "引きつぎコード / Transfer code: " + code.Insert(4, "-")));
        Assert.Equal(TransferState.Transferred, TransferAccount(newDevice, ToFullWidth(code.ToLowerInvariant())));
        Assert.Equal(TransferState.Transferred, TransferAccount(newDevice, code, ToFullWidth(Password)));
        Assert.Equal(TransferState.UnknownCode, TransferAccount(newDevice, "ABCDEFGHJKLM"));
    }

    [Fact]
    public void Transfer_password_attempts_are_limited()
    {
        const int MaxAttempts = 10;
        string code = CreateTransferCode();
        using var newDevice = new TestClient(() => server.Address);

        for (int attempt = 0; attempt < MaxAttempts; attempt++)
            Assert.Equal(TransferState.WrongPassword, TransferAccount(newDevice, code, "wrong"));
        Assert.Equal(TransferState.ExpiredCode, TransferAccount(newDevice, code));
    }

    /// <summary>Older versions of the game didn't convert full-width passwords before hashing them.</summary>
    [Fact]
    public void Full_width_passwords_from_older_versions_still_work()
    {
        const string OldPassword = "１２３４５６", WrongPassword = "１２３４５７";
        string code = CreateTransferCode();
        server.ChangeState(client, static state => state.Transfer!.PasswordHash =
            Rfc2898DeriveBytes.Pbkdf2(OldPassword, state.Transfer.Salt, iterations: 100_000, HashAlgorithmName.SHA256, outputLength: 32));
        using var newDevice = new TestClient(() => server.Address);

        Assert.Equal(TransferState.WrongPassword, TransferAccount(newDevice, code, WrongPassword));
        Assert.Equal(TransferState.Transferred, TransferAccount(newDevice, code, OldPassword));
    }

    /// <summary>Older saves lack some properties and the hash. They can also contain the same stage twice.</summary>
    [Fact]
    public void Saves_from_older_versions_still_load()
    {
        server.Stop();
        using (var database = new SqliteConnection($"Data Source={server.DatabaseFile};Pooling=false"))
        {
            database.Open();
            using SqliteCommand command = database.CreateCommand();
            command.CommandText = """
                update player set state = cast(json_insert(
                    json_remove(state, '$.Friends', '$.Season', '$.MissionsTold', '$.SnsRecover', '$.Digest'),
                    '$.Stories[#]', json_extract(state, '$.Stories[0]')) as blob)
                """;
            Assert.Equal(1, command.ExecuteNonQuery());
        }

        server.Restart();

        Assert.Equal(Tutorial.StepCount, client.GetProfile().profile.stepId);
        Assert.NotEmpty(client.Post<ResponseUserHome>(new RequestUserHome()).notices);
    }

    /// <summary>The master data, requested on first use. Not updated when a new season starts.</summary>
    ResponseMasterGetList Tables => field ??= client.Post<ResponseMasterGetList>(new RequestMasterGetList());

    /// <summary>A gacha for eleven cards that every player can draw once.</summary>
    MasterGacha BeginnerGacha => Tables.masterGacha.Find(static row => row.id == "gch_0001_11")!;

    /// <summary>A pack with free and paid stones.</summary>
    MasterPurchase StonePack => Tables.masterPurchase.Find(static row => row is { free_num: > 0, pay_num: > 0 })!;

    /// <summary>Returns the pack with the same number of paid stones as the set.</summary>
    MasterPurchase GetPack(MasterPurchaseSetItem set) => Tables.masterPurchase.Find(row => row.pay_num == set.pay_num)!;

    MasterStage GetStage(string id) => Tables.masterStage.Find(row => row.id == id)!;

    MasterRarity GetRarity(string cardId)
    {
        MasterCard card = Tables.masterCard.Find(row => row.id == cardId)!;
        return Tables.masterRarity.Find(row => row.rarity == card.rarity)!;
    }

    int GetSetting(GameSetting setting) => int.Parse(Tables.masterGameConfig.Find(row => row.name == setting.Name)!.value);

    /// <summary>Buys a pack of stones and returns the number of free and paid stones received.</summary>
    /// <param name="receipt">The receipt for the payment, or null for a new one.</param>
    (int Free, int Paid) Buy(MasterPurchase pack, string? receipt = null, string setId = "", string bonusId = "", TestClient? buyer = null)
    {
        buyer ??= client;
        ResourceInfo before = buyer.GetProfile().resource;
        ResourceInfo after = buyer.Post<ResponseShopPurchase>(new RequestShopPurchase
        {
            receipt = receipt ?? Guid.NewGuid().ToString(), productId = pack.product_id, purchaseBonusId = bonusId, purchaseSetItemId = setId,
        }).resource;
        return (after.freeJewel - before.freeJewel, after.payJewel - before.payJewel);
    }

    /// <summary>Returns how many times the player has bought a set, or null if it isn't for sale.</summary>
    int? GetPurchaseCount(MasterPurchaseSetItem set) => client.Post<ResponseShopGetItemList>(new RequestShopGetItemList())
        .purchaseSetItems.Find(offer => offer.purchaseSetItemId == set.id)?.payCount;

    static RequestShopGacha CreateGachaRequest(MasterGacha gacha) => new() { gachaId = gacha.id, lotCount = gacha.draw_count };

    ResponseShopGacha DrawGacha(MasterGacha gacha) => client.Post<ResponseShopGacha>(CreateGachaRequest(gacha));

    ResponseStoryPuzzleStart StartStage(string id) =>
        client.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = id, skillItems = [] });

    ResponseStoryPuzzleResult FinishStage(ResponseStoryPuzzleStart start, RequestStoryPuzzleResult result)
    {
        result.gameId = start.gameId;
        result.endState = EndState.Finished;
        return client.Post<ResponseStoryPuzzleResult>(result);
    }

    ResponseStoryPuzzleResult ClearStage(string id) => FinishStage(StartStage(id), new() { likePoint = GetStage(id).clear_like_point });

    long FindCard(string id) => client.GetProfile().cards.Find(card => card.cardId == id)!.uid;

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

    string CreateTransferCode() =>
        client.Post<ResponseUserRegisterInherit>(new RequestUserRegisterInherit { inheritPassword = Password }).inheritCode;

    /// <summary>Moves the account to another device. Returns a <see cref="TransferState"/>.</summary>
    static int TransferAccount(TestClient device, string code, string password = Password) => device.Post<ResponseAccountInherit>(
        new RequestAccountInherit { uuid = device.Uuid, inheritCode = code, inheritPassword = password }).state;

    /// <summary>Converts text to the full-width characters that Japanese input methods produce.</summary>
    static string ToFullWidth(string text) => string.Concat(text.Select(static character => (char)(character - '!' + '！')));
}
