using kxpackage;
using net;

namespace Velmira.Tests.Protocol;

/// <summary>Tests how server responses update the player's data in the game.</summary>
public sealed class PlayerUpdateTests : IDisposable
{
    const int SecondsPerStamina = 300;

    /// <summary>The limits of rank 2.</summary>
    const int MaxStamina = 20, CardSlots = 100, MaxFriends = 10, MaxExperience = 77;

    readonly TestDevice device = new();
    readonly List<(int Id, int Seconds)> scheduledNotifications = [];

    public void Dispose() => device.Dispose();

    static UserPrefs Player => UserPrefs.Instance;

    static UserData User => UserPrefs.Instance.User;

    [Fact]
    public void Teams_are_copied_from_the_response()
    {
        var team = new TeamInfo(1, "A", [1, 2, 3]);
        Player.WebSetTeamInfo([team]);

        team.memberUids.Clear();

        Assert.Equal([1, 2, 3], User.TeamInfo.Single().memberUids);
    }

    [Fact]
    public void Response_without_teams_keeps_the_current_ones()
    {
        Player.WebSetTeamInfo([new TeamInfo(1, "A", [1, 2, 3])]);

        Player.WebSetTeamInfo(null);

        Assert.Single(User.TeamInfo);
    }

    [Fact]
    public void Items_are_merged_by_id()
    {
        Player.WebSetItemInfo([new("changed", 5), new("unchanged", 6)]);

        Player.WebModifyItemInfo([new("changed", 2), new("new", 1), new("new", 4)]);

        Assert.Equal([("changed", 2), ("unchanged", 6), ("new", 4)], User.ItemInfo.Select(static item => (item.itemId, item.count)));
    }

    [Fact]
    public void Notices_with_the_highest_display_order_come_first()
    {
        Player.WebSetNoticeInfo([new() { noticeId = 1, displayOrder = 3 }, new() { noticeId = 2, displayOrder = 9 }]);

        Assert.Equal([2, 1], User.NoticeInfo.Select(static notice => notice.noticeId));
    }

    [Fact]
    public void Removed_presents_are_no_longer_counted()
    {
        const int UnknownId = 1000;
        Player.WebSetPresentInfo([new() { presentId = 7 }, new() { presentId = 8 }, new() { presentId = 9 }]);

        Player.WebRemovePresentInfo([8, UnknownId]);

        Assert.Equal(2, User.PresentCount);
    }

    [Fact]
    public void Score_of_an_unknown_event_is_ignored()
    {
        Player.WebModifyEventScoresInfo(new("evt_none", 5, 1));

        Assert.Empty(User.EventScoresInfo);
    }

    [Fact]
    public void Presents_from_a_stage_are_added_if_the_server_sends_no_total()
    {
        User.PresentCount = 3;

        Player.ApplyPuzzleResult(new() { presents = [new()] });

        Assert.Equal(3 + 1, User.PresentCount);
    }

    [Fact]
    public void Completed_picture_adds_a_present_if_the_server_sends_no_total()
    {
        using var server = TestDevice.LogIn(static _ => "{}");
        MasterTables.Load(new() { masterGallery = [new() { id = "gal_1_01", name = "", image_path = "", data_type = DataType.InUse }] });
        var (held, panels) = CreateCollectedPanels(IPanels.PanelsPerPicture);
        var picture = new GalleryInfo("gal_1_01", (int)PanelsState.Complete, held, panels);
        User.GalleryInfo = [picture];

        // The screen requests the reward for the completed picture.
        Scenes.Load("Gallery");
        device.Host.RunUntil(() => picture.galleryState == (int)PanelsState.Got);

        Assert.Equal(1, User.PresentCount);
    }

    [Fact]
    public void Completed_record_adds_a_present_if_the_server_sends_no_total()
    {
        using var server = TestDevice.LogIn(static _ => "{}");
        MasterTables.Load(new() { masterSoundCollection = [new() { id = "record", name = "", image_path = "", data_type = DataType.InUse }] });
        var (held, panels) = CreateCollectedPanels(IPanels.PanelsPerRecord);
        var record = new SoundCollectionInfo("record", (int)PanelsState.Complete, held, panels);
        User.SoundCollectionInfo = [record];

        // The screen requests the reward for the completed record.
        Scenes.Load("SoundCollection");
        device.Host.RunUntil(() => record.soundCollectionState == (int)PanelsState.Got);

        Assert.Equal(1, User.PresentCount);
    }

    [Fact]
    public void Login_replaces_the_chapters_of_the_previous_player()
    {
        using var server = TestDevice.LogIn(static _ => """{"chapters":[{"chapterId":"own","state":2}]}""");
        MasterTables.Load(new());
        User.ChapterInfo = [new("previous player's", ChapterState.Open)];

        OpenFirstScreenAfterTitle();

        Assert.Equal("own", Assert.Single(User.ChapterInfo).chapterId);
    }

    [Fact]
    public void Login_skips_expired_bonuses()
    {
        const string BonusId = "lgb_1_0001", Yesterday = "2026-03-31 23:59:59";
        long serverTime = DateTimeHelper.JstNow().GetUnixtime();
        using var server = TestDevice.LogIn(_ => $$"""{"time":{{serverTime}},"loginBonus":[{"loginBonusId":"{{BonusId}}","loginCount":1}]}""");
        MasterTables.Load(new()
        {
            masterLoginBonus = [new() { id = BonusId, bonus_count = 1, open_at = "2018-01-01 00:00:00", close_at = Yesterday, data_type = DataType.InUse }],
            masterLoginBonusReward = [new() { login_bonus_id = BonusId, count = 1 }],
        });

        OpenFirstScreenAfterTitle();

        // After showing a bonus, the game would open the list of friends instead.
        Assert.True(NewsMain.FromTitle, "The news should follow immediately.");
    }

    /// <param name="previousState">Null if the mission is new.</param>
    [Theory]
    [InlineData(null, MissionState.InProgress, true)]
    [InlineData(MissionState.InProgress, MissionState.InProgress, false)]
    [InlineData(MissionState.InProgress, MissionState.Cleared, true)]
    [InlineData(MissionState.Cleared, MissionState.Received, false)]
    public void New_and_newly_cleared_missions_are_announced(int? previousState, int state, bool isAnnounced)
    {
        if (previousState != null)
            User.MissionInfo = [new MissionInfo("mission", previousState.Value, value: 1)];

        Player.WebModifyMissionInfo([new MissionInfo("mission", state, value: 2)]);

        Assert.Equal(isAnnounced, Player.NewMissionClear);
    }

    [Fact]
    public void Response_without_missions_ends_the_announcement()
    {
        Player.WebModifyMissionInfo([new MissionInfo("new mission", MissionState.InProgress, value: 1)]);
        Assert.True(Player.NewMissionClear);

        Player.WebModifyMissionInfo(null);

        Assert.False(Player.NewMissionClear);
    }

    [Fact]
    public void Profile_update_keeps_the_selected_team()
    {
        User.Profile.teamId = 4;

        Player.WebSetProfileInfo(new() { name = "Mio", teamId = 1 }, reset_title_id: false);

        Assert.Equal("Mio", User.Profile.name);
        Assert.Equal(4, User.Profile.teamId);
    }

    [Theory]
    [InlineData(false, "tit_event")]
    [InlineData(true, "tit_profile")]
    public void Profile_update_replaces_the_title_only_if_requested(bool resetTitle, string expectedTitle)
    {
        User.Profile.titleId = "tit_event";

        Player.WebSetProfileInfo(new() { titleId = "tit_profile" }, resetTitle);

        Assert.Equal(expectedTitle, User.Profile.titleId);
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(3, 3)]
    public void Tower_floor_is_at_least_1(int sentFloor, int expectedFloor)
    {
        Player.WebSetProfileInfo(new() { towerFloor = sentFloor }, reset_title_id: false);

        Assert.Equal(expectedFloor, User.Profile.towerFloor);
    }

    [Fact]
    public void Resources_without_a_recovery_time_are_ignored()
    {
        User.Resource.rank = 5;

        Player.WebSetResourceInfo(new() { rank = 9, staminaRecoverAt = 0 });

        Assert.Equal(5, User.Resource.rank);
    }

    [Fact]
    public void Rank_determines_the_limits()
    {
        const int AdditionalSlots = 5;
        LoadRanks();
        User.Profile.boxSize = AdditionalSlots;

        UpdateResources(rank: 2);

        Assert.Equal(MaxStamina, User.StaminaMax);
        Assert.Equal(CardSlots + AdditionalSlots, User.CardBoxMax);
        Assert.Equal(MaxFriends, User.FriendMax);
        Assert.Equal(MaxExperience, User.ExperienceMax);
    }

    /// <summary>All other ranks use the value in the row of the next rank.</summary>
    [Fact]
    public void Highest_rank_uses_its_own_experience_limit()
    {
        LoadRanks();

        UpdateResources(rank: 3);

        Assert.Equal(MaxExperience, User.ExperienceMax);
    }

    [Fact]
    public void Stamina_recovers_while_the_game_is_closed()
    {
        LoadRanks();

        UpdateResources(stamina: 4, secondsAgo: 3 * SecondsPerStamina);

        Assert.Equal(4 + 3, User.Resource.stamina);
    }

    [Fact]
    public void Stamina_recovers_one_point_at_a_time_while_the_game_is_running()
    {
        const int SecondsToNextPoint = 200;
        LoadRanks();
        Logined.Instance.IsLogined = true;
        UpdateResources(stamina: 4, secondsAgo: SecondsPerStamina - SecondsToNextPoint);

        Wait(SecondsToNextPoint - 5);
        Assert.Equal(4, User.Resource.stamina);

        Wait(5);
        Assert.Equal(5, User.Resource.stamina);

        Wait(5);
        Assert.Equal(5, User.Resource.stamina);

        void Wait(int seconds)
        {
            device.Host.UtcNow += TimeSpan.FromSeconds(seconds);
            device.Host.RunFrames(2);
        }
    }

    [Fact]
    public void Notification_is_scheduled_for_the_time_when_stamina_is_full()
    {
        const int NotificationId = 635241;
        LoadRanks();

        UpdateResources(stamina: 4, secondsAgo: 100);

        int secondsToFull = ((MaxStamina - 4) * SecondsPerStamina) - 100;
        Assert.Equal([(NotificationId, secondsToFull)], scheduledNotifications);
    }

    [Fact]
    public void Notification_is_canceled_when_stamina_is_full()
    {
        LoadRanks();
        UpdateResources(stamina: 4);
        Assert.Single(scheduledNotifications);

        UpdateResources(stamina: 4, secondsAgo: MaxStamina * SecondsPerStamina);

        Assert.Equal(MaxStamina, User.Resource.stamina);
        Assert.Empty(scheduledNotifications);
    }

    [Fact]
    public void Stamina_above_the_maximum_stays_but_does_not_grow()
    {
        const int Stamina = MaxStamina + 30;
        LoadRanks();

        UpdateResources(stamina: Stamina, secondsAgo: SecondsPerStamina);
        Assert.Equal(Stamina, User.Resource.stamina);

        Player.AddStamina(1);
        Assert.Equal(Stamina, User.Resource.stamina);
    }

    [Fact]
    public void Stamina_never_becomes_negative()
    {
        LoadRanks();
        UpdateResources(stamina: 3);

        Player.AddStamina(-5);

        Assert.Equal(0, User.Resource.stamina);
    }

    [Theory]
    [InlineData(99, TitleId.Default)]
    [InlineData(100, "tit_100_points")]
    [InlineData(5000, "tit_1000_points")]
    public void Ranking_event_sets_the_title_of_the_highest_reward_reached(int score, string expectedTitle)
    {
        LoadRankingEvent(start: "2026-04-01 00:00:00");

        Player.WebSetEventScoresInfo([new("evt", score, 0)]);

        Assert.Equal(expectedTitle, User.Profile.titleId);
    }

    [Fact]
    public void Ranking_event_does_not_set_the_title_before_its_announcement()
    {
        LoadRankingEvent(start: "2030-01-01 00:00:00");
        User.Profile.titleId = "tit_previous";

        Player.WebSetEventScoresInfo([new("evt", 5000, 0)]);

        Assert.Equal("tit_previous", User.Profile.titleId);
    }

    [Fact]
    public void Refresh_without_a_login_succeeds_immediately()
    {
        Player.WebAPIUserHome();

        Assert.True(Player.UserHomeCallbackDone);
        Assert.True(Player.UserHomeCallbackOk);
    }

    [Fact]
    public void Refresh_updates_the_player()
    {
        using var server = TestDevice.LogIn(static _ => """{"presentCount":3,"chapters":[{"chapterId":"c","state":2}]}""");

        Player.WebAPIUserHome();
        device.Host.RunUntil(static () => Player.UserHomeCallbackOk);

        Assert.Equal(3, User.PresentCount);
        Assert.Equal("c", Assert.Single(User.ChapterInfo).chapterId);
    }

    [Fact]
    public void Failed_refresh_is_not_done_until_the_player_closes_the_error_dialog()
    {
        using var server = TestDevice.LogIn(static _ => $$"""{"statusCode":{{vosk.SystemErrorCode.SERVER_ERROR}}}""");

        Player.WebAPIUserHome();
        device.Host.RunUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.False(Player.UserHomeCallbackDone);

        WebApiErrorDialogCommand.Instance.ButtonAction(CommonDialog.ButtonId.RETRY);
        Assert.True(Player.UserHomeCallbackDone);
        Assert.False(Player.UserHomeCallbackOk);
    }

    [Fact]
    public void Failed_refresh_is_resent_with_the_same_request_id()
    {
        var requestIds = new List<int>();
        using var server = new TestWebServer((System.Net.HttpListenerRequest request) =>
        {
            requestIds.Add(RecordJson.Read<RequestUserHome>(TestWebServer.ReadBody(request)).requestId);
            bool isFirstAttempt = requestIds.Count == 1;
            return (200, isFirstAttempt ? $$"""{"statusCode":{{vosk.SystemErrorCode.SERVER_ERROR}}}""" : "{}");
        });
        Settings.Host = server.Address;
        Logined.Instance.IsLogined = true;
        Player.WebAPIUserHome();
        device.Host.RunUntil(static () => CommonDialog.Instance.IsOpen());

        // The retry button only marks the request as failed. The waiting screen must send it again.
        WebApiErrorDialogCommand.Instance.ButtonAction(CommonDialog.ButtonId.RETRY);
        Player.WebAPIUserHome();
        device.Host.RunUntil(static () => Player.UserHomeCallbackOk);

        Assert.Equal(2, requestIds.Count);
        Assert.Equal(requestIds[0], requestIds[1]);
    }

    /// <summary>Returns the lists that describe a picture or record whose panels have all been collected.</summary>
    static (List<int> Held, List<int> Panels) CreateCollectedPanels(int count) =>
        ([.. Enumerable.Range(0, count)], [.. Enumerable.Repeat((int)PanelState.Opened, count)]);

    /// <summary>
    /// Loads the ranks 2 and 3, of which 3 is the highest. The experience limit of rank 2 is in the row of rank 3.
    /// </summary>
    void LoadRanks()
    {
        // With more stamina than this, the game doesn't schedule a notification.
        const int MaxStaminaToNotify = 10;
        MasterTables.Load(new()
        {
            masterUserRank = [new() { rank = 2, stamina = MaxStamina, cost = CardSlots, friend = MaxFriends }, new() { rank = 3, exp = MaxExperience }],
            masterGameConfig =
            [
                new() { name = GameSetting.StaminaInterval.Name, value = SecondsPerStamina.ToString() },
                new() { name = "notification_stamina_recover", value = MaxStaminaToNotify.ToString() },
            ],
        });
        Device.Notifications = new Notifications(scheduledNotifications);
    }

    /// <param name="secondsAgo">Time since the server last updated stamina.</param>
    static void UpdateResources(int rank = 2, int stamina = 0, int secondsAgo = 0) =>
        Player.WebSetResourceInfo(new() { rank = rank, stamina = stamina, staminaRecoverAt = DateTimeHelper.JstNow().GetUnixtime() - secondsAgo });

    /// <summary>Loads a ranking event with titles for 100 and 1000 points, and unlocks its stage.</summary>
    static void LoadRankingEvent(string start)
    {
        MasterTables.Load(new()
        {
            masterStage = [new() { id = "stg", category = StageCategory.Event, event_id = "evt", data_type = DataType.InUse }],
            masterEvent =
                [new() { id = "evt", active_flag = EventKind.Ranking, announce_at = start, open_at = start, close_at = start, end_at = "2031-01-01 00:00:00" }],
            masterEventReward =
                [new() { event_id = "evt", point = 1000, title_id = "tit_1000_points" }, new() { event_id = "evt", point = 100, title_id = "tit_100_points" }],
        });
        Logined.Instance.IsLogined = true;
        Player.WebSetStoryInfo([new() { storyId = "stg", state = StoryState.New }]);
    }

    /// <summary>Opens the screen with the login bonuses and waits until it opens the next one.</summary>
    void OpenFirstScreenAfterTitle()
    {
        Scenes.Load("LoginBonus");
        device.Host.RunUntil(static () => NullScene.IsMoving);
    }

    class Notifications(List<(int, int)> scheduled) : INotifications
    {
        public void Set(int id, int seconds, string title, string text) => scheduled.Add((id, seconds));

        public void Cancel(int id) => scheduled.Clear();

        public void Delete(int id)
        {
        }
    }
}
