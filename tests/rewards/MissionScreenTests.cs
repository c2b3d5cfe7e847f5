using net;
using Velmira.Server;
using Velmira.Tests.Home;

namespace Velmira.Tests.Rewards;

/// <summary>
/// Tests the mission screen. When it opens, it claims the rewards of all cleared missions. The player only has to close
/// a dialog for each one.
/// </summary>
public class MissionScreenTests
{
    /// <summary>The mission in the records tab that <see cref="ClearMissionsInAllTabs"/> clears.</summary>
    const string ClearedRecord = "mis_2_0001";

    [Fact]
    public void Rewards_of_cleared_missions_are_claimed_automatically()
    {
        using var game = new HomeGame(ClearMissionsInAllTabs);
        int oldItems = CountPresentItems();
        string[] clearedMissions = [.. HomeGame.User.MissionInfo.Where(static mission => mission.state == MissionState.Cleared).Select(static mission => mission.missionId)];
        int rewardItems = WebMasterData.Instance.Master.masterMission.Where(row => clearedMissions.Contains(row.id)).Sum(static row => row.item_count);

        OpenMissions(game);
        int closedDialogs = CloseRewardDialogs(game);

        Assert.Equal(clearedMissions.Length, closedDialogs);
        Assert.Equal(oldItems + rewardItems, CountPresentItems());
        Assert.DoesNotContain(HomeGame.User.MissionInfo, static mission => mission.state == MissionState.Cleared);
        Assert.True(FindRow(game, ClearedRecord).Ribbon.Self.Active, "The claimed mission should have a ribbon.");

        int CountPresentItems() => game.ServerState.Presents.Sum(static present => present.count);
    }

    [Fact]
    public void Mission_tabs_work_after_the_rewards_are_claimed()
    {
        using var game = new HomeGame(ClearMissionsInAllTabs);
        OpenMissions(game);
        CloseRewardDialogs(game);

        game.Tap("TabDaily");
        Assert.True(game.Host.Get("TabDaily/Frame").Active, "The daily tab should be selected.");

        game.Tap("TabBeginner");
        Assert.False(game.Host.Get("MissionArrowBase/previous").Active, "The tab should be back at its first picture.");

        game.Tap("BackButton");
        game.WaitForScene("Home");
    }

    [Fact]
    public void Mission_list_scrolls_until_the_last_row_is_at_the_bottom()
    {
        using var game = new HomeGame();
        OpenMissions(game);
        var list = game.Host.Get("RecordList").Get<MissionList>();
        int lastRow = list.Grid.Self.ChildCount - 1;

        list.ScrollTo(lastRow);

        float viewBottom = list.View.Self.Position.Y - (list.View.Area.Height / 2);
        float lastRowCenter = list.Grid.Self.Position.Y - (lastRow * list.Grid.CellHeight);
        Assert.Equal(lastRowCenter - (list.Grid.CellHeight / 2), viewBottom, tolerance: 1f);
    }

    [Fact]
    public void Next_tab_opens_at_the_picture_with_a_cleared_mission()
    {
        using var game = new HomeGame(ClearMissions);
        MoveDailyStageToSecondPicture();

        // The beginner tab opens first. After its reward, the daily tab opens.
        OpenMissions(game);
        const int BeginnerReward = 1, DailyReward = 1;
        Assert.Equal(BeginnerReward + DailyReward, CloseRewardDialogs(game));

        Assert.True(game.Host.Get("MissionArrowBase/previous").IsShown, "The second picture should be open.");
        // It opened directly, without the sound for moving from one picture to the next.
        Assert.DoesNotContain("SE_NEXT", game.Host.PlayedClips);

        static void ClearMissions(PlayerState state)
        {
            state.MissionCounters[MissionCondition.Lessons] = 1;
            ClearDailyMission(state);
        }
    }

    [Fact]
    public void Finished_picture_points_to_the_remaining_missions()
    {
        using var game = new HomeGame();
        var missions = WebMasterData.Instance.Master.masterMission
            .Where(static row => row.mission_type == MissionType.Beginner && row.condition_type != (int)MissionCondition.AllReceived)
            .OrderByDescending(static row => row.display_order);
        foreach (var mission in missions.Take(MissionPanelMain.CELL_MAX))
            HomeGame.User.MissionInfo.Find(info => info.missionId == mission.id)!.state = MissionState.Received;

        OpenMissions(game);
        Assert.True(IsHintShown(), "The first picture is finished.");

        game.Tap("MissionArrowBase/next");
        game.Host.RunUntil(() => game.Host.Get("MissionArrowBase/previous").IsShown);
        Assert.False(IsHintShown(), "The second picture has open missions.");

        bool IsHintShown() => game.Host.Get("MissionArrowBase/more").IsShown;
    }

    /// <summary>Daily missions are reset at midnight, even if the game still shows them as cleared.</summary>
    [Fact]
    public void Expired_daily_missions_are_not_shown_as_received()
    {
        using var game = new HomeGame(ClearDailyMission);
        Assert.Contains(HomeGame.User.MissionInfo, static mission => mission.state == MissionState.Cleared);

        game.Now = game.Now.AddDays(1);
        OpenMissions(game);

        Assert.Equal(0, CloseRewardDialogs(game));
    }

    static void ClearDailyMission(PlayerState state) => state.DailyMissionCounters[MissionCondition.StagesCleared] = 3;

    static void ClearMissionsInAllTabs(PlayerState state)
    {
        foreach (var condition in (MissionCondition[])[MissionCondition.Lessons, MissionCondition.SkillsUsed])
        {
            state.MissionCounters[condition] = 10;
            state.DailyMissionCounters[condition] = 10;
        }

        state.MissionCounters[MissionCondition.StagesCleared] = 30;
    }

    /// <summary>
    /// Moves the mission for clearing stages to the second picture of the daily tab. Each picture shows nine missions,
    /// so this adds nine others in front of it.
    /// </summary>
    static void MoveDailyStageToSecondPicture()
    {
        const string DailyStage = "mis_1_0001";
        // The mission with the lowest display order is shown last.
        const int LowestOrder = 0;
        var missions = WebMasterData.Instance.Master.masterMission;

        missions.Find(static row => row.id == DailyStage)!.display_order = LowestOrder;
        missions.AddRange(Enumerable.Range(1, MissionPanelMain.CELL_MAX).Select(static i => new MasterMission
        {
            id = $"other{i}", mission_type = MissionType.Daily, display_order = LowestOrder + 1,
            name = "", description = "", item_id = ItemIds.Stones,
        }));
    }

    static void OpenMissions(HomeGame game)
    {
        MissionPanelMain.FromTitle = false;
        game.Open("MissionPanel");
    }

    static MissionRow FindRow(HomeGame game, string recordId)
    {
        string name = WebMasterData.Instance.Master.masterMission.Find(mission => mission.id == recordId)!.name;
        return game.Host.Get("RecordList/Grid").GetAll<MissionRow>(includeHidden: true).Single(row => row.Text.Text == name);
    }

    /// <summary>Closes the dialogs for all claimed rewards. Returns how many there were.</summary>
    static int CloseRewardDialogs(HomeGame game)
    {
        for (int closedDialogs = 0; ; closedDialogs++)
        {
            game.Host.RunUntil(static () => HomeGame.CanTap("Receive/Ok") || AreAllRewardsClaimed());
            if (AreAllRewardsClaimed())
                return closedDialogs;

            game.Host.Tap("Receive/Ok");
            // The dialog closes after a tenth of a second.
            game.Host.RunFrames(10);
        }

        // The footer stays disabled until the last reward has been claimed.
        static bool AreAllRewardsClaimed() => HomeGame.CanTap("Frame/Buttons/Team");
    }
}
