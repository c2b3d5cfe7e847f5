using kxpackage;
using net;

namespace Velmira.Tests.Protocol;

public sealed class PlayerUpdateTests : IDisposable
{
    readonly TestDevice device = new();
    readonly List<(int Id, int Seconds)> notices = [];

    public void Dispose() => device.Dispose();

    static UserPrefs Player => UserPrefs.Instance;

    static UserData User => UserPrefs.Instance.User;

    [Fact]
    public void Lists_are_replaced_by_copies_or_merged_by_id()
    {
        var team = new TeamInfo(1, "A", [1, 2, 3]);
        Player.WebSetTeamInfo([team]);
        team.memberUids.Clear();
        Assert.Equal([1, 2, 3], User.TeamInfo.Single().memberUids);
        Player.WebSetTeamInfo(null);
        Assert.Single(User.TeamInfo);

        Player.WebSetItemInfo([new("a", 5), new("b", 6)]);
        Player.WebModifyItemInfo([new("a", 2), new("c", 1), new("c", 4)]);
        Assert.Equal([("a", 2), ("b", 6), ("c", 4)], User.ItemInfo.Select(item => (item.itemId, item.count)));

        Player.WebSetNoticeInfo([new() { noticeId = 1, displayOrder = 3 }, new() { noticeId = 2, displayOrder = 9 }]);
        Assert.Equal([2, 1], User.NoticeInfo.Select(notice => notice.noticeId));

        Player.WebSetPresentInfo([new() { presentId = 7 }, new() { presentId = 8 }, new() { presentId = 9 }]);
        Player.WebRemovePresentInfo([8, 1000]);
        Assert.Equal(2, User.PresentCount);

        Player.WebModifyEventScoresInfo(new("evt_none", 5, 1));
        Assert.Empty(User.EventScoresInfo);
    }

    [Fact]
    public void Presents_are_counted_if_the_server_sends_no_number()
    {
        using var server = TestDevice.LogIn(static _ => "{}");
        MasterTables.Load(new()
        {
            masterGallery = [new() { id = "gal_1_01", name = "", image_path = "", data_type = DataType.InUse }],
            masterSoundCollection = [new() { id = "snd", name = "", image_path = "", data_type = DataType.InUse }],
        });
        User.PresentCount = 3;
        Player.ApplyPuzzleResult(new() { presents = [new()] });
        Assert.Equal(4, User.PresentCount);

        User.GalleryInfo =
            [new("gal_1_01", (int)PanelsState.Complete, [.. Enumerable.Range(0, 9)], [.. Enumerable.Repeat((int)PanelState.Opened, 9)])];
        User.SoundCollectionInfo =
            [new("snd", (int)PanelsState.Complete, [.. Enumerable.Range(0, 16)], [.. Enumerable.Repeat((int)PanelState.Opened, 16)])];
        Scenes.Load("Gallery");
        device.Host.RunUntil(() => User.GalleryInfo[0].galleryState == (int)PanelsState.Got);
        Scenes.Load("SoundCollection");
        device.Host.RunUntil(() => User.SoundCollectionInfo[0].soundCollectionState == (int)PanelsState.Got);
        Assert.Equal(6, User.PresentCount);
    }

    [Fact]
    public void Login_removes_expired_bonuses_and_chapters_of_other_players()
    {
        using var server = TestDevice.LogIn(static _ => """
            {"time":1775000000,"loginBonus":[{"loginBonusId":"lgb_1_0001","loginCount":1}],"chapters":[{"chapterId":"own","state":2}]}
            """);
        MasterTables.Load(new()
        {
            masterLoginBonus =
            [
                new() { id = "lgb_1_0001", bonus_count = 1, open_at = "2018-01-01 00:00:00", close_at = "2026-03-31 23:59:59", data_type = DataType.InUse },
            ],
            masterLoginBonusReward = [new() { login_bonus_id = "lgb_1_0001", count = 1 }],
        });
        User.ChapterInfo = [new("others", ChapterState.Open)];
        Scenes.Load("LoginBonus");
        device.Host.RunUntil(() => NewsMain.FromTitle);
        Assert.Equal("own", Assert.Single(User.ChapterInfo).chapterId);
    }

    [Fact]
    public void New_and_newly_cleared_missions_are_announced()
    {
        UpdateMission(MissionState.InProgress, value: 1);
        Assert.True(Player.NewMissionClear);
        UpdateMission(MissionState.InProgress, value: 2);
        Assert.False(Player.NewMissionClear);
        UpdateMission(MissionState.Cleared, value: 3);
        Assert.True(Player.NewMissionClear);
        UpdateMission(MissionState.Received, value: 3);
        Assert.False(Player.NewMissionClear);
        Player.WebModifyMissionInfo(null);
        Assert.False(Player.NewMissionClear);

        static void UpdateMission(int state, int value) => Player.WebModifyMissionInfo([new MissionInfo("m", state, value)]);
    }

    [Fact]
    public void Profile_update_keeps_team_and_title()
    {
        User.Profile.teamId = 4;
        User.Profile.titleId = "tit_event";
        Player.WebSetProfileInfo(new() { name = "Mio", teamId = 1, titleId = "tit_other" }, reset_title_id: false);
        Assert.Equal(("Mio", 4, "tit_event", 1), (User.Profile.name, User.Profile.teamId, User.Profile.titleId, User.Profile.towerFloor));
        Player.WebSetProfileInfo(new() { titleId = "tit_other", towerFloor = 3 }, reset_title_id: true);
        Assert.Equal(("tit_other", 3), (User.Profile.titleId, User.Profile.towerFloor));
    }

    [Fact]
    public void Stamina_recovery_is_based_on_the_server_time()
    {
        MasterTables.Load(new()
        {
            masterUserRank = [new() { rank = 2, stamina = 20, cost = 100, friend = 10 }, new() { rank = 3, exp = 77 }],
            masterGameConfig = [new() { name = "stamina_recover_second", value = "300" }, new() { name = "notification_stamina_recover", value = "10" }],
        });
        Device.Notifications = new Notices(notices);
        User.Profile.boxSize = 5;

        long now = DateTimeHelper.JstNow().GetUnixtime();
        Player.WebSetResourceInfo(new() { rank = 9 });
        Assert.Equal(0, User.Resource.rank);
        Player.WebSetResourceInfo(new() { rank = 2, stamina = 4, staminaRecoverAt = now - 1000 });
        Assert.Equal((7, 20), (User.Resource.stamina, User.StaminaMax));
        Assert.Equal((105, 10, 77), (User.CardBoxMax, User.FriendMax, User.ExperienceMax));
        Assert.Equal([(635241, 16 * 300 - 1000)], notices);
        // The next stamina point is added exactly when it's due.
        Logined.Instance.IsLogined = true;
        foreach (var (seconds, stamina) in new[] { (195, 7), (5, 8), (5, 8) })
        {
            device.Host.UtcNow += TimeSpan.FromSeconds(seconds);
            device.Host.RunFrames(2);
            Assert.Equal(stamina, User.Resource.stamina);
        }

        // If stamina has been full for a long time, it stays at the maximum, and no notification is scheduled.
        Player.WebSetResourceInfo(new() { rank = 2, stamina = 4, staminaRecoverAt = now - 1_000_000 });
        Assert.Equal(20, User.Resource.stamina);
        Assert.Empty(notices);
        Player.WebSetResourceInfo(new() { rank = 2, stamina = 50, staminaRecoverAt = now - 1000 });
        Assert.Equal(50, User.Resource.stamina);
        Assert.Equal(50, Player.AddStamina(1));
        User.Resource.stamina = 3;
        Assert.Equal(0, Player.AddStamina(-5));

        // The highest rank has no next rank, so the game uses the highest rank's own experience value.
        User.ExperienceMax = 0;
        Player.WebSetResourceInfo(new() { rank = 3, staminaRecoverAt = now });
        Assert.Equal(77, User.ExperienceMax);
    }

    [Theory]
    [InlineData(99, "2026-04-01 00:00:00", "tit_0001_000")]
    [InlineData(100, "2026-04-01 00:00:00", "tit_a")]
    [InlineData(5000, "2026-04-01 00:00:00", "tit_b")]
    [InlineData(5000, "2030-01-01 00:00:00", "before")]
    public void Ranking_event_sets_the_title(int score, string announced, string title)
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
                    announce_at = announced, open_at = announced, close_at = announced, end_at = "2031-01-01 00:00:00",
                },
            ],
            masterEventReward = [new() { event_id = "evt", point = 1000, title_id = "tit_b" }, new() { event_id = "evt", point = 100, title_id = "tit_a" }],
        });
        User.Profile.titleId = "before";
        Player.WebSetStoryInfo([new() { storyId = "stg", state = StoryState.New }]);
        Player.WebSetEventScoresInfo([new("evt", score, 0)]);
        Assert.Equal(title, User.Profile.titleId);
    }

    [Fact]
    public void Failed_refresh_is_resent_as_a_retry()
    {
        Player.WebAPIUserHome();
        Assert.True(Player.UserHomeCallbackDone && Player.UserHomeCallbackOk);

        var ids = new List<int>();
        using var server = new TestWebServer((System.Net.HttpListenerRequest request) =>
        {
            ids.Add(RecordJson.Read<RequestUserHome>(TestWebServer.ReadBody(request)).requestId);
            return (200, ids.Count == 1 ? """{"statusCode":100000}""" : """{"presentCount":3,"chapters":[{"chapterId":"c","state":2}]}""");
        });
        Settings.Host = server.Address;
        Logined.Instance.IsLogined = true;
        Player.WebAPIUserHome();
        device.Host.RunUntil(() => ids.Count == 1);
        device.Host.RunFrames();
        Assert.False(Player.UserHomeCallbackDone);
        WebApiErrorDialogCommand.Instance.ButtonAction(CommonDialog.ButtonId.RETRY);
        Assert.True(Player.UserHomeCallbackDone && !Player.UserHomeCallbackOk);
        Player.WebAPIUserHome();
        device.Host.RunUntil(() => Player.UserHomeCallbackOk);
        Assert.Equal([1, 1], ids);
        Assert.Equal((3, 2), (User.PresentCount, User.ChapterInfo.Single().state));
    }

    class Notices(List<(int, int)> pending) : INotifications
    {
        public void Set(int id, int seconds, string title, string text) => pending.Add((id, seconds));

        public void Cancel(int id) => pending.Clear();

        public void Delete(int id)
        {
        }
    }
}
