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
    public void Teams_are_copied_and_stay_if_a_response_has_none()
    {
        var team = new TeamInfo(1, "A", [1, 2, 3]);
        Player.WebSetTeamInfo([team]);
        team.memberUids.Clear();
        Assert.Equal([1, 2, 3], User.TeamInfo.Single().memberUids);

        Player.WebSetTeamInfo(null);
        Assert.Single(User.TeamInfo);
    }

    [Fact]
    public void Items_are_merged_by_id()
    {
        Player.WebSetItemInfo([new("changed", 5), new("unchanged", 6)]);
        Player.WebModifyItemInfo([new("changed", 2), new("new", 1), new("new", 4)]);
        Assert.Equal([("changed", 2), ("unchanged", 6), ("new", 4)], User.ItemInfo.Select(item => (item.itemId, item.count)));
    }

    [Fact]
    public void Notices_with_the_highest_display_order_come_first()
    {
        Player.WebSetNoticeInfo([new() { noticeId = 1, displayOrder = 3 }, new() { noticeId = 2, displayOrder = 9 }]);
        Assert.Equal([2, 1], User.NoticeInfo.Select(notice => notice.noticeId));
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
    public void Completed_picture_and_record_each_add_a_present_if_the_server_sends_no_total()
    {
        const int PicturePanels = 9, RecordPanels = 16;
        using var server = TestDevice.LogIn(static _ => "{}");
        MasterTables.Load(new()
        {
            masterGallery = [new() { id = "gal_1_01", name = "", image_path = "", data_type = DataType.InUse }],
            masterSoundCollection = [new() { id = "snd", name = "", image_path = "", data_type = DataType.InUse }],
        });
        User.GalleryInfo = [new("gal_1_01", (int)PanelsState.Complete, [.. Enumerable.Range(0, PicturePanels)], OpenedPanels(PicturePanels))];
        User.SoundCollectionInfo = [new("snd", (int)PanelsState.Complete, [.. Enumerable.Range(0, RecordPanels)], OpenedPanels(RecordPanels))];

        Scenes.Load("Gallery");
        device.Host.RunUntil(() => User.GalleryInfo[0].galleryState == (int)PanelsState.Got);
        Assert.Equal(1, User.PresentCount);

        Scenes.Load("SoundCollection");
        device.Host.RunUntil(() => User.SoundCollectionInfo[0].soundCollectionState == (int)PanelsState.Got);
        Assert.Equal(2, User.PresentCount);

        static List<int> OpenedPanels(int count) => [.. Enumerable.Repeat((int)PanelState.Opened, count)];
    }

    [Fact]
    public void Login_replaces_the_chapters_of_the_previous_player()
    {
        using var server = TestDevice.LogIn(static _ => """{"chapters":[{"chapterId":"own","state":2}]}""");
        MasterTables.Load(new());
        User.ChapterInfo = [new("previous player's", ChapterState.Open)];

        OpenLoginBonusesUntilNews();

        Assert.Equal("own", Assert.Single(User.ChapterInfo).chapterId);
    }

    [Fact]
    public void Login_skips_expired_bonuses()
    {
        const string BonusId = "lgb_1_0001";
        long serverTime = DateTimeHelper.JstNow().GetUnixtime();
        using var server = TestDevice.LogIn(_ => $$"""{"time":{{serverTime}},"loginBonus":[{"loginBonusId":"{{BonusId}}","loginCount":1}]}""");
        MasterTables.Load(new()
        {
            // The bonus ended yesterday.
            masterLoginBonus =
                [new() { id = BonusId, bonus_count = 1, open_at = "2018-01-01 00:00:00", close_at = "2026-03-31 23:59:59", data_type = DataType.InUse }],
            masterLoginBonusReward = [new() { login_bonus_id = BonusId, count = 1 }],
        });

        OpenLoginBonusesUntilNews();
    }

    [Fact]
    public void New_and_newly_cleared_missions_are_announced()
    {
        UpdateMission(MissionState.InProgress, value: 1);
        Assert.True(Player.NewMissionClear, "The mission is new.");

        UpdateMission(MissionState.InProgress, value: 2);
        Assert.False(Player.NewMissionClear, "The mission has only made progress.");

        UpdateMission(MissionState.Cleared, value: 3);
        Assert.True(Player.NewMissionClear, "The mission has been cleared.");

        UpdateMission(MissionState.Received, value: 3);
        Assert.False(Player.NewMissionClear, "The player has received the reward of a mission that was already announced.");

        Player.WebModifyMissionInfo(null);
        Assert.False(Player.NewMissionClear, "The response contains no missions.");

        static void UpdateMission(int state, int value) => Player.WebModifyMissionInfo([new MissionInfo("m", state, value)]);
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
        Player.WebSetResourceInfo(new() { rank = 9, staminaRecoverAt = 0 });
        Assert.Equal(0, User.Resource.rank);
    }

    [Fact]
    public void Rank_determines_the_limits()
    {
        LoadRanks();
        User.Profile.boxSize = 5;

        UpdateResources(rank: 2);
        Assert.Equal(MaxStamina, User.StaminaMax);
        Assert.Equal(CardSlots + 5, User.CardBoxMax);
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
    public void Stamina_recovers_one_point_at_a_time_based_on_the_server_time()
    {
        const int SecondsToNextPoint = 200;
        LoadRanks();
        Logined.Instance.IsLogined = true;

        // Since then, 3 points have recovered, and the next one is due in 200 seconds.
        UpdateResources(stamina: 4, secondsAgo: (4 * SecondsPerStamina) - SecondsToNextPoint);
        Assert.Equal(4 + 3, User.Resource.stamina);

        Wait(SecondsToNextPoint - 5);
        Assert.Equal(7, User.Resource.stamina);
        Wait(5);
        Assert.Equal(8, User.Resource.stamina);
        Wait(5);
        Assert.Equal(8, User.Resource.stamina);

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

        UpdateResources(stamina: 4, secondsAgo: 1000);
        Assert.Equal([(NotificationId, ((MaxStamina - 4) * SecondsPerStamina) - 1000)], scheduledNotifications);

        // Stamina is already full.
        UpdateResources(stamina: 4, secondsAgo: MaxStamina * SecondsPerStamina);
        Assert.Equal(MaxStamina, User.Resource.stamina);
        Assert.Empty(scheduledNotifications);
    }

    [Fact]
    public void Stamina_above_the_maximum_stays_but_does_not_grow()
    {
        LoadRanks();
        UpdateResources(stamina: 50, secondsAgo: 1000);
        Assert.Equal(50, User.Resource.stamina);
        Assert.Equal(50, Player.AddStamina(1));
    }

    [Fact]
    public void Stamina_never_becomes_negative()
    {
        LoadRanks();
        UpdateResources(stamina: 3);
        Assert.Equal(0, Player.AddStamina(-5));
    }

    [Theory]
    [InlineData(99, TitleId.Default)]
    [InlineData(100, "tit_100_points")]
    [InlineData(5000, "tit_1000_points")]
    public void Ranking_event_sets_the_title_of_the_highest_reward_reached(int score, string expectedTitle)
    {
        UpdateRankingScore(score, eventStart: "2026-04-01 00:00:00");
        Assert.Equal(expectedTitle, User.Profile.titleId);
    }

    [Fact]
    public void Ranking_event_does_not_set_the_title_before_its_announcement()
    {
        User.Profile.titleId = "tit_previous";
        UpdateRankingScore(5000, eventStart: "2030-01-01 00:00:00");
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
    public void Failed_refresh_is_resent_with_the_same_request_id()
    {
        const int FirstRequestId = 1;
        var error = new ResponseUserHome { statusCode = vosk.SystemErrorCode.SERVER_ERROR };
        var homeData = new ResponseUserHome { presentCount = 3, chapters = [new("c", ChapterState.Open)] };
        var requestIds = new List<int>();
        using var server = new TestWebServer((System.Net.HttpListenerRequest request) =>
        {
            requestIds.Add(RecordJson.Read<RequestUserHome>(TestWebServer.ReadBody(request)).requestId);
            return (200, (requestIds.Count == 1 ? error : homeData).ToString());
        });
        Settings.Host = server.Address;
        Logined.Instance.IsLogined = true;

        Player.WebAPIUserHome();
        device.Host.RunUntil(() => requestIds.Count == 1);
        device.Host.RunFrames();
        Assert.False(Player.UserHomeCallbackDone, "The request isn't done until the player closes the error dialog.");

        // The retry button only marks the request as failed. The waiting screen must send it again.
        WebApiErrorDialogCommand.Instance.ButtonAction(CommonDialog.ButtonId.RETRY);
        Assert.True(Player.UserHomeCallbackDone);
        Assert.False(Player.UserHomeCallbackOk);
        Player.WebAPIUserHome();
        device.Host.RunUntil(() => Player.UserHomeCallbackOk);

        Assert.Equal([FirstRequestId, FirstRequestId], requestIds);
        Assert.Equal(3, User.PresentCount);
        Assert.Equal(ChapterState.Open, User.ChapterInfo.Single().state);
    }

    /// <summary>Loads the ranks 2 and 3, of which 3 is the highest.</summary>
    void LoadRanks()
    {
        MasterTables.Load(new()
        {
            masterUserRank = [new() { rank = 2, stamina = MaxStamina, cost = CardSlots, friend = MaxFriends }, new() { rank = 3, exp = MaxExperience }],
            masterGameConfig =
            [
                new() { name = "stamina_recover_second", value = SecondsPerStamina.ToString() },
                new() { name = "notification_stamina_recover", value = "10" },
            ],
        });
        Device.Notifications = new Notifications(scheduledNotifications);
    }

    /// <param name="secondsAgo">Time since the server last updated stamina.</param>
    static void UpdateResources(int rank = 2, int stamina = 0, int secondsAgo = 0) =>
        Player.WebSetResourceInfo(new() { rank = rank, stamina = stamina, staminaRecoverAt = DateTimeHelper.JstNow().GetUnixtime() - secondsAgo });

    /// <summary>Updates the score of a ranking event with titles for 100 and 1000 points.</summary>
    static void UpdateRankingScore(int score, string eventStart)
    {
        Logined.Instance.IsLogined = true;
        MasterTables.Load(new()
        {
            masterStage = [new() { id = "stg", category = StageCategory.Event, event_id = "evt", data_type = DataType.InUse }],
            masterEvent =
            [
                new()
                {
                    id = "evt", active_flag = EventKind.Ranking,
                    announce_at = eventStart, open_at = eventStart, close_at = eventStart, end_at = "2031-01-01 00:00:00",
                },
            ],
            masterEventReward =
                [new() { event_id = "evt", point = 1000, title_id = "tit_1000_points" }, new() { event_id = "evt", point = 100, title_id = "tit_100_points" }],
        });
        Player.WebSetStoryInfo([new() { storyId = "stg", state = StoryState.New }]);
        Player.WebSetEventScoresInfo([new("evt", score, 0)]);
    }

    /// <summary>Opens the first screen after the title. If there are no bonuses to show, it opens the news.</summary>
    void OpenLoginBonusesUntilNews()
    {
        Scenes.Load("LoginBonus");
        device.Host.RunUntil(static () => NewsMain.FromTitle);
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
