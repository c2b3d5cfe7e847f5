using net;

namespace Velmira.Tests.Stage;

/// <summary>
/// In the test data, there is a reward for every 100 points up to 500. The first three are on the first page, and the
/// other two on the second. The number of items in a reward is the same as its points.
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
                new() { event_id = Event, name = "make_gold_piece", value1 = "{0} gold notes", value2 = $"0{GoldNotePoints}" },
                new() { event_id = Event, name = "use_skill" },
            ],
            masterItem = [new() { id = Item, name = "thing" }],
            masterEventGatherPointReward = [.. new[] { 100, 300, 200, 500, 400 }.Select(CreateReward)],
            masterScenarioChapter = [],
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
    [Theory]
    [InlineData(1, 1, false, 100, 70, 0)]
    [InlineData(1, 1, false, 150, 120, 0)]
    [InlineData(1.5f, 1, false, 150, 70, 50)]
    [InlineData(2, 1, true, 1031, 500, 501)]
    [InlineData(2, 1.5f, false, 1031, 500, 501)]
    public void Rows_add_up_to_the_points_from_the_server(
        float specialCardRate, float stageRate, bool isHighScore, int totalPoints, int collectedPoints, int specialCardPoints)
    {
        PazzleData.SpattackEventRate = specialCardRate;
        PazzleData.GatherPointRate = stageRate;

        Show(pointsBefore: 0, totalPoints, isHighScore);
        SkipAnimation();

        (string Name, int Points)[] rows = [("あつめたポイント", collectedPoints), ("特別カード効果", specialCardPoints), ("3 gold notes", GoldNotePoints)];
        var shownRows = host.Get("BonusGrid").Children.Select(static row => (GetText(row, "BonusName"), int.Parse(GetText(row, "Value"))));
        Assert.Equal(rows.Where(static row => row.Points > 0), shownRows);
        Assert.Equal(totalPoints, rows.Sum(static row => row.Points));
        Assert.Equal($"{totalPoints:N0}", host.Text("TotalBonus/Value"));
        Assert.True(Startup.StartupGame.CanTap("GatherResultRoot/NextButton"));
    }

    /// <summary>The gauge covers the pages between the old and the new points.</summary>
    [Theory]
    [InlineData(150, 450, 0, 500)]
    [InlineData(350, 450, 300, 500)]
    [InlineData(0, 50, 0, 300)]
    [InlineData(450, 900, 300, 500)]
    public void Progress_shows_the_reached_pages_and_fills_the_gauge(int pointsBefore, int pointsAfter, int gaugeBottom, int gaugeTop)
    {
        Show(pointsBefore, pointsAfter);
        OpenProgress();
        host.RunFrames(5);
        TapAnywhere();

        var expectedRewards = new[] { 500, 400, 300, 200, 100 }.Where(points => gaugeBottom < points && points <= gaugeTop);
        var shownRows = host.Get("ProgressGrid").Children.Where(static row => row.Active);
        Assert.Equal(expectedRewards.Select(static points => $"{points}"), shownRows.Select(GetItemCount));

        float missingPoints = Math.Max(gaugeTop - pointsAfter, 0);
        float emptyPart = host.Get("ProgressRoot/Mask").Scale.Y;
        Assert.Equal(missingPoints / (gaugeTop - gaugeBottom), emptyPart, 0.0001f);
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
        host.RunUntil(() => Startup.StartupGame.CanTap("GatherResultRoot/NextButton"));
        host.Tap("GatherResultRoot/NextButton");
        Assert.True(panel.IsEnd);
    }

    [Fact]
    public void Presents_are_shown_one_by_one_and_stamp_their_rewards()
    {
        Show(pointsBefore: 50, pointsAfter: 250, presents:
        [
            new() { itemType = ItemKind.Item, itemId = Item, count = 100 },
            new() { itemType = ItemKind.Item, itemId = Item, count = 200 },
        ]);
        SkipAnimation();
        host.Tap("GatherResultRoot/NextButton");

        foreach (int count in new[] { 100, 200 })
        {
            host.RunUntil(() => Startup.StartupGame.CanTap("PanelDialog/ok"));
            // The second tap of a slow double tap must not close the next reward.
            host.RunFrames(18);
            host.Tap("PanelDialog/ok");
            host.RunFrames(4);
            Assert.Equal($"thing　×{count}", StageSteps.GetRewardText(host, "RootPointReward"));
            host.Tap("PanelDialog/ok");
            host.RunFrames(2);
        }

        host.RunUntil(() => Startup.StartupGame.CanTap("GatherResultRoot/NextButton"));
        var stampedRows = host.Get("ProgressGrid").Children.Where(static row => row.Get<LadderRow>().Got.Self.Active);
        Assert.Equal(["200", "100"], stampedRows.Select(GetItemCount));
    }

    [Fact]
    public void Tapped_reward_shows_how_many_points_are_missing()
    {
        Show(pointsBefore: 50, pointsAfter: 250);
        OpenProgress();
        host.RunUntil(() => Startup.StartupGame.CanTap("GatherResultRoot/NextButton"));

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
