using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

public class EventStageTests
{
    [Theory]
    [InlineData("")]
    [InlineData("story/puzzle_result")]
    [InlineData("event/gather_ranking_event/status")]
    public void Gather_result_shows_the_points_counted_by_the_server(string lostPath)
    {
        using var game = new StageGame(day: 17);
        game.OpenEntrance("stg_36_0001");
        game.Tap("StartButton");
        game.WaitForPuzzle();
        var gather = new PazzleLog.GatherEventT { ItemPoint = 120, BonusPoint = 30, TotalPoint = 150 };
        gather.Items[0].Id = "gri_choco_1";
        gather.Items[0].Cnt = 12;
        gather.Items[0].Point = 120;
        gather.Bonus.Add(new() { Type = PazzleLog.GatherBonusTypeT.ErasePiece, Valid = true, Point = 30, Cnt = 100 });
        StageSteps.Result.SetGatherEvent(true, "evt_0006", "egr_0001", gather);
        if (lostPath != "")
            game.Proxy.Fault = new(lostPath, ReachesServer: true);
        StageSteps.EndPuzzle(StageGame.GetStage("stg_36_0001").clear_like_point);
        if (lostPath != "")
        {
            game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
            game.Proxy.Fault = null;
            game.AnswerDialog("Retry");
        }

        game.TakeRewards(() => game.Host.Get("BonusRoot").IsShown);
        game.Host.RunUntil(() => StartupGame.CanTap("GatherResultRoot/NextButton"), 1200);
        // The player's first idol raises the item points from 120 to 156. The other 30 points are the bonus.
        Assert.Equal("186", game.Host.Text("TotalBonus/Value"));
        Assert.Equal(186, game.ServerState.Season.Events["evt_0006"].Score);
        game.Tap("GatherResultRoot/NextButton");
        game.Host.RunUntil(() => StartupGame.CanTap("PanelDialog/ok"), 1200);
    }

    [Fact]
    public void A_perfect_song_earns_a_gather_event_bonus()
    {
        using var game = new StageGame(day: 17);
        game.OpenEntrance("stg_36_0001");
        game.PlayUntilSong();
        SceneObject.Find<RhythmPart>().AutoEnable = true;
        game.Host.RunUntil(() => StageSteps.Result.Root.IsShown, 6000);
        var request = game.Proxy.Requests.Last(static request => request.Path == "story/puzzle_result");
        var result = RecordJson.Read<RequestStoryPuzzleResult>(request.Body);
        Assert.Equal(1, result.isPerfect);
        int specialAttackBonus = GetBonus("spc_attack") * PazzleData.SpattackCharaCnt;
        Assert.Equal(GetBonus("rhythm_perfect") + specialAttackBonus, result.gatherRankingEventBonusPoint);

        static int GetBonus(string name)
        {
            var bonuses = WebMasterData.Instance.Master.masterPuzzleConfig;
            return int.Parse(bonuses.Find(row => row.event_id == "evt_0006" && row.name == name)!.value2);
        }
    }

    [Fact]
    public void Cards_that_did_not_fit_the_box_are_not_shown_as_event_rewards()
    {
        const int SlotsFromFirstRank = 62;
        using var game = new StageGame(day: 17, static player =>
        {
            player.Cards.RemoveAll(card => !player.Teams[0].memberUids.Contains(card.uid));
            for (int i = 0; i < player.Profile.boxSize + SlotsFromFirstRank; i++)
                player.Cards.Add(new CardInfo { uid = 1000 + i, cardId = "crd_71_1002", level = 1, luckPoint = 1, attachedCardId = "" });
        });
        game.OpenEntrance("stg_36_0001");
        game.Tap("StartButton");
        game.WaitForPuzzle();
        StageSteps.Result.SetGatherEvent(true, "evt_0006", "egr_0001", new() { BonusPoint = 150, TotalPoint = 150 });
        StageSteps.EndPuzzle(StageGame.GetStage("stg_36_0001").rank_s_like_point);
        game.TakeRewards(() => game.Host.Get("BonusRoot").IsShown);
        string stageName = StageGame.GetStage("stg_36_0001").name;
        Assert.Contains(game.ServerState.Presents, present => present.itemType == ItemKind.Card && present.title == stageName);
        game.Host.RunUntil(() => StartupGame.CanTap("GatherResultRoot/NextButton"), 1200);
        game.Tap("GatherResultRoot/NextButton");
        var shownRewards = game.TakeRewards(() => game.Host.Get("ProgressRoot").IsShown && StartupGame.CanTap("GatherResultRoot/NextButton"));
        int coins = WebMasterData.Instance.Master.PointRewards("evt_0006")[0].Item.Count;
        Assert.Equal([$"ポイントのごほうび コイン　×{coins:N0}"], shownRewards);
    }

    [Fact]
    public void A_record_piece_from_a_gather_event_opens_after_the_result()
    {
        const string Record = "snd_001_1";
        const string Piece = "snd_001_1_00";
        int[] panels = [(int)PanelState.New, .. new int[15]];
        using var game = new StageGame(day: 17, player => player.SoundCollections.Add(
            new SoundCollectionInfo { soundCollectionId = Record, states = [0], partsStates = [.. panels] }));
        game.OpenEntrance("stg_36_0001");
        game.Tap("StartButton");
        game.WaitForPuzzle();
        StageSteps.Result.SetGatherEvent(true, "evt_0006", "egr_0001", new());
        game.Proxy.Fault = new NetworkFault("story/puzzle_result", ModifyResponse: _ => $$"""
            {"state":{{StoryState.Cleared}},"rewards":[{"itemType":{{ItemKind.SoundPart}},"itemId":"{{Piece}}","count":1}],
             "soundCollections":[{"soundCollectionId":"{{Record}}","states":[0],"partsStates":[{{string.Join(',', panels)}}]}]}
            """);
        StageSteps.EndPuzzle(StageGame.GetStage("stg_36_0001").clear_like_point);
        game.FinishResult("OpenSoundPanel");
        game.Host.RunUntil(static () => !SceneObject.Find<OpenSoundPanelMain>().ClosePanel[0].Self.Active);
    }

    [Theory]
    [InlineData("itm_agepo", " コイン　×3,000")]
    [InlineData("itm_new", "")]
    public void Collected_ornaments_are_shown_and_fill_the_tree(string rewardId, string expectedText)
    {
        using var game = new StageGame();
        game.OpenEntrance("stg_31_0001");
        var part = WebMasterData.Instance.Master.masterEventCollectionRewardParts.Find(static part => part.item_id == "omt_mofu")!;
        part.item1_id = rewardId;
        part.item1_count = 3000;
        game.Tap("StartButton");
        game.WaitForPuzzle();
        StageSteps.Result.SetCollection(
        [
            new(PazzleItem.ItemType.MOFU, 10) { ItemId = "omt_mofu" },
            new(PazzleItem.ItemType.NEKO, 0) { ItemId = "omt_neko" },
        ]);
        StageSteps.EndPuzzle(StageGame.GetStage("stg_31_0001").clear_like_point);
        var shownRewards = game.TakeRewards(static () =>
        {
            if (StartupGame.CanTap("OrnamentRoot/Button_OK"))
                return true;
            // Try to close the board while the ornaments are still flying.
            if (StageSteps.Result.OrnamentRoot.Self.IsShown)
                StageSteps.Result.OrnamentRoot.Close();
            return false;
        });
        Assert.Single(shownRewards, static title => title.StartsWith("かざり "));
        Assert.Equal("かざりのごほうび" + expectedText, shownRewards[^1]);
        Assert.Equal("10/10", game.Host.Text("Ornament1"));
        Assert.Equal(5, game.Host.PlayedClips.Count(static sound => sound == "SE_DL_END"));
        game.Tap("OrnamentRoot/Button_OK");
        game.FinishResult("OpenPanel");
    }
}
