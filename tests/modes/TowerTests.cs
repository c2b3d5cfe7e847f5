using System.Numerics;
using net;
using vosk;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Modes;

public sealed class TowerTests : ExistingPlayerTests
{
    const string SilverBellId = "itm_silver_point", MilkId = "tsi_0001";

    static TowerMain Tower => SceneObject.Find<TowerMain>();

    [Fact]
    public void Hearts_earn_bells_that_buy_another_floor()
    {
        int price = player.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterTower.Find(static row => row.floor == 1)!.cost_count;
        game.Server.ChangeState(player, state => state.Items[SilverBellId] = price - 5);
        Open();
        var idol = game.Host.Get("Charas").Child(0);
        game.Host.Tap(idol);
        game.Host.RunUntil(() => Tower.Info.YagiSilver == price);
        Assert.True(idol.FindChild("Serif").Active);
        Assert.Equal("わーいっ♪", idol.Get<TowerResident>().SerifText.Text);
        Assert.Equal("銀のすず +5", idol.Get<TowerResident>().PointText.Text);

        // A second heart on the same day earns nothing.
        game.Host.RunFrames(40);
        game.Host.Tap(idol);
        game.Host.RunFrames(40);
        Assert.Equal(price, Tower.Info.YagiSilver);

        game.Tap("ButtonYagiShop");
        game.Tap("ExchangeItem");
        game.WaitForScene("TowerShop");
        Assert.Equal("もう一階チケット", SceneObject.Find<TowerShopRow>().Name.Text);
        game.Tap("BannerGrid/Banner/ButtonExchange");
        game.Tap("ConfirmRoot/Decide");
        game.Tap("ResultRoot/Ok");
        game.Host.RunUntil(static () => StartupGame.CanTap("TitleRoot/BackButton"));
        Assert.Equal("", SceneObject.Find<TowerShopRow>().Rest.Text);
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
        game.Server.ChangeState(player, static state => state.Items["itm_gold_point"] = 1000);
        Open();
        game.Tap("ButtonYagiShop");
        game.Tap("ExchangeItem");
        game.WaitForScene("TowerShop");
        var card = WebMasterData.Instance.Master.masterTowerShopItem.Find(static row => row is { item_type: ItemKind.Card, daily_limit_count: > 0 })!;
        var row = game.Host.Get("BannerGrid").Children.First(row => row.Get<TowerShopRow>().Name.Text == card.name);
        int previousCards = CharacterData.Instance.GetCharaCount();
        // The row may be off-screen, so call its button's method directly.
        SceneObject.Find<TowerShopMain>().OnClickExchange(row);
        game.Tap("ConfirmRoot/Decide");
        game.Tap("ResultRoot/Ok");
        game.Host.RunUntil(static () => StartupGame.CanTap("TitleRoot/BackButton"));
        Assert.Equal(previousCards + card.item_count, CharacterData.Instance.GetCharaCount());
        Assert.Equal($"残り{card.daily_limit_count - 1}個", row.Get<TowerShopRow>().Rest.Text);
    }

    /// <summary>If the footer stayed enabled, a tap on it could interrupt the page transition.</summary>
    [Fact]
    public void Footer_is_disabled_while_a_shop_page_opens()
    {
        game.Server.ChangeState(player, static state => state.Items[SilverBellId] = 1000);
        Open();
        game.Tap("ButtonYagiShop");
        TapAndCheckFooter("ExchangeItem");
        game.WaitForScene("TowerShop");
        TapAndCheckFooter("BannerGrid/Banner/ButtonExchange");
        game.Tap("ConfirmRoot/Cancel");
        game.Host.RunUntil(static () => StartupGame.CanTap("Frame/Buttons/Team"));
        // While stamina is full, buying milk only shows a message. Closing the message enables the footer again.
        game.Host.RunFrames();
        game.Host.Tap(game.Host.Get("BannerGrid").Child(1).FindChild("ButtonExchange"));
        game.AnswerDialog("Ok");
        game.Host.RunUntil(static () => StartupGame.CanTap("Frame/Buttons/Team"));
        TapAndCheckFooter("TitleRoot/BackButton");
        game.WaitForScene("TowerMain");

        void TapAndCheckFooter(string button)
        {
            game.Tap(button);
            Assert.False(StartupGame.CanTap("Frame/Buttons/Team"), button);
        }
    }

    [Fact]
    public void Tower_without_a_login_has_sample_residents_and_an_empty_shop()
    {
        Scenes.Load("TowerMain");
        game.Host.RunUntil(static () => StartupGame.CanTap("ButtonYagiShop"));
        var residents = game.Host.Get("Charas").Children;
        Assert.Equal(3, residents.Length);
        Assert.Equal(3, Tower.Floors.Length);
        Assert.Equal("1階", Tower.Info.FloorNo.Text);
        var startPositions = residents.Select(static idol => idol.Position).ToArray();
        game.Host.RunFrames(20 * 60);
        Assert.True(HasAnyMoved(residents, startPositions));

        var resident = residents[0].Get<TowerResident>();
        resident.Info.state = TowerResidentState.CanBeLiked;
        SceneObject.Find<TowerChara>().OnClickCharaPiece(resident);
        game.Host.RunFrames(40);
        Assert.Equal(TowerResidentState.Liked, resident.Info.state);
        Assert.False(Tower.ExitScene);
        Assert.Empty(game.Proxy.RequestedPaths);

        WebMasterData.Instance.RequestGetList(null);
        game.Host.RunUntil(static () => WebMasterData.Instance.IsRecv);
        Scenes.Load("TowerShop");
        game.Host.RunUntil(static () => StartupGame.CanTap("TitleRoot/BackButton"));
        Assert.False(game.Host.Get("BannerGrid").Child(0).Active);
    }

    [Fact]
    public void Residents_never_leave_the_floors()
    {
        game.Server.ChangeState(player, static state => state.Profile.towerFloor = 6);
        Open();
        var residents = game.Host.Get("Charas").Children;
        Assert.True(residents.Length >= 3);
        var startPositions = residents.Select(static idol => idol.Position).ToArray();
        for (int i = 0; i < 60 * 60; i++)
        {
            game.Host.RunFrames();
            foreach (var idol in residents)
            {
                Assert.InRange(idol.Position.X, -156.1f, 156.1f);
                Assert.True(idol.Position.Y > Tower.FloorHeight, $"{idol.Name} is below the first floor.");
                Assert.True(idol.Position.Y < Tower.FloorHeight * 7, $"{idol.Name} is above the sixth floor.");
            }
        }

        Assert.True(HasAnyMoved(residents, startPositions));
    }

    static bool HasAnyMoved(SceneObject[] residents, Vector3[] startPositions) =>
        residents.Zip(startPositions).Any(static pair => Vector3.Distance(pair.First.Position, pair.Second) > 20);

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
            foreach (var idol in game.Host.Get("Charas").Children.Select(static idol => idol.Get<TowerResident>()))
            {
                Assert.Equal(TowerChara.ActionT.Idle, idol.Action);
                Assert.True(idol.Timer < 7);
            }
        }
    }

    [Fact]
    public void Fourteen_residents_on_one_floor_can_all_be_tapped()
    {
        game.Server.ChangeState(player, static state =>
        {
            for (int idol = 1; idol <= 14; idol++)
                state.Cards.Add(new() { uid = ++state.LastCardUid, cardId = idol == 13 ? "crd_31_0013" : $"crd_11_{idol:0000}", level = 1 });
        });
        Open();
        var residents = game.Host.Get("Charas").Children;
        Assert.Equal(14, residents.Length);
        // Jumping or running residents may cover others for a moment.
        int[] coveredSeconds = new int[residents.Length];
        for (int second = 1; second <= 40; second++)
        {
            game.Host.RunFrames(60);
            for (int i = 0; i < residents.Length; i++)
            {
                if (TouchMap.FindTouchPoint(residents[i], out _) == null)
                    coveredSeconds[i]++;
            }
        }

        Assert.All(coveredSeconds, static seconds => Assert.InRange(seconds, 0, 8));

        var residentsPerRow = residents.CountBy(static idol => idol.Get<TowerResident>().Row)
            .OrderBy(static row => row.Key)
            .Select(static row => row.Value);
        Assert.Equal([5, 5, 4], residentsPerRow);
    }

    [Fact]
    public void Repeated_taps_move_a_resident_to_another_floor()
    {
        game.Server.ChangeState(player, static state =>
        {
            state.Profile.towerFloor = 2;
            for (int idol = 1; idol <= 12; idol++)
            {
                state.Cards.Add(new() { uid = ++state.LastCardUid, cardId = $"crd_11_{idol:0000}", level = 1 });
                state.Tower.Liked.Add($"chr_{idol:0000}");
            }
        });
        Open();
        var residents = game.Host.Get("Charas").Children.Select(static child => child.Get<TowerResident>()).ToArray();
        var idol = residents.First(static idol => idol.Floor == 1);

        // The idol moves to the first row that isn't full. A row has space for four residents.
        var residentsPerRow = residents.Where(static idol => idol.Floor == 2).CountBy(static idol => idol.Row);
        int newRow = residentsPerRow.Count(static row => row.Value >= 4);
        for (int tap = 0; tap < 5; tap++)
            game.Host.Tap(idol.Self);
        game.Host.RunUntil(() => idol.Floor == 2 && !idol.IsExclusive);
        game.Host.RunFrames(20);
        Assert.Equal(newRow, idol.Row);
        Assert.Equal((2 * Tower.FloorHeight) + 74 + (newRow * 84), idol.Position.Y, 1f);
        Assert.All(Tower.Floors[2].Benches.Take(newRow), static bench => Assert.True(bench.Active));
    }

    [Fact]
    public void Floors_of_the_same_design_share_a_texture()
    {
        game.Server.ChangeState(player, static state => state.Profile.towerFloor = 9);
        Open();
        var room = Tower.Floors[1].Room.Texture;
        Assert.NotNull(room);
        Assert.Same(room, Tower.Floors[9].Room.Texture);
    }

    [Fact]
    public void Heart_is_counted_even_if_the_player_leaves()
    {
        Open();
        game.Host.HoldResponses = true;
        game.Host.Tap(game.Host.Get("Charas").Child(0));
        game.Host.RunFrames(3);
        Footer.Instance.OnClickHomeButton();
        game.Host.RunUntil(static () => Scenes.Active != "TowerMain");
        game.Host.HoldResponses = false;
        game.WaitForScene("Home");
        game.Host.RunUntil(() => game.Server.GetState(player).Items.GetValueOrDefault(SilverBellId) == 5);
        Assert.Equal(5, TowerPointInfo.GetItemCount(SilverBellId));
    }

    [Fact]
    public void Flicked_resident_stays_on_the_ground()
    {
        Open();
        var idol = game.Host.Get("Charas").Child(0);
        float ground = idol.Position.Y;
        var point = TouchMap.FindTouchPoint(idol, out string reason) ?? throw new InvalidOperationException(reason);
        game.Host.Drag(point, point + new Vector2(0, 60), frames: 0);
        game.Host.RunFrames(3);
        Assert.Equal(ground, idol.Position.Y, 1f);
    }

    [Theory]
    [InlineData(null, 0, 0, 0, 0)]
    [InlineData(0, 3, 3, 10, 4)]
    [InlineData(1, 3, 1, 5, 4)]
    [InlineData(0, 3, 0, 5, 6)]
    public void Remaining_count_uses_the_lowest_limit(int? expected, int dailyLimit, int dailyCount, int totalLimit, int totalCount)
    {
        var offer = new TowerOffer
        {
            Row = new() { daily_limit_count = dailyLimit, limit_count = totalLimit },
            PurchaseCounts = new() { dailyCount = dailyCount, totalCount = totalCount },
        };
        Assert.Equal(expected, offer.Remaining);
    }

    [Fact]
    public void Tower_shop_limits_reset_daily_weekly_and_monthly()
    {
        var milk = player.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterTowerShopItem.Find(static row => row.id == MilkId)!;
        int dailyLimit = milk.daily_limit_count;
        game.Server.ChangeState(player, static state => state.Items[SilverBellId] = 1000);
        for (int count = 1; count <= dailyLimit; count++)
            Assert.Equal(count, BuyMilk().towerShopItemInfo.dailyCount);
        Assert.Equal(SystemErrorCode.TOWER_SHOP_ITEM_LIMIT_COUNT, player.PostForStatus(CreateMilkOrder(1)));

        WaitDays(1);
        Assert.Equal(SystemErrorCode.TOWER_SHOP_ITEM_LIMIT_COUNT, player.PostForStatus(CreateMilkOrder(dailyLimit + 1)));
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, player.PostForStatus(CreateMilkOrder(0)));
        var secondDay = BuyMilk(dailyLimit).towerShopItemInfo;
        Assert.Equal(dailyLimit, secondDay.dailyCount);
        Assert.Equal(2 * dailyLimit, secondDay.weeklyCount);
        Assert.Equal(2 * dailyLimit, secondDay.totalCount);

        // The weekly count continues on Sunday and restarts on Monday.
        WaitDays(4);
        Assert.Equal(2 * dailyLimit + 1, BuyMilk().towerShopItemInfo.weeklyCount);
        WaitDays(1);
        Assert.Equal(1, BuyMilk().towerShopItemInfo.weeklyCount);

        WaitDays(30);
        int totalCount = 2 * dailyLimit + 3;
        var nextMonth = BuyMilk().towerShopItemInfo;
        Assert.Equal(1, nextMonth.dailyCount);
        Assert.Equal(1, nextMonth.weeklyCount);
        Assert.Equal(1, nextMonth.monthlyCount);
        Assert.Equal(totalCount, nextMonth.totalCount);
        Assert.Equal(1000 - totalCount * milk.cost_item_count, player.GetProfile().items.Find(item => item.itemId == SilverBellId)!.count);
        Assert.Equal(SystemErrorCode.TOWER_CHARACTER_NOT_EXIST, player.PostForStatus(new RequestTowerLike { characterId = "chr_1002" }));

        void WaitDays(int days)
        {
            game.Server.Clock.Now += TimeSpan.FromDays(days);
            player.LogIn();
        }
    }

    [Fact]
    public void Two_cups_of_milk_recover_twice_the_stamina()
    {
        int staminaPerCup = Drink(cups: 1);
        Assert.True(staminaPerCup > 0);
        Assert.Equal(2 * staminaPerCup, Drink(cups: 2));

        int Drink(int cups)
        {
            // Start above the maximum, so that stamina doesn't recover during the test.
            const int Stamina = 999;
            game.Server.ChangeState(player, static state =>
            {
                state.Items[SilverBellId] = 1000;
                state.Resource.stamina = Stamina;
                state.Tower.Bought = [];
            });
            return BuyMilk(cups).resource.stamina - Stamina;
        }
    }

    [Fact]
    public void Each_idol_accepts_one_heart_a_day()
    {
        string idol = player.Post<ResponseTowerStatus>(new RequestTowerStatus()).characterStatus[0].characterId;
        Assert.True(TryLike());
        Assert.False(TryLike());
        game.Server.Clock.Now += TimeSpan.FromDays(1);
        player.LogIn();
        Assert.True(TryLike());

        // Returns whether the heart was accepted. Only then does the response contain bells.
        bool TryLike() => player.Post<ResponseTowerLike>(new RequestTowerLike { characterId = idol }).items.Count > 0;
    }

    static RequestTowerBuyShopItem CreateMilkOrder(int count) => new() { towerShopItemId = MilkId, count = count };

    ResponseTowerBuyShopItem BuyMilk(int count = 1) => player.Post<ResponseTowerBuyShopItem>(CreateMilkOrder(count));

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
}
