using net;

namespace Velmira.Tests.Stage;

/// <summary>
/// The test data has rewards at 100, 200 and 300 points on the first page, and at 400 and 500 on the second.
/// </summary>
public sealed class GatherResultTests : IDisposable
{
    readonly TestHost host = new();
    readonly GatherResult panel;

    public GatherResultTests()
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterPuzzleConfig =
            [
                new() { event_id = "evt", name = "make_gold_piece", value1 = "{0} gold", value2 = "10" },
                new() { event_id = "evt", name = "make_gold_piece", value1 = "{0} times gold", value2 = "030" },
                new() { event_id = "evt", name = "use_skill" },
            ],
            masterItem = [new() { id = "itm", name = "thing" }],
            masterEventGatherPointReward =
            [
                .. new[] { 100, 300, 200, 500, 400 }.Select(static points => new MasterEventGatherPointReward
                {
                    event_id = "evt", gather_point = points, display_page = points > 300 ? 2 : 1,
                    item_type = ItemKind.Item, item_id = "itm", item_count = points,
                }),
            ],
            masterScenarioChapter = [],
        });
        Scenes.Load("GameResult");
        host.RunFrames(2);
        panel = host.Get("GatherResultRoot").Get<GatherResult>();
        panel.Self.SetActive(true);
    }

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(1, 1, false, 100, "あつめたポイント 70; 3 times gold 30")]
    [InlineData(1, 1, false, 150, "あつめたポイント 120; 3 times gold 30")]
    [InlineData(1.5f, 1, false, 150, "あつめたポイント 70; 特別カード効果 50; 3 times gold 30")]
    [InlineData(2, 1, true, 1031, "あつめたポイント 500; 特別カード効果 501; 3 times gold 30")]
    [InlineData(2, 1.5f, false, 1031, "あつめたポイント 500; 特別カード効果 501; 3 times gold 30")]
    public void Bonus_lines_add_up_to_the_points_from_the_server(
        float specialCardRate, float stageRate, bool isHighScore, int points, string expectedLines)
    {
        PazzleData.SpattackEventRate = specialCardRate;
        PazzleData.GatherPointRate = stageRate;
        Show(0, points, isHighScore);
        host.RunFrames(60);
        TapAnywhere();
        var shownLines = host.Get("BonusGrid").Children.Select(static line => $"{GetText(line, "BonusName")} {GetText(line, "Value")}");
        Assert.Equal(expectedLines, string.Join("; ", shownLines));
        Assert.Equal($"{points:N0}", host.Text("TotalBonus/Value"));
        Assert.True(Startup.StartupGame.CanTap("GatherResultRoot/NextButton"));
    }

    [Theory]
    [InlineData(150, 450, "500 400 300 200 100", 0.1f)]
    [InlineData(350, 450, "500 400", 0.25f)]
    [InlineData(0, 50, "300 200 100", 0.8333f)]
    [InlineData(450, 900, "500 400", 0)]
    public void Progress_shows_the_reached_pages_and_fills_the_gauge(int pointsBefore, int pointsAfter, string expectedRewards, float expectedEmptyPart)
    {
        Show(pointsBefore, pointsAfter);
        host.RunFrames(60);
        TapAnywhere();
        host.Tap("GatherResultRoot/NextButton");
        host.Tap("GatherResultRoot/NextButton");
        Assert.False(panel.IsEnd, "A double tap should not skip the progress.");
        host.RunUntil(() => host.Get("ProgressRoot").IsShown && !kx_uo.IsFade());
        var shownRows = host.Get("ProgressGrid").Children.Where(static row => row.Active);
        Assert.Equal(expectedRewards, string.Join(' ', shownRows.Select(static row => GetText(row, "ItemNum"))));
        host.RunFrames(5);
        TapAnywhere();
        Assert.Equal(expectedEmptyPart, host.Get("ProgressRoot/Mask").Scale.Y, 0.0001f);
        host.RunUntil(() => Startup.StartupGame.CanTap("GatherResultRoot/NextButton"));
        host.Tap("GatherResultRoot/NextButton");
        Assert.True(panel.IsEnd);
    }

    [Fact]
    public void Presents_are_shown_one_by_one_and_stamp_their_rewards()
    {
        Show(50, 250, presents:
        [
            new() { itemType = ItemKind.Item, itemId = "itm", count = 100 },
            new() { itemType = ItemKind.Item, itemId = "itm", count = 200 },
        ]);
        host.RunFrames(60);
        TapAnywhere();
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
        var rows = host.Get("ProgressGrid").Children;
        Assert.Equal(["200", "100"], rows.Where(static row => row.Get<LadderRow>().Got.Self.Active).Select(static row => GetText(row, "ItemNum")));
        host.Tap(rows[2]);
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
            ItemPoint = 50, PiecePoint = 20, BonusPoint = 30, TotalPoint = 100,
            Bonus =
            [
                new() { Type = PazzleLog.GatherBonusTypeT.MakeGoldPiece, Valid = true, Point = 30, Cnt = 3 },
                new() { Type = PazzleLog.GatherBonusTypeT.UseSkill, Valid = true, Point = 5, Cnt = 1 },
            ],
        };
        panel.ShowGatherResult("evt", isHighScore, gathered, presents ?? [], pointsAfter, pointsBefore);
    }

    void TapAnywhere() => host.TapAt(new(5, 5));

    static string GetText(SceneObject row, string part) => row.FindChild(part).Get<Label>().Text;
}
