using System.Numerics;
using net;
using vosk;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Modes;

public sealed class TowerTests : KnownPlayerTests
{
    const string Silver = "itm_silver_point", Milk = "tsi_0001";

    static TowerMain Tower => SceneObject.Find<TowerMain>();

    [Fact]
    public void Hearts_bring_bells_and_bells_another_floor()
    {
        int price = player.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterTower.Find(static row => row.floor == 1)!.cost_count;
        world.Server.Change(player, state => state.Items[Silver] = price - 5);
        Open();
        var idol = world.Host.Get("Charas").Child(0);
        world.Host.Tap(idol);
        world.Host.Until(() => Tower.Info.YagiSilver == price);
        Assert.True(idol.FindChild("Serif").Active);
        Assert.Equal(("わーいっ♪", "銀のすず +5"), (idol.Get<TowerResident>().SerifText.Text, idol.Get<TowerResident>().PointText.Text));
        world.Host.Frames(40);
        world.Host.Tap(idol);
        world.Host.Frames(40);
        Assert.Equal(price, Tower.Info.YagiSilver);

        world.Tap("ButtonYagiShop");
        world.Tap("ExchangeItem");
        world.See("TowerShop");
        Assert.Equal("もう一階チケット", SceneObject.Find<TowerShopRow>().Name.Text);
        world.Tap("BannerGrid/Banner/ButtonExchange");
        world.Tap("ConfirmRoot/Decide");
        world.Tap("ResultRoot/Ok");
        world.Host.Until(static () => StartWorld.CanTap("TitleRoot/BackButton"));
        Assert.Equal("", SceneObject.Find<TowerShopRow>().Rest.Text);
        world.Tap("TitleRoot/BackButton");
        world.See("TowerMain");
        world.Host.Until(static () => Tower.FloorHeight > 0);
        Assert.Equal((2, 0, 2), (Tower.Info.Floor, Tower.Info.YagiSilver, world.Server.GetState(player).Profile.towerFloor));
    }

    [Fact]
    public void A_card_from_the_goat_is_there_at_once()
    {
        world.Server.Change(player, static state => state.Items["itm_gold_point"] = 1000);
        Open();
        world.Tap("ButtonYagiShop");
        world.Tap("ExchangeItem");
        world.See("TowerShop");
        var card = WebMasterData.Instance.Master.masterTowerShopItem.Find(static row => row is { item_type: ItemKind.Card, daily_limit_count: > 0 })!;
        var offer = world.Host.Get("BannerGrid").Children.First(row => row.Get<TowerShopRow>().Name.Text == card.name);
        int cards = CharacterData.Instance.GetCharaCount();
        // It may lie below the screen.
        SceneObject.Find<TowerShopMain>().OnClickExchange(offer);
        world.Tap("ConfirmRoot/Decide");
        world.Tap("ResultRoot/Ok");
        world.Host.Until(static () => StartWorld.CanTap("TitleRoot/BackButton"));
        Assert.Equal((cards + card.item_count, $"残り{card.daily_limit_count - 1}個"), (CharacterData.Instance.GetCharaCount(), offer.Get<TowerShopRow>().Rest.Text));
    }

    /// <summary>A tab touched right after a choice would else take the player away from it.</summary>
    [Fact]
    public void No_tab_leads_away_from_what_the_goat_is_about_to_open()
    {
        world.Server.Change(player, static state => state.Items[Silver] = 1000);
        Open();
        world.Tap("ButtonYagiShop");
        Choose("ExchangeItem");
        world.See("TowerShop");
        Choose("BannerGrid/Banner/ButtonExchange");
        world.Tap("ConfirmRoot/Cancel");
        world.Host.Until(static () => StartWorld.CanTap("Frame/Buttons/Team"));
        // Whoever has all stamina gets no milk, and the tabs back.
        world.Host.Frames();
        world.Host.Tap(world.Host.Get("BannerGrid").Child(1).FindChild("ButtonExchange"));
        world.Answer("Ok");
        world.Host.Until(static () => StartWorld.CanTap("Frame/Buttons/Team"));
        Choose("TitleRoot/BackButton");
        world.See("TowerMain");

        void Choose(string button)
        {
            world.Tap(button);
            Assert.False(StartWorld.CanTap("Frame/Buttons/Team"), button);
        }
    }

    [Fact]
    public void Without_a_login_anybody_lives_there_and_the_goat_has_nothing_to_sell()
    {
        Scenes.Load("TowerMain");
        world.Host.Until(static () => StartWorld.CanTap("ButtonYagiShop"));
        var residents = world.Host.Get("Charas").Children;
        Assert.Equal((3, 3, "1階"), (residents.Length, Tower.Floors.Length, Tower.Info.FloorNo.Text));
        var moved = residents.Select(static idol => idol.Position).ToArray();
        world.Host.Frames(20 * 60);
        Assert.Contains(residents, idol => Vector3.Distance(idol.Position, moved[Array.IndexOf(residents, idol)]) > 20);
        residents[0].Get<TowerResident>().Info.state = 1;
        SceneObject.Find<TowerChara>().OnClickCharaPiece(residents[0].Get<TowerResident>());
        world.Host.Frames(40);
        Assert.Equal((2, false), (residents[0].Get<TowerResident>().Info.state, Tower.ExitScene));

        Assert.Empty(world.Wire.RequestedPaths);

        WebMasterData.Instance.RequestGetList(null);
        world.Host.Until(static () => WebMasterData.Instance.IsRecv);
        Scenes.Load("TowerShop");
        world.Host.Until(static () => StartWorld.CanTap("TitleRoot/BackButton"));
        Assert.False(world.Host.Get("BannerGrid").Child(0).Active);
    }

    [Fact]
    public void Everybody_stays_on_a_floor_however_wild_it_gets()
    {
        world.Server.Change(player, static state => state.Profile.towerFloor = 6);
        Open();
        var residents = world.Host.Get("Charas").Children;
        Assert.True(residents.Length >= 3);
        var moved = residents.Select(static idol => idol.Position).ToArray();
        for (int i = 0; i < 60 * 60; i++)
        {
            world.Host.Frames();
            foreach (var idol in residents)
                Assert.True(Math.Abs(idol.Position.X) <= 156.1f && idol.Position.Y > Tower.FloorHeight && idol.Position.Y < Tower.FloorHeight * 7, idol.Name);
        }
        Assert.Contains(residents, idol => Vector3.Distance(idol.Position, moved[Array.IndexOf(residents, idol)]) > 20);
    }

    [Fact]
    public void Nobody_does_alone_what_needs_a_group_or_in_a_group_what_one_does_alone()
    {
        Open();
        WebMasterData.Instance.Master.masterTowerActionLottery =
        [
            new() { action_id = "act_002_0001", action_type = 1, weight = 1 }, new() { action_id = "act_001_0002", action_type = 2, weight = 1 },
            new() { action_id = "act_001_0001", action_type = 2, value1 = 100_000 },
        ];
        Scenes.Load("TowerMain");
        world.Host.Until(static () => Tower.FloorHeight > 0 && !kx_uo.IsFadeDraw());
        for (int i = 0; i < 20 * 60; i++)
        {
            world.Host.Frames();
            Assert.All(world.Host.Get("Charas").Children.Select(static idol => idol.Get<TowerResident>()),
                static idol => Assert.Equal((TowerChara.ActionT.Idle, true), (idol.Action, idol.Timer < 7)));
        }
    }

    [Fact]
    public void Each_of_fourteen_on_one_floor_can_be_touched()
    {
        world.Server.Change(player, static state =>
        {
            for (int idol = 1; idol <= 14; idol++)
                state.Cards.Add(new() { uid = ++state.LastCardUid, cardId = idol == 13 ? "crd_31_0013" : $"crd_11_{idol:0000}", level = 1 });
        });
        Open();
        var residents = world.Host.Get("Charas").Children;
        Assert.Equal(14, residents.Length);
        // Somebody who jumps or runs may cover another for a moment.
        var covered = new int[residents.Length];
        for (int second = 1; second <= 40; second++)
        {
            world.Host.Frames(60);
            for (int i = 0; i < residents.Length; i++)
                covered[i] += TouchMap.PlaceOn(residents[i], out _) == null ? 1 : 0;
        }
        Assert.All(covered, static seconds => Assert.InRange(seconds, 0, 8));
        Assert.Equal([5, 5, 4], residents.CountBy(static idol => idol.Get<TowerResident>().Bench).OrderBy(static row => row.Key).Select(static row => row.Value));
    }

    [Fact]
    public void Who_is_tapped_again_and_again_moves_to_a_free_row_of_another_floor()
    {
        world.Server.Change(player, static state =>
        {
            state.Profile.towerFloor = 2;
            for (int idol = 1; idol <= 12; idol++)
            {
                state.Cards.Add(new() { uid = ++state.LastCardUid, cardId = $"crd_11_{idol:0000}", level = 1 });
                state.Tower.Liked.Add($"chr_{idol:0000}");
            }
        });
        Open();
        var all = world.Host.Get("Charas").Children.Select(static place => place.Get<TowerResident>()).ToArray();
        var idol = all.First(static idol => idol.Floor == 1);
        int row = all.Where(static idol => idol.Floor == 2).CountBy(static idol => idol.Bench).Count(static row => row.Value >= 4);
        for (int tap = 0; tap < 5; tap++)
            world.Host.Tap(idol.Self);
        world.Host.Until(() => idol.Floor == 2 && !idol.IsExclusive);
        world.Host.Frames(20);
        Assert.Equal(row, idol.Bench);
        Assert.Equal((2 * Tower.FloorHeight) + 74 + (row * 84), idol.Position.Y, 1f);
        Assert.All(Tower.Floors[2].Benches.Take(row), static bench => Assert.True(bench.Active));
    }

    [Fact]
    public void Floors_of_one_design_share_their_picture()
    {
        world.Server.Change(player, static state => state.Profile.towerFloor = 9);
        Open();
        var room = Tower.Floors[1].Room.Texture;
        Assert.NotNull(room);
        Assert.Same(room, Tower.Floors[9].Room.Texture);
    }

    [Fact]
    public void A_heart_arrives_also_when_the_player_is_gone()
    {
        Open();
        world.Host.HoldAnswers = true;
        world.Host.Tap(world.Host.Get("Charas").Child(0));
        world.Host.Frames(3);
        Footer.Instance.OnClickHomeButton();
        world.Host.Until(static () => Scenes.Active != "TowerMain");
        world.Host.HoldAnswers = false;
        world.See("Home");
        world.Host.Until(() => world.Server.GetState(player).Items.GetValueOrDefault(Silver) == 5);
        Assert.Equal(5, TowerPointInfo.GetItemCount(Silver));
    }

    [Fact]
    public void Whoever_is_flicked_stays_on_the_ground()
    {
        Open();
        var idol = world.Host.Get("Charas").Child(0);
        float ground = idol.Position.Y;
        var place = TouchMap.PlaceOn(idol, out string reason) ?? throw new InvalidOperationException(reason);
        world.Host.Drag(place, place + new Vector2(0, 60), frames: 0);
        world.Host.Frames(3);
        Assert.Equal(ground, idol.Position.Y, 1f);
    }

    [Theory]
    [InlineData(null, 0, 0, 0, 0)]
    [InlineData(0, 3, 3, 10, 4)]
    [InlineData(1, 3, 1, 5, 4)]
    [InlineData(0, 3, 0, 5, 6)]
    public void The_tightest_limit_tells_how_many_are_left(int? left, int daily, int today, int limit, int total) => Assert.Equal(left, new TowerOffer
    {
        Row = new() { daily_limit_count = daily, limit_count = limit },
        Bought = new() { dailyCount = today, totalCount = total },
    }.Remaining);

    [Fact]
    public void The_shop_keeps_its_limits_by_day_week_and_month()
    {
        MasterTowerShopItem milk = player.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterTowerShopItem.Find(static row => row.id == Milk)!;
        int most = milk.daily_limit_count;
        world.Server.Change(player, static state => state.Items[Silver] = 1000);
        Assert.Equal(Enumerable.Range(1, most), Enumerable.Range(0, most).Select(_ => Buy().towerShopItemInfo.dailyCount));
        Assert.Equal(SystemErrorCode.TOWER_SHOP_ITEM_LIMIT_COUNT, player.Refused(Order(1)));
        world.Server.Clock.Now += TimeSpan.FromDays(1);
        player.Login();
        Assert.Equal([SystemErrorCode.TOWER_SHOP_ITEM_LIMIT_COUNT, SystemErrorCode.REQUEST_PARAMETER], new[] { most + 1, 0 }.Select(count => player.Refused(Order(count))));
        Assert.Equal((most, 2 * most, 2 * most), Buy(most).towerShopItemInfo is var next ? (next.dailyCount, next.weeklyCount, next.totalCount) : default);
        // Sunday, and Monday.
        foreach (var (days, week) in new[] { (4, 2 * most + 1), (1, 1) })
        {
            world.Server.Clock.Now += TimeSpan.FromDays(days);
            player.Login();
            Assert.Equal(week, Buy().towerShopItemInfo.weeklyCount);
        }
        world.Server.Clock.Now += TimeSpan.FromDays(30);
        player.Login();
        int all = 2 * most + 3;
        Assert.Equal((1, 1, 1, all), Buy().towerShopItemInfo is var last ? (last.dailyCount, last.weeklyCount, last.monthlyCount, last.totalCount) : default);
        Assert.Equal(1000 - all * milk.cost_item_count, player.Profile().items.Find(item => item.itemId == Silver)!.count);
        Assert.Equal(SystemErrorCode.TOWER_CHARACTER_NOT_EXIST, player.Refused(new RequestTowerLike { characterId = "chr_1002" }));
    }

    [Fact]
    public void Two_cups_of_milk_bring_twice_the_stamina_of_one()
    {
        int[] gained = [.. new[] { 1, 2 }.Select(cups =>
        {
            // Beyond the maximum none comes back with time.
            world.Server.Change(player, static state => (state.Items[Silver], state.Resource.stamina, state.Tower.Bought) = (1000, 999, []));
            return Buy(cups).resource.stamina - 999;
        })];
        Assert.True(gained[0] > 0);
        Assert.Equal(2 * gained[0], gained[1]);
    }

    [Fact]
    public void Each_idol_takes_one_heart_a_day()
    {
        string idol = player.Post<ResponseTowerStatus>(new RequestTowerStatus()).characterStatus[0].characterId;
        Assert.Equal([true, false], Enumerable.Range(0, 2).Select(_ => Like()));
        world.Server.Clock.Now += TimeSpan.FromDays(1);
        player.Login();
        Assert.True(Like());

        bool Like() => player.Post<ResponseTowerLike>(new RequestTowerLike { characterId = idol }).items.Count > 0;
    }

    static RequestTowerBuyShopItem Order(int count) => new() { towerShopItemId = Milk, count = count };

    ResponseTowerBuyShopItem Buy(int count = 1) => player.Post<ResponseTowerBuyShopItem>(Order(count));

    void Open()
    {
        world.Start();
        world.TouchTo("Title");
        world.TouchTo("Home");
        NullScene.MoveNextScene("TowerMain");
        world.See("TowerMain");
        world.Host.Until(static () => Tower.FloorHeight > 0 && !kx_uo.IsFadeDraw());
        world.Host.Frames(3);
    }
}
