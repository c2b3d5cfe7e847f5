using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>
/// Tests the result of a gather event. In the test data, there is a reward for every 100 points up to 500. The first
/// three are on the first page, and the other two on the second. Each reward contains as many items as it requires
/// points, so the tests identify rewards by their number of items.
/// </summary>
public sealed class GatherResultTests : IDisposable
{
    const string Event = "evt", Item = "itm";

    // The points that the game has counted during the stage.
    const int ItemPoints = 50, PiecePoints = 20, GoldNotePoints = 30;

    readonly TestHost host = new();
    readonly GatherResult panel;

    public GatherResultTests()
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterPuzzleConfig =
            [
                new() { event_id = Event, name = "make_gold_piece", value1 = "first gold note", value2 = "10" },
                // The game finds a bonus by its points. The leading zero checks that it compares them as numbers.
                new() { event_id = Event, name = "make_gold_piece", value1 = "{0} gold notes", value2 = $"0{GoldNotePoints}" },
                new() { event_id = Event, name = "use_skill" },
            ],
            masterItem = [new() { id = Item, name = "thing" }],
            masterEventGatherPointReward = [.. new[] { 100, 300, 200, 500, 400 }.Select(CreateReward)],
        });
        Scenes.Load("GameResult");
        host.RunFrames(2);
        panel = host.Get("GatherResultRoot").Get<GatherResult>();
        panel.Self.SetActive(true);

        static MasterEventGatherPointReward CreateReward(int points) => new()
        {
            event_id = Event, gather_point = points, display_page = points <= 300 ? 1 : 2,
            item_type = ItemKind.Item, item_id = Item, item_count = points,
        };
    }

    public void Dispose() => host.Dispose();

    /// <summary>The server multiplies the collected points, but not the bonus for gold notes.</summary>
    /// <param name="specialCardRate">The multiplier for special cards in the team.</param>
    /// <param name="stageRate">The stage's own multiplier.</param>
    /// <param name="totalPoints">All points from the server.</param>
    /// <param name="specialCardPoints">Points in the row for special cards, or null if there is no such row.</param>
    [Theory]
    [InlineData(1, 1, false, 100, 70, null)]
    [InlineData(1, 1, false, 150, 120, null)]
    [InlineData(1.5f, 1, false, 150, 70, 50)]
    // The high score or the stage also multiplies the points. Of the 1001 collected points, half are due to the cards.
    [InlineData(2, 1, true, 1031, 500, 501)]
    [InlineData(2, 1.5f, false, 1031, 500, 501)]
    public void Rows_add_up_to_the_points_from_the_server(
        float specialCardRate, float stageRate, bool isHighScore, int totalPoints, int collectedPoints, int? specialCardPoints)
    {
        PazzleData.SpattackEventRate = specialCardRate;
        PazzleData.GatherPointRate = stageRate;

        Show(pointsBefore: 0, totalPoints, isHighScore);
        SkipAnimation();

        var rows = host.Get("BonusGrid").Children.ToDictionary(static row => GetText(row, "BonusName"), static row => int.Parse(GetText(row, "Value")));
        Assert.Equal(collectedPoints, rows["あつめたポイント"]);
        int? shownSpecialCardPoints = rows.TryGetValue("特別カード効果", out int points) ? points : null;
        Assert.Equal(specialCardPoints, shownSpecialCardPoints);
        Assert.Equal(GoldNotePoints, rows["3 gold notes"]);
        Assert.Equal(totalPoints, rows.Values.Sum());
        Assert.Equal($"{totalPoints:N0}", host.Text("TotalBonus/Value"));
    }

    /// <summary>The event has two pages of rewards. Pages that the player has already completed are hidden.</summary>
    [Theory]
    [InlineData(0, 50, 300, 200, 100)]
    [InlineData(150, 450, 500, 400, 300, 200, 100)]
    [InlineData(350, 450, 500, 400)]
    [InlineData(450, 900, 500, 400)]
    public void Progress_lists_the_rewards_on_the_pages_between_the_old_and_new_points(int pointsBefore, int pointsAfter, params int[] expectedRewards)
    {
        Show(pointsBefore, pointsAfter);
        OpenProgress();

        var shownRows = host.Get("ProgressGrid").Children.Where(static row => row.Active);
        Assert.Equal(expectedRewards.Select(static count => $"{count}"), shownRows.Select(GetItemCount));
    }

    /// <summary>
    /// There is a reward for every 100 points: three on the first page and two on the second. Each listed reward takes
    /// up an equal part of the gauge, so 50 points fill half a part.
    /// </summary>
    [Theory]
    [InlineData(0, 50, 2.5f, 3)]
    [InlineData(150, 450, 0.5f, 5)]
    [InlineData(350, 450, 0.5f, 2)]
    [InlineData(450, 900, 0, 2)]
    public void A_tap_immediately_fills_the_gauge_up_to_the_new_points(int pointsBefore, int pointsAfter, float emptyParts, int listedRewards)
    {
        Show(pointsBefore, pointsAfter);
        OpenProgress();
        host.RunFrames(5);

        TapAnywhere();

        // The mask covers the empty part of the gauge.
        Assert.Equal(emptyParts / listedRewards, host.Get("ProgressRoot/Mask").Scale.Y, 0.0001f);
    }

    [Fact]
    public void Double_tap_on_the_next_button_does_not_skip_the_progress()
    {
        Show(pointsBefore: 0, pointsAfter: 50);
        SkipAnimation();

        host.Tap("GatherResultRoot/NextButton");
        host.Tap("GatherResultRoot/NextButton");
        Assert.False(panel.IsEnd);

        WaitForProgress();
        host.RunUntil(static () => StartupGame.CanTap("GatherResultRoot/NextButton"));
        host.Tap("GatherResultRoot/NextButton");
        Assert.True(panel.IsEnd);
    }

    [Fact]
    public void Received_rewards_are_shown_one_by_one_and_then_stamped()
    {
        ShowPresents(100, 200);

        foreach (int count in new[] { 100, 200 })
        {
            WaitForReward();
            Assert.Equal($"thing　×{count}", GetShownReward());
            host.Tap("PanelDialog/ok");
        }

        host.RunUntil(static () => StartupGame.CanTap("GatherResultRoot/NextButton"));
        var stampedRows = host.Get("ProgressGrid").Children.Where(static row => row.Get<LadderRow>().Got.Self.Active);
        // The highest reward is at the top.
        Assert.Equal(["200", "100"], stampedRows.Select(GetItemCount));
    }

    [Fact]
    public void A_slow_double_tap_takes_only_one_reward()
    {
        const int FramesBetweenTaps = 18;
        ShowPresents(100, 200, 300);
        WaitForReward();

        host.Tap("PanelDialog/ok");
        host.RunFrames(FramesBetweenTaps);
        host.Tap("PanelDialog/ok");
        host.RunFrames(4);

        Assert.Equal("thing　×200", GetShownReward());
    }

    [Fact]
    public void Tapping_a_reward_opens_a_window_with_the_missing_points()
    {
        Show(pointsBefore: 50, pointsAfter: 250);
        OpenProgress();
        host.RunUntil(static () => StartupGame.CanTap("GatherResultRoot/NextButton"));

        host.Tap(host.Get("ProgressGrid").Children.Single(static row => GetItemCount(row) == "300"));
        Assert.Equal("目標 300ポイント", host.Text("GetPoint"));
        Assert.Equal("あと50ポイント", host.Text("AnotherPoints"));

        host.Tap("ItemWindow/ok");
        Assert.False(host.Get("ItemWindow").IsShown);
    }

    /// <summary>Shows the result of a stage that changed the player's points.</summary>
    void Show(int pointsBefore, int pointsAfter, bool isHighScore = false, List<PresentInfo>? presents = null)
    {
        var gathered = new PazzleLog.GatherEventT
        {
            ItemPoint = ItemPoints, PiecePoint = PiecePoints, BonusPoint = GoldNotePoints, TotalPoint = ItemPoints + PiecePoints + GoldNotePoints,
            Bonus =
            [
                new() { Type = PazzleLog.GatherBonusTypeT.MakeGoldPiece, Valid = true, Point = GoldNotePoints, Cnt = 3 },
                // This bonus has no text in the test data, so the list doesn't show it.
                new() { Type = PazzleLog.GatherBonusTypeT.UseSkill, Valid = true, Point = 5, Cnt = 1 },
            ],
        };
        panel.ShowGatherResult(Event, isHighScore, gathered, presents ?? [], pointsAfter, pointsBefore);
    }

    /// <summary>Shows the progress after a stage in which the player has received these rewards.</summary>
    /// <param name="counts">The number of items in each reward.</param>
    void ShowPresents(params int[] counts)
    {
        var presents = counts.Select(static count => new PresentInfo { itemType = ItemKind.Item, itemId = Item, count = count });
        Show(pointsBefore: 50, pointsAfter: 250, presents: [.. presents]);
        SkipAnimation();
        host.Tap("GatherResultRoot/NextButton");
    }

    /// <summary>Waits until the next reward can be taken. It ignores taps at first.</summary>
    void WaitForReward()
    {
        host.RunUntil(static () => StartupGame.CanTap("PanelDialog/ok"));
        host.RunFrames(30);
    }

    string GetShownReward() => StageSteps.GetRewardText(host, "RootPointReward");

    /// <summary>Waits until the list of points has faded in, then shows all of it at once.</summary>
    void SkipAnimation()
    {
        host.RunFrames(60);
        TapAnywhere();
    }

    /// <summary>Goes from the list of points to the progress.</summary>
    void OpenProgress()
    {
        SkipAnimation();
        host.Tap("GatherResultRoot/NextButton");
        WaitForProgress();
    }

    void WaitForProgress() => host.RunUntil(() => host.Get("ProgressRoot").IsShown && !kx_uo.IsFade());

    void TapAnywhere() => host.TapAt(new(5, 5));

    static string GetItemCount(SceneObject row) => GetText(row, "ItemNum");

    static string GetText(SceneObject row, string part) => row.FindChild(part).Get<Label>().Text;
}
