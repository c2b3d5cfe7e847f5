using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

public class EventStageTests
{
    /// <summary>A gather event, where players collect chocolates for points.</summary>
    const string ChocolateHunt = "evt_0006";

    const string ChocolateStage = "stg_36_0001";

    /// <summary>A day on which the chocolate hunt is open.</summary>
    const int ChocolateDay = 17;

    /// <summary>Belongs to the event that is open on the first day.</summary>
    const string OrnamentStage = "stg_31_0001";

    /// <param name="lostPath">The request whose response is lost, or "" if there are no network errors.</param>
    [Theory]
    [InlineData("")]
    [InlineData("story/puzzle_result")]
    [InlineData("event/gather_ranking_event/status")]
    public void Gather_result_shows_the_points_counted_by_the_server(string lostPath)
    {
        const int ChocolateCount = 12, BonusPoints = 30;
        using var game = new StageGame(ChocolateDay);
        game.StartStage(ChocolateStage);
        var chocolate = WebMasterData.Instance.Master.masterEventGatherRanking.Find(static row => row.event_id == ChocolateHunt)!.Items()[0];
        int chocolatePoints = ChocolateCount * chocolate.Point;
        SetGatherResult(new()
        {
            Items = { [0] = { Id = chocolate.Id, Cnt = ChocolateCount, Point = chocolatePoints } },
            Bonus = { new() { Type = PazzleLog.GatherBonusTypeT.ErasePiece, Valid = true, Point = BonusPoints, Cnt = 100 } },
            ItemPoint = chocolatePoints, BonusPoint = BonusPoints, TotalPoint = chocolatePoints + BonusPoints,
        });

        if (lostPath == "")
            ClearStage(ChocolateStage);
        else
            ClearStageWithLostResponse();

        game.TakeRewards(() => game.Host.Get("BonusRoot").IsShown);
        game.Host.RunUntil(() => StartupGame.CanTap("GatherResultRoot/NextButton"), 1200);

        // The server raises the points for chocolates, because the player's leader is a special card in this stage.
        string leader = CharacterData.Instance.GetTeam(0).Deck[0].CardId;
        var specialCard = WebMasterData.Instance.Master.masterCardSpattack.Find(row => row.stage_id == ChocolateStage && row.card_id == leader)!;
        int expectedPoints = (chocolatePoints * specialCard.event_effect_ratio / 100) + BonusPoints;
        Assert.Equal(expectedPoints, game.ServerState.Season.Events[ChocolateHunt].Score);
        Assert.Equal($"{expectedPoints}", game.Host.Text("TotalBonus/Value"));

        // The next page shows the event's first reward.
        game.Tap("GatherResultRoot/NextButton");
        game.Host.RunUntil(() => StartupGame.CanTap("PanelDialog/ok"), 1200);

        void ClearStageWithLostResponse()
        {
            game.Proxy.Fault = new(lostPath, ReachesServer: true);
            ClearStage(ChocolateStage);
            game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
            game.Proxy.Fault = null;
            game.AnswerDialog("Retry");
        }
    }

    [Fact]
    public void A_perfect_song_earns_a_gather_event_bonus()
    {
        using var game = new StageGame(ChocolateDay);
        game.OpenEntrance(ChocolateStage);
        game.PlayUntilSong();

        SceneObject.Find<RhythmPart>().AutoEnable = true;
        game.Host.RunUntil(() => StageSteps.Result.Root.IsShown, 6000);

        var request = game.Proxy.Requests.Last(static request => request.Path == "story/puzzle_result");
        var result = RecordJson.Read<RequestStoryPuzzleResult>(request.Body);
        Assert.Equal(1, result.isPerfect);
        int specialCardBonus = GetBonus("spc_attack") * PazzleData.SpattackCharaCnt;
        Assert.Equal(GetBonus("rhythm_perfect") + specialCardBonus, result.gatherRankingEventBonusPoint);

        static int GetBonus(string name)
        {
            var bonuses = WebMasterData.Instance.Master.masterPuzzleConfig;
            return int.Parse(bonuses.Find(row => row.event_id == ChocolateHunt && row.name == name)!.value2);
        }
    }

    /// <summary>These cards are sent to the present box, like the event's rewards.</summary>
    [Fact]
    public void Cards_that_did_not_fit_the_box_are_not_shown_as_event_rewards()
    {
        using var game = new StageGame(ChocolateDay, FillCardBox);
        game.StartStage(ChocolateStage);
        var stage = StageGame.GetStage(ChocolateStage);
        var firstReward = WebMasterData.Instance.Master.PointRewards(ChocolateHunt)[0];
        SetGatherResult(new() { BonusPoint = firstReward.Point, TotalPoint = firstReward.Point });

        StageSteps.EndPuzzle(stage.rank_s_like_point);
        game.TakeRewards(() => game.Host.Get("BonusRoot").IsShown);
        Assert.Contains(game.ServerState.Presents, present => present.itemType == ItemKind.Card && present.title == stage.name);

        game.Host.RunUntil(() => StartupGame.CanTap("GatherResultRoot/NextButton"), 1200);
        game.Tap("GatherResultRoot/NextButton");
        var shownRewards = game.TakeRewards(() => game.Host.Get("ProgressRoot").IsShown && StartupGame.CanTap("GatherResultRoot/NextButton"));
        Assert.Equal([$"ポイントのごほうび コイン　×{firstReward.Item.Count:N0}"], shownRewards);

        static void FillCardBox(PlayerState player)
        {
            const int SlotsFromFirstRank = 62;
            player.Cards.RemoveAll(card => !player.Teams[0].memberUids.Contains(card.uid));
            for (int i = 0; i < player.Profile.boxSize + SlotsFromFirstRank; i++)
                player.Cards.Add(new CardInfo { uid = 1000 + i, cardId = "crd_71_1002", level = 1, luckPoint = 1, attachedCardId = "" });
        }
    }

    [Fact]
    public void A_record_panel_from_a_gather_event_opens_after_the_result()
    {
        const string Record = "snd_001_1", FirstPanel = "snd_001_1_00";
        int[] panels = [(int)PanelState.New, .. new int[15]];
        using var game = new StageGame(ChocolateDay, player => player.SoundCollections.Add(
            new SoundCollectionInfo { soundCollectionId = Record, states = [0], partsStates = [.. panels] }));
        game.StartStage(ChocolateStage);
        SetGatherResult(new());
        game.Proxy.Fault = new NetworkFault("story/puzzle_result", ModifyResponse: _ => $$"""
            {"state":{{StoryState.Cleared}},"rewards":[{"itemType":{{ItemKind.SoundPart}},"itemId":"{{FirstPanel}}","count":1}],
             "soundCollections":[{"soundCollectionId":"{{Record}}","states":[0],"partsStates":[{{string.Join(',', panels)}}]}]}
            """);

        ClearStage(ChocolateStage);

        game.FinishResult("OpenSoundPanel");
        game.Host.RunUntil(static () => !SceneObject.Find<OpenSoundPanelMain>().ClosePanel[0].Self.Active);
    }

    /// <summary>A reward that isn't in the master data is shown without a name.</summary>
    [Theory]
    [InlineData(ItemIds.Coins, " コイン　×3,000")]
    [InlineData("unknown item", "")]
    public void Collected_ornaments_are_shown_and_fill_the_tree(string rewardId, string expectedReward)
    {
        const string Ornament = "omt_mofu", OtherOrnament = "omt_neko";
        const int MaxPiecesShown = 5;
        using var game = new StageGame();
        game.OpenEntrance(OrnamentStage);
        var part = WebMasterData.Instance.Master.masterEventCollectionRewardParts.Find(static part => part.item_id == Ornament)!;
        part.item1_id = rewardId;
        part.item1_count = 3000;
        game.Tap("StartButton");
        game.WaitForPuzzle();
        StageSteps.Result.SetCollection(
        [
            new(PazzleItem.ItemType.MOFU, part.required_number) { ItemId = Ornament },
            new(PazzleItem.ItemType.NEKO, 0) { ItemId = OtherOrnament },
        ]);

        ClearStage(OrnamentStage);
        var shownRewards = game.TakeRewards(static () =>
        {
            TryCloseTree();
            return StartupGame.CanTap("OrnamentRoot/Button_OK");
        });

        Assert.Single(shownRewards, static title => title.StartsWith("かざり "));
        Assert.Equal("かざりのごほうび" + expectedReward, shownRewards[^1]);
        Assert.Equal($"{part.required_number}/{part.required_number}", game.Host.Text("Ornament1"));
        Assert.Equal(MaxPiecesShown, game.Host.PlayedClips.Count(static sound => sound == "SE_DL_END"));
        game.Tap("OrnamentRoot/Button_OK");
        game.FinishResult("OpenPanel");

        // The tree must stay open until its animation has ended.
        static void TryCloseTree()
        {
            bool isAnimationPlaying = StageSteps.Result.OrnamentRoot.Self.IsShown && !StartupGame.CanTap("OrnamentRoot/Button_OK");
            if (isAnimationPlaying)
                StageSteps.Result.OrnamentRoot.Close();
        }
    }

    /// <summary>Sets the points collected in the puzzle.</summary>
    static void SetGatherResult(PazzleLog.GatherEventT result) => StageSteps.Result.SetGatherEvent(true, ChocolateHunt, "egr_0001", result);

    static void ClearStage(string stage) => StageSteps.EndPuzzle(StageGame.GetStage(stage).clear_like_point);
}
