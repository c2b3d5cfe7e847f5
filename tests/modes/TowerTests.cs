using System.Numerics;
using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Modes;

/// <summary>Tests the tower screen with its residents, and the tower shop.</summary>
public sealed class TowerTests : ExistingPlayerTests
{
    const string SilverBellId = "itm_silver_point", GoldenBellId = "itm_gold_point";

    /// <summary>Number of silver bells for a like.</summary>
    const int BellsPerLike = 5;

    const int OneSecond = 60, OneMinute = 60 * OneSecond;

    static TowerMain Tower => SceneObject.Find<TowerMain>();

    static int ShownSilverBells => Tower.Info.YagiSilver;

    /// <summary>Contains the residents' measurements.</summary>
    static TowerChara Crowd => SceneObject.Find<TowerChara>();

    TowerResident[] Residents => [.. game.Host.Get("Charas").Children.Select(static child => child.Get<TowerResident>())];

    // Likes

    [Fact]
    public void Only_the_first_tap_on_a_resident_earns_silver_bells()
    {
        OpenTower();
        var resident = Residents[0];

        game.Host.Tap(resident.Self);
        game.Host.RunUntil(static () => ShownSilverBells == BellsPerLike);
        Assert.True(resident.Serif.Active);
        Assert.Equal("わーいっ♪", resident.SerifText.Text);
        Assert.Equal($"銀のすず +{BellsPerLike}", resident.PointText.Text);

        WaitUntilResidentsCanBeTapped();
        game.Host.Tap(resident.Self);
        game.Host.RunFrames(OneSecond);
        Assert.Equal(BellsPerLike, ShownSilverBells);
    }

    [Fact]
    public void Like_gives_bells_even_if_the_player_leaves_before_the_response()
    {
        OpenTower();
        game.Host.HoldResponses = true;
        game.Host.Tap(Residents[0].Self);
        // The request is sent in the next frame.
        game.Host.RunFrames(3);

        Footer.Instance.OnClickHomeButton();
        game.Host.RunUntil(static () => Scenes.Active != "TowerMain");
        game.Host.HoldResponses = false;
        game.WaitForScene("Home");

        Assert.Equal(BellsPerLike, TowerPointInfo.GetItemCount(SilverBellId));
        Assert.Equal(BellsPerLike, game.Server.GetState(player).Items[SilverBellId]);
    }

    // The tower shop

    [Fact]
    public void Ticket_from_the_tower_shop_adds_a_floor()
    {
        const int RemainingBells = 1000;
        var tower = player.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterTower;
        SetBells(SilverBellId, tower.Find(static row => row.floor == 1)!.cost_count + RemainingBells);
        OpenTower();
        OpenShop();
        var firstOffer = SceneObject.Find<TowerShopRow>();
        Assert.Equal("もう一階チケット", firstOffer.Name.Text);

        game.Tap("BannerGrid/Banner/ButtonExchange");
        ConfirmPurchase();
        // Other items would show how many are left.
        Assert.Equal("", firstOffer.Rest.Text);
        Assert.False(firstOffer.Exchange.Get<Collider>().Enabled, "A second floor would cost more than the shown price.");

        game.Tap("TitleRoot/BackButton");
        WaitForTower();
        Assert.Equal(2, Tower.Info.Floor);
        Assert.Equal(RemainingBells, ShownSilverBells);
        Assert.Equal(2, game.Server.GetState(player).Profile.towerFloor);
    }

    [Fact]
    public void Card_from_the_tower_shop_is_added_immediately()
    {
        SetBells(GoldenBellId, 1000);
        OpenTower();
        OpenShop();
        var offer = WebMasterData.Instance.Master.masterTowerShopItem.Find(static row => row is { item_type: ItemKind.Card, daily_limit_count: > 0 })!;
        var row = Array.Find(game.Host.Get("BannerGrid").Children, row => row.Get<TowerShopRow>().Name.Text == offer.name)!;
        int previousCards = CharacterData.Instance.GetCharaCount();

        // The row may be off-screen, so call its button's method directly.
        SceneObject.Find<TowerShopMain>().OnClickExchange(row);
        ConfirmPurchase();

        Assert.Equal(previousCards + offer.item_count, CharacterData.Instance.GetCharaCount());
        Assert.Equal($"残り{offer.daily_limit_count - 1}個", row.Get<TowerShopRow>().Rest.Text);
    }

    /// <summary>If the footer stayed enabled, a tap on it could interrupt the page transition.</summary>
    [Fact]
    public void Footer_is_disabled_while_a_shop_page_opens()
    {
        SetBells(SilverBellId, 1000);
        OpenTower();
        game.Tap("ButtonYagiShop");

        game.Tap("ExchangeItem");
        Assert.False(IsFooterEnabled(), "The footer is enabled while the shop opens.");
        game.WaitForScene("TowerShop");

        game.Tap("BannerGrid/Banner/ButtonExchange");
        Assert.False(IsFooterEnabled(), "The footer is enabled while the confirmation opens.");
        game.Tap("ConfirmRoot/Cancel");
        game.Host.RunUntil(IsFooterEnabled);

        game.Tap("TitleRoot/BackButton");
        Assert.False(IsFooterEnabled(), "The footer is enabled while the shop closes.");
        game.WaitForScene("TowerMain");
    }

    [Fact]
    public void Footer_is_enabled_again_after_the_notice_that_stamina_is_full()
    {
        SetBells(SilverBellId, 1000);
        OpenTower();
        OpenShop();
        SceneObject milk = game.Host.Get("BannerGrid").Child(1);

        game.Host.RunUntil(IsFooterEnabled);
        // New players have full stamina, so this opens the notice.
        game.Host.Tap(milk.FindChild("ButtonExchange"));
        game.AnswerDialog("Ok");

        game.Host.RunUntil(IsFooterEnabled);
    }

    /// <summary>A limit of 0 means that there is none.</summary>
    [Theory]
    [InlineData(0, 0, 0, 0, null)]
    [InlineData(3, 3, 10, 4, 0)]
    [InlineData(3, 1, 5, 4, 1)]
    [InlineData(3, 0, 5, 6, 0)]
    public void Remaining_count_uses_the_lowest_limit(int dailyLimit, int boughtToday, int totalLimit, int boughtInTotal, int? expected)
    {
        var offer = new TowerOffer
        {
            Row = new() { daily_limit_count = dailyLimit, limit_count = totalLimit },
            PurchaseCounts = new() { dailyCount = boughtToday, totalCount = boughtInTotal },
        };

        Assert.Equal(expected, offer.Remaining);
    }

    // Without a login

    [Fact]
    public void Tower_without_a_login_has_one_unlocked_floor_with_sample_residents()
    {
        OpenTowerWithoutLogin();

        Assert.Equal(Crowd.DebugCharaCnt, Residents.Length);
        Assert.Equal("1階", Tower.Info.FloorNo.Text);
        // The entrance hall is below the unlocked floor, and the next floor to unlock is above it.
        const int EntranceHall = 1, UnlockedFloor = 1, LockedFloor = 1;
        Assert.Equal(EntranceHall + UnlockedFloor + LockedFloor, Tower.Floors.Length);
    }

    [Fact]
    public void Sample_residents_move()
    {
        OpenTowerWithoutLogin();
        Vector3[] startPositions = GetPositions();

        game.Host.RunFrames(20 * OneSecond);

        Assert.True(HasAnyMoved(startPositions), "No resident has moved in 20 seconds.");
    }

    [Fact]
    public void Like_without_a_login_sends_no_request()
    {
        OpenTowerWithoutLogin();
        var resident = Residents[0];
        resident.Info.state = TowerResidentState.CanBeLiked;

        game.Host.Tap(resident.Self);
        WaitUntilResidentsCanBeTapped();

        Assert.Empty(game.Proxy.RequestedPaths);
        Assert.Equal(TowerResidentState.Liked, resident.Info.state);
    }

    [Fact]
    public void Tower_shop_without_a_login_is_empty()
    {
        WebMasterData.Instance.RequestGetList(null);
        game.Host.RunUntil(static () => WebMasterData.Instance.IsRecv);

        Scenes.Load("TowerShop");
        game.Host.RunUntil(static () => StartupGame.CanTap("TitleRoot/BackButton"));

        Assert.DoesNotContain(game.Host.Get("BannerGrid").Children, static row => row.Active);
    }

    // Floors and residents

    [Fact]
    public void Floors_of_the_same_design_share_a_texture()
    {
        // In the master data, these floors have the same image.
        const int First = 1, Second = 9;
        SetFloors(Second);

        OpenTower();

        var room = Tower.Floors[First].Room.Texture;
        Assert.NotNull(room);
        Assert.Same(room, Tower.Floors[Second].Room.Texture);
    }

    [Fact]
    public void Residents_never_leave_the_floors()
    {
        const int TopFloor = 6;
        SetFloors(TopFloor);
        OpenTower();
        TowerResident[] residents = Residents;
        Assert.True(residents.Length >= 3);
        const float RoundingError = 0.1f;
        float maxX = Crowd.FloorWidth - Crowd.CharaRadius + RoundingError;
        Vector3[] startPositions = GetPositions();

        for (int frame = 0; frame < OneMinute; frame++)
        {
            game.Host.RunFrames();
            foreach (var resident in residents)
            {
                Vector3 position = resident.Self.Position;
                Assert.InRange(position.X, -maxX, maxX);
                Assert.True(position.Y > Tower.FloorHeight, $"{resident.Self.Name} is below the first floor.");
                Assert.True(position.Y < Tower.FloorHeight * (TopFloor + 1), $"{resident.Self.Name} is above the top floor.");
            }
        }

        Assert.True(HasAnyMoved(startPositions), "No resident has moved in a minute.");
    }

    [Fact]
    public void Residents_stay_idle_if_no_action_in_the_master_data_is_valid()
    {
        const int Solo = 1, Group = 2;
        OpenHome();
        // Each row has the wrong type: act_001 IDs are for solo actions, and act_002 IDs are for group actions.
        WebMasterData.Instance.Master.masterTowerActionLottery =
        [
            new() { action_id = "act_002_0001", action_type = Solo, weight = 1 },
            new() { action_id = "act_001_0002", action_type = Group, weight = 1 },
            // The idle action, with its time in hundredths of a second. The default is 4 to 6 seconds.
            new() { action_id = "act_001_0001", action_type = Group, value1 = 100_000 },
        ];
        OpenTowerFromHome();
        TowerResident[] residents = Residents;

        for (int frame = 0; frame < 20 * OneSecond; frame++)
        {
            game.Host.RunFrames();
            Assert.All(residents, static resident => Assert.Equal(TowerChara.ActionT.Idle, resident.Action));
            Assert.All(residents, static resident => Assert.True(resident.Timer <= 6, "The idle time comes from an invalid row."));
        }
    }

    [Fact]
    public void Fourteen_residents_on_one_floor_stand_in_three_rows()
    {
        AddIdols(14);

        OpenTower();

        // Each row has space for four residents. The other two squeeze into the first rows.
        Assert.Equal(5, CountResidents(floor: 1, row: 0));
        Assert.Equal(5, CountResidents(floor: 1, row: 1));
        Assert.Equal(4, CountResidents(floor: 1, row: 2));
    }

    [Fact]
    public void Residents_of_a_crowded_floor_can_be_tapped_most_of_the_time()
    {
        const int Seconds = 40, MaxCoveredSeconds = 8;
        AddIdols(14);
        OpenTower();
        TowerResident[] residents = Residents;
        int[] coveredSeconds = new int[residents.Length];

        for (int second = 0; second < Seconds; second++)
        {
            game.Host.RunFrames(OneSecond);
            for (int i = 0; i < residents.Length; i++)
            {
                bool isCovered = TouchMap.FindTouchPoint(residents[i].Self, out _) == null;
                if (isCovered)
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
        SetFloors(2);
        AddIdols(12);
        // The first tap on a resident would otherwise be a like.
        game.Server.ChangeState(player, static state => state.Tower.LikedToday.UnionWith(Enumerable.Range(1, 12).Select(static idol => $"chr_{idol:0000}")));
        OpenTower();
        var resident = Array.Find(Residents, static resident => resident.Floor == 1)!;
        int newRow = 0;
        while (CountResidents(floor: 2, newRow) >= RowCapacity)
            newRow++;

        for (int tap = 0; tap < Crowd.MoveTapCnt; tap++)
            game.Host.Tap(resident.Self);
        // Residents are exclusive while they change floors. They land shortly afterwards.
        game.Host.RunUntil(() => resident.Floor == 2 && !resident.IsExclusive, description: "the resident has arrived");
        game.Host.RunUntil(() => resident.OnFloor);

        Assert.Equal(newRow, resident.Row);
        // The first row stands on the ground of the room. Each further row stands on a bench, one above the other.
        float roomBottom = 2 * Tower.FloorHeight;
        float ground = roomBottom + Crowd.FloorHeight;
        float feet = ground + (newRow * Crowd.BenchHeight);
        Assert.Equal(feet + Crowd.CharaRadius, resident.Position.Y, 1f);
        Assert.All(Tower.Floors[2].Benches.Take(newRow), static bench => Assert.True(bench.Active));
    }

    [Fact]
    public void Flicked_resident_stays_on_the_ground()
    {
        OpenTower();
        var resident = Residents[0];
        float ground = resident.Position.Y;
        var touch = TouchMap.FindTouchPoint(resident.Self, out string reason) ?? throw new InvalidOperationException(reason);

        // The touch ends as soon as it has moved.
        game.Host.Drag(touch, touch + new Vector2(0, 60), frames: 0);
        // Give the resident some time to follow the touch by mistake.
        game.Host.RunFrames(3);

        Assert.Equal(ground, resident.Position.Y, 1f);
    }

    Vector3[] GetPositions() => [.. Residents.Select(static resident => resident.Self.Position)];

    bool HasAnyMoved(Vector3[] startPositions) =>
        GetPositions().Zip(startPositions).Any(static pair => Vector3.Distance(pair.First, pair.Second) > 20);

    int CountResidents(int floor, int row) => Residents.Count(resident => resident.Floor == floor && resident.Row == row);

    void SetFloors(int count) => game.Server.ChangeState(player, state => state.Profile.towerFloor = count);

    void SetBells(string bellId, int count) => game.Server.ChangeState(player, state => state.Items[bellId] = count);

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

    void OpenHome()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
    }

    /// <summary>Starts the game and opens the tower.</summary>
    void OpenTower()
    {
        OpenHome();
        OpenTowerFromHome();
    }

    void OpenTowerFromHome()
    {
        NullScene.MoveNextScene("TowerMain");
        WaitForTower();
    }

    void OpenTowerWithoutLogin()
    {
        Scenes.Load("TowerMain");
        game.Host.RunUntil(static () => StartupGame.CanTap("ButtonYagiShop"));
    }

    void WaitForTower()
    {
        game.WaitForScene("TowerMain");
        WaitUntilResidentsCanBeTapped();
    }

    /// <summary>Waits until the screen has opened, or until a like has been processed.</summary>
    void WaitUntilResidentsCanBeTapped() => game.Host.RunUntil(static () => !Tower.ExitScene, description: "the residents can be tapped");

    void OpenShop()
    {
        game.Tap("ButtonYagiShop");
        game.Tap("ExchangeItem");
        game.WaitForScene("TowerShop");
    }

    static bool IsFooterEnabled() => StartupGame.CanTap("Frame/Buttons/Team");

    /// <summary>Confirms the purchase and returns to the list.</summary>
    void ConfirmPurchase()
    {
        game.Tap("ConfirmRoot/Decide");
        game.Tap("ResultRoot/Ok");
        game.Host.RunUntil(static () => StartupGame.CanTap("TitleRoot/BackButton"));
    }
}
