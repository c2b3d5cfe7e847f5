using System.Numerics;
using net;
using vosk;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Modes;

public sealed class TowerTests : ExistingPlayerTests
{
    const string SilverBellId = "itm_silver_point", GoldenBellId = "itm_gold_point";

    /// <summary>Shop item that costs silver bells and recovers stamina. It has a daily limit.</summary>
    const string MilkId = "tsi_0001";

    /// <summary>Number of silver bells for a like.</summary>
    const int BellsPerLike = 5;

    static TowerMain Tower => SceneObject.Find<TowerMain>();

    /// <summary>Contains the residents' measurements.</summary>
    static TowerChara Crowd => SceneObject.Find<TowerChara>();

    SceneObject[] Residents => game.Host.Get("Charas").Children;

    [Fact]
    public void Liked_resident_gives_silver_bells_once_a_day()
    {
        Open();
        var resident = Residents[0].Get<TowerResident>();

        game.Host.Tap(resident.Self);
        game.Host.RunUntil(static () => Tower.Info.YagiSilver == BellsPerLike);
        Assert.True(resident.Serif.Active);
        Assert.Equal("わーいっ♪", resident.SerifText.Text);
        Assert.Equal($"銀のすず +{BellsPerLike}", resident.PointText.Text);

        game.Host.RunFrames(40);
        game.Host.Tap(resident.Self);
        game.Host.RunFrames(40);
        Assert.Equal(BellsPerLike, Tower.Info.YagiSilver);
    }

    [Fact]
    public void Ticket_from_the_tower_shop_adds_a_floor()
    {
        int price = GetMasterData().masterTower.Find(static row => row.floor == 1)!.cost_count;
        SetSilverBells(price);
        Open();
        OpenShop();
        var ticket = SceneObject.Find<TowerShopRow>();
        Assert.Equal("もう一階チケット", ticket.Name.Text);

        game.Tap("BannerGrid/Banner/ButtonExchange");
        ConfirmPurchase();
        Assert.Equal("", ticket.Rest.Text);

        game.Tap("TitleRoot/BackButton");
        game.WaitForScene("TowerMain");
        game.Host.RunUntil(static () => Tower.FloorHeight > 0);
        Assert.Equal(2, Tower.Info.Floor);
        Assert.Equal(0, Tower.Info.YagiSilver);
        Assert.Equal(2, game.Server.GetState(player).Profile.towerFloor);
    }

    [Fact]
    public void Card_from_the_tower_shop_is_added_immediately()
    {
        game.Server.ChangeState(player, static state => state.Items[GoldenBellId] = 1000);
        Open();
        OpenShop();
        var card = WebMasterData.Instance.Master.masterTowerShopItem.Find(static row => row is { item_type: ItemKind.Card, daily_limit_count: > 0 })!;
        var row = game.Host.Get("BannerGrid").Children.First(row => row.Get<TowerShopRow>().Name.Text == card.name);
        int previousCards = CharacterData.Instance.GetCharaCount();

        // The row may be off-screen, so call its button's method directly.
        SceneObject.Find<TowerShopMain>().OnClickExchange(row);
        ConfirmPurchase();

        Assert.Equal(previousCards + card.item_count, CharacterData.Instance.GetCharaCount());
        Assert.Equal($"残り{card.daily_limit_count - 1}個", row.Get<TowerShopRow>().Rest.Text);
    }

    /// <summary>If the footer stayed enabled, a tap on it could interrupt the page transition.</summary>
    [Fact]
    public void Footer_is_disabled_while_a_shop_page_opens()
    {
        SetSilverBells(1000);
        Open();
        game.Tap("ButtonYagiShop");

        TapAndCheckFooter("ExchangeItem");
        game.WaitForScene("TowerShop");

        TapAndCheckFooter("BannerGrid/Banner/ButtonExchange");
        game.Tap("ConfirmRoot/Cancel");
        game.Host.RunUntil(IsFooterEnabled);

        // While stamina is full, buying milk only shows a message. Closing the message enables the footer again.
        game.Host.RunFrames();
        game.Host.Tap(game.Host.Get("BannerGrid").Child(1).FindChild("ButtonExchange"));
        game.AnswerDialog("Ok");
        game.Host.RunUntil(IsFooterEnabled);

        TapAndCheckFooter("TitleRoot/BackButton");
        game.WaitForScene("TowerMain");

        void TapAndCheckFooter(string button)
        {
            game.Tap(button);
            Assert.False(IsFooterEnabled(), $"The footer is still enabled after a tap on {button}.");
        }

        static bool IsFooterEnabled() => StartupGame.CanTap("Frame/Buttons/Team");
    }

    [Fact]
    public void Tower_without_a_login_has_sample_residents()
    {
        OpenWithoutLogin();

        Assert.Equal(Crowd.DebugCharaCnt, Residents.Length);
        Assert.Equal("1階", Tower.Info.FloorNo.Text);
        // The entrance hall, the first floor, and the next floor that can be unlocked.
        Assert.Equal(3, Tower.Floors.Length);
        var startPositions = GetPositions();
        game.Host.RunFrames(20 * 60);
        Assert.True(HasAnyMoved(startPositions), "No resident has moved in 20 seconds.");
    }

    [Fact]
    public void Like_without_a_login_sends_no_request()
    {
        OpenWithoutLogin();
        var resident = Residents[0].Get<TowerResident>();
        resident.Info.state = TowerResidentState.CanBeLiked;

        Crowd.OnClickCharaPiece(resident);
        game.Host.RunFrames(40);

        Assert.Empty(game.Proxy.RequestedPaths);
        Assert.Equal(TowerResidentState.Liked, resident.Info.state);
        Assert.False(Tower.ExitScene, "The buttons are still disabled.");
    }

    [Fact]
    public void Tower_shop_without_a_login_is_empty()
    {
        WebMasterData.Instance.RequestGetList(null);
        game.Host.RunUntil(static () => WebMasterData.Instance.IsRecv);

        Scenes.Load("TowerShop");
        game.Host.RunUntil(static () => StartupGame.CanTap("TitleRoot/BackButton"));

        Assert.False(game.Host.Get("BannerGrid").Child(0).Active);
    }

    [Fact]
    public void Residents_never_leave_the_floors()
    {
        const int TopFloor = 6;
        game.Server.ChangeState(player, static state => state.Profile.towerFloor = TopFloor);
        Open();
        Assert.True(Residents.Length >= 3);
        const float RoundingError = 0.1f;
        float maxX = Crowd.FloorWidth - Crowd.CharaRadius + RoundingError;
        var startPositions = GetPositions();

        for (int i = 0; i < 60 * 60; i++)
        {
            game.Host.RunFrames();
            foreach (var idol in Residents)
            {
                Assert.InRange(idol.Position.X, -maxX, maxX);
                Assert.True(idol.Position.Y > Tower.FloorHeight, $"{idol.Name} is below the first floor.");
                Assert.True(idol.Position.Y < Tower.FloorHeight * (TopFloor + 1), $"{idol.Name} is above the top floor.");
            }
        }

        Assert.True(HasAnyMoved(startPositions), "No resident has moved in a minute.");
    }

    Vector3[] GetPositions() => [.. Residents.Select(static idol => idol.Position)];

    bool HasAnyMoved(Vector3[] startPositions) =>
        GetPositions().Zip(startPositions).Any(static pair => Vector3.Distance(pair.First, pair.Second) > 20);

    [Fact]
    public void Residents_stay_idle_if_no_action_in_the_master_data_is_valid()
    {
        const int Solo = 1, Group = 2;
        Open();
        // Each row has the wrong type: act_001 IDs are for solo actions, and act_002 IDs are for group actions.
        WebMasterData.Instance.Master.masterTowerActionLottery =
        [
            new() { action_id = "act_002_0001", action_type = Solo, weight = 1 },
            new() { action_id = "act_001_0002", action_type = Group, weight = 1 },
            new() { action_id = "act_001_0001", action_type = Group, value1 = 100_000 },
        ];
        Scenes.Load("TowerMain");
        game.Host.RunUntil(static () => Tower.FloorHeight > 0 && !kx_uo.IsFadeDraw());

        for (int i = 0; i < 20 * 60; i++)
        {
            game.Host.RunFrames();
            foreach (var idol in Residents.Select(static idol => idol.Get<TowerResident>()))
            {
                Assert.Equal(TowerChara.ActionT.Idle, idol.Action);
                Assert.True(idol.Timer < 7, "The idle time comes from an invalid row.");
            }
        }
    }

    [Fact]
    public void Fourteen_residents_on_one_floor_stand_in_three_rows()
    {
        AddIdols(14);
        Open();

        var residentsPerRow = Residents.CountBy(static idol => idol.Get<TowerResident>().Row)
            .OrderBy(static row => row.Key)
            .Select(static row => row.Value);
        Assert.Equal([5, 5, 4], residentsPerRow);
    }

    [Fact]
    public void Residents_of_a_crowded_floor_can_be_tapped_most_of_the_time()
    {
        const int Seconds = 40, MaxCoveredSeconds = 8;
        AddIdols(14);
        Open();
        var residents = Residents;
        int[] coveredSeconds = new int[residents.Length];

        for (int second = 0; second < Seconds; second++)
        {
            game.Host.RunFrames(60);
            for (int i = 0; i < residents.Length; i++)
            {
                if (TouchMap.FindTouchPoint(residents[i], out _) == null)
                    coveredSeconds[i]++;
            }
        }

        // Jumping or running residents may cover others for a moment.
        Assert.All(coveredSeconds, static seconds => Assert.InRange(seconds, 0, MaxCoveredSeconds));
    }

    [Fact]
    public void Repeated_taps_move_a_resident_to_the_first_row_with_space_on_another_floor()
    {
        const int RowCapacity = 4;
        AddIdols(12);
        game.Server.ChangeState(player, static state =>
        {
            state.Profile.towerFloor = 2;
            // The first tap on a resident would otherwise be a like.
            state.Tower.Liked.UnionWith(Enumerable.Range(1, 12).Select(static idol => $"chr_{idol:0000}"));
        });
        Open();
        var residents = Residents.Select(static child => child.Get<TowerResident>()).ToArray();
        var idol = residents.First(static idol => idol.Floor == 1);
        int newRow = residents.Where(static idol => idol.Floor == 2).CountBy(static idol => idol.Row).Count(static row => row.Value >= RowCapacity);

        for (int tap = 0; tap < Crowd.MoveTapCnt; tap++)
            game.Host.Tap(idol.Self);
        game.Host.RunUntil(() => idol.Floor == 2 && !idol.IsExclusive);
        game.Host.RunFrames(20);

        Assert.Equal(newRow, idol.Row);
        float ground = (2 * Tower.FloorHeight) + Crowd.FloorHeight;
        Assert.Equal(ground + (newRow * Crowd.BenchHeight) + Crowd.CharaRadius, idol.Position.Y, 1f);
        Assert.All(Tower.Floors[2].Benches.Take(newRow), static bench => Assert.True(bench.Active));
    }

    [Fact]
    public void Floors_of_the_same_design_share_a_texture()
    {
        // In the master data, these floors have the same image.
        const int First = 1, Second = 9;
        game.Server.ChangeState(player, static state => state.Profile.towerFloor = Second);
        Open();

        var room = Tower.Floors[First].Room.Texture;
        Assert.NotNull(room);
        Assert.Same(room, Tower.Floors[Second].Room.Texture);
    }

    [Fact]
    public void Like_gives_bells_even_if_the_player_leaves_before_the_response()
    {
        Open();
        game.Host.HoldResponses = true;
        game.Host.Tap(Residents[0]);
        game.Host.RunFrames(3);

        Footer.Instance.OnClickHomeButton();
        game.Host.RunUntil(static () => Scenes.Active != "TowerMain");
        game.Host.HoldResponses = false;
        game.WaitForScene("Home");

        game.Host.RunUntil(() => game.Server.GetState(player).Items.GetValueOrDefault(SilverBellId) == BellsPerLike);
        Assert.Equal(BellsPerLike, TowerPointInfo.GetItemCount(SilverBellId));
    }

    [Fact]
    public void Flicked_resident_stays_on_the_ground()
    {
        Open();
        var idol = Residents[0];
        float ground = idol.Position.Y;
        var point = TouchMap.FindTouchPoint(idol, out string reason) ?? throw new InvalidOperationException(reason);

        game.Host.Drag(point, point + new Vector2(0, 60), frames: 0);
        game.Host.RunFrames(3);

        Assert.Equal(ground, idol.Position.Y, 1f);
    }

    /// <summary>A limit of 0 means that there is none.</summary>
    [Theory]
    [InlineData(0, 0, 0, 0, null)]
    [InlineData(3, 3, 10, 4, 0)]
    [InlineData(3, 1, 5, 4, 1)]
    [InlineData(3, 0, 5, 6, 0)]
    public void Remaining_count_uses_the_lowest_limit(int dailyLimit, int dailyCount, int totalLimit, int totalCount, int? expected)
    {
        var offer = new TowerOffer
        {
            Row = new() { daily_limit_count = dailyLimit, limit_count = totalLimit },
            PurchaseCounts = new() { dailyCount = dailyCount, totalCount = totalCount },
        };
        Assert.Equal(expected, offer.Remaining);
    }

    [Fact]
    public void Tower_shop_has_a_daily_limit()
    {
        int limit = GetMilk().daily_limit_count;
        SetSilverBells(1000);

        Assert.Equal(SystemErrorCode.TOWER_SHOP_ITEM_LIMIT_COUNT, player.PostForStatus(CreateMilkOrder(limit + 1)));
        BuyMilk(limit);
        Assert.Equal(SystemErrorCode.TOWER_SHOP_ITEM_LIMIT_COUNT, player.PostForStatus(CreateMilkOrder(1)));

        LogInAt(game.Server.Clock.Now.AddDays(1));
        BuyMilk(limit);
    }

    [Fact]
    public void Tower_shop_rejects_an_order_of_zero_items() =>
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, player.PostForStatus(CreateMilkOrder(0)));

    [Fact]
    public void Tower_shop_charges_the_price_for_each_item()
    {
        int price = GetMilk().cost_item_count;
        SetSilverBells(1000);

        BuyMilk(2);

        Assert.Equal(1000 - (2 * price), player.GetProfile().items.Find(static item => item.itemId == SilverBellId)!.count);
    }

    [Fact]
    public void Purchase_counts_restart_each_day_week_and_month()
    {
        SetSilverBells(1000);
        DateTimeOffset tuesday = game.Server.Clock.Now;

        Assert.Equal((Today: 1, ThisWeek: 1, ThisMonth: 1, Total: 1), BuyAt(tuesday));
        Assert.Equal((2, 2, 2, 2), BuyAt(tuesday));
        Assert.Equal((1, 3, 3, 3), BuyAt(tuesday.AddDays(1)));

        DateTimeOffset sunday = tuesday.AddDays(5), monday = tuesday.AddDays(6);
        Assert.Equal((1, 4, 4, 4), BuyAt(sunday));
        Assert.Equal((1, 1, 5, 5), BuyAt(monday));

        Assert.Equal((1, 1, 1, 6), BuyAt(monday.AddMonths(1)));

        (int Today, int ThisWeek, int ThisMonth, int Total) BuyAt(DateTimeOffset time)
        {
            LogInAt(time);
            TowerShopItemInfo counts = BuyMilk(1).towerShopItemInfo;
            return (counts.dailyCount, counts.weeklyCount, counts.monthlyCount, counts.totalCount);
        }
    }

    [Fact]
    public void Two_cups_of_milk_recover_twice_the_stamina()
    {
        int staminaPerCup = GetStaminaFrom(cups: 1);
        Assert.True(staminaPerCup > 0);
        Assert.Equal(2 * staminaPerCup, GetStaminaFrom(cups: 2));

        int GetStaminaFrom(int cups)
        {
            // Start above the maximum, so that stamina doesn't recover during the test.
            const int Stamina = 999;
            SetSilverBells(1000);
            game.Server.ChangeState(player, static state =>
            {
                state.Resource.stamina = Stamina;
                // Reset the daily limit.
                state.Tower.Bought = [];
            });
            return BuyMilk(cups).resource.stamina - Stamina;
        }
    }

    [Fact]
    public void Each_resident_can_be_liked_once_a_day()
    {
        string idol = player.Post<ResponseTowerStatus>(new RequestTowerStatus()).characterStatus[0].characterId;

        Assert.True(TryLike());
        Assert.False(TryLike());

        LogInAt(game.Server.Clock.Now.AddDays(1));
        Assert.True(TryLike());

        // Returns whether the like was accepted. Only then does the response contain bells.
        bool TryLike() => player.Post<ResponseTowerLike>(new RequestTowerLike { characterId = idol }).items.Count > 0;
    }

    [Fact]
    public void Goat_cannot_be_liked_before_moving_in() =>
        Assert.Equal(SystemErrorCode.TOWER_CHARACTER_NOT_EXIST, player.PostForStatus(new RequestTowerLike { characterId = "chr_1002" }));

    ResponseMasterGetList GetMasterData() => player.Post<ResponseMasterGetList>(new RequestMasterGetList());

    MasterTowerShopItem GetMilk() => GetMasterData().masterTowerShopItem.Find(static row => row.id == MilkId)!;

    static RequestTowerBuyShopItem CreateMilkOrder(int count) => new() { towerShopItemId = MilkId, count = count };

    ResponseTowerBuyShopItem BuyMilk(int count) => player.Post<ResponseTowerBuyShopItem>(CreateMilkOrder(count));

    void SetSilverBells(int count) => game.Server.ChangeState(player, state => state.Items[SilverBellId] = count);

    void LogInAt(DateTimeOffset time)
    {
        game.Server.Clock.Now = time;
        player.LogIn();
    }

    /// <summary>Gives the player a card of each of the first idols, who then live in the tower.</summary>
    void AddIdols(int count) => game.Server.ChangeState(player, state =>
    {
        for (int idol = 1; idol <= count; idol++)
        {
            // Idol 13 has no card of the lowest class.
            string card = idol == 13 ? "crd_31_0013" : $"crd_11_{idol:0000}";
            state.Cards.Add(new() { uid = ++state.LastCardUid, cardId = card, level = 1 });
        }
    });

    /// <summary>Starts the game and opens the tower.</summary>
    void Open()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
        NullScene.MoveNextScene("TowerMain");
        game.WaitForScene("TowerMain");
        game.Host.RunUntil(static () => Tower.FloorHeight > 0 && !kx_uo.IsFadeDraw());
        game.Host.RunFrames(3);
    }

    void OpenWithoutLogin()
    {
        Scenes.Load("TowerMain");
        game.Host.RunUntil(static () => StartupGame.CanTap("ButtonYagiShop"));
    }

    void OpenShop()
    {
        game.Tap("ButtonYagiShop");
        game.Tap("ExchangeItem");
        game.WaitForScene("TowerShop");
    }

    /// <summary>Confirms the purchase and returns to the list.</summary>
    void ConfirmPurchase()
    {
        game.Tap("ConfirmRoot/Decide");
        game.Tap("ResultRoot/Ok");
        game.Host.RunUntil(static () => StartupGame.CanTap("TitleRoot/BackButton"));
    }
}
