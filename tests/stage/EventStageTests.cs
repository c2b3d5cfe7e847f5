using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>Tests the results of event stages. They follow the normal result of the stage.</summary>
public class EventStageTests
{
    /// <summary>A gather event, where players collect chocolates for points.</summary>
    const string ChocolateHunt = "evt_0006";

    const string ChocolateStage = "stg_36_0001";

    /// <summary>A day on which the chocolate hunt is open.</summary>
    const int ChocolateDay = 17;

    /// <summary>Stage of an event that is open on the first day. Players collect ornaments for a tree.</summary>
    const string OrnamentStage = "stg_31_0001";

    const string Ornament = "omt_mofu";

    static ResponseMasterGetList MasterData => WebMasterData.Instance.Master;

    /// <summary>The server multiplies the points for the chocolates, because the team has a special card.</summary>
    /// <param name="lostPath">The request whose response is lost, or "" if there are no network errors.</param>
    [Theory]
    [InlineData("")]
    [InlineData("event/gather_ranking_event/status")]
    [InlineData(StageGame.ResultPath)]
    public void Event_result_shows_the_points_and_the_reward_from_the_server(string lostPath)
    {
        const int ChocolateCount = 12, BonusPoints = 30;
        using var game = new StageGame(ChocolateDay);
        game.StartStage(ChocolateStage);
        var chocolate = MasterData.masterEventGatherRanking.Find(static row => row.event_id == ChocolateHunt)!.Items()[0];
        int chocolatePoints = ChocolateCount * chocolate.Point;
        SetEventResult(new()
        {
            Items = { [0] = { Id = chocolate.Id, Cnt = ChocolateCount, Point = chocolatePoints } },
            Bonus = { new() { Type = PazzleLog.GatherBonusTypeT.ErasePiece, Valid = true, Point = BonusPoints } },
            ItemPoint = chocolatePoints, BonusPoint = BonusPoints, TotalPoint = chocolatePoints + BonusPoints,
        });
        if (lostPath != "")
            game.Proxy.Fault = new(lostPath, ReachesServer: true);

        ClearStage(ChocolateStage);
        if (lostPath != "")
            game.RetryFailedRequest();
        OpenEventResult(game);
        string shownPoints = game.Host.Text("TotalBonus/Value");
        var shownRewards = TakeEventRewards(game);

        int expectedPoints = (chocolatePoints * GetSpecialCardPercentage() / 100) + BonusPoints;
        Assert.Equal(expectedPoints, game.ServerState.Season.Events[ChocolateHunt].Score);
        Assert.Equal($"{expectedPoints}", shownPoints);
        // The points are only enough for the first reward.
        Assert.Equal([GetFirstRewardTitle()], shownRewards);

        // The player's leader is the only special card in the team.
        static int GetSpecialCardPercentage()
        {
            string leader = CharacterData.Instance.GetTeam(0).Deck[0].CardId;
            return MasterData.masterCardSpattack.Find(row => row.stage_id == ChocolateStage && row.card_id == leader)!.event_effect_ratio;
        }
    }

    [Fact]
    public void A_perfect_song_earns_bonus_points_in_a_gather_event()
    {
        using var game = new StageGame(ChocolateDay);
        game.OpenEntrance(ChocolateStage);
        game.PlayUntilSong();

        // Hit all notes automatically.
        SceneObject.Find<RhythmPart>().AutoEnable = true;
        game.Host.RunUntil(() => StageSteps.Result.Root.IsShown, max: 6000);

        var result = game.GetSentResult();
        Assert.Equal(1, result.isPerfect);
        int specialCardBonus = PazzleData.SpattackCharaCnt * GetBonus("spc_attack");
        Assert.Equal(GetBonus("rhythm_perfect") + specialCardBonus, result.gatherRankingEventBonusPoint);

        static int GetBonus(string name) =>
            int.Parse(MasterData.masterPuzzleConfig.Find(row => row.event_id == ChocolateHunt && row.name == name)!.value2);
    }

    /// <summary>The server sends these cards to the present box, where it also puts the event's rewards.</summary>
    [Fact]
    public void Cards_that_do_not_fit_the_card_box_are_not_shown_as_event_rewards()
    {
        using var game = new StageGame(ChocolateDay);
        game.StartStage(ChocolateStage);
        game.ChangeServerState(FillCardBox);
        int pointsForFirstReward = MasterData.PointRewards(ChocolateHunt)[0].Point;
        SetEventResult(new() { BonusPoint = pointsForFirstReward, TotalPoint = pointsForFirstReward });

        // The rewards for reaching rank S include cards.
        var stage = StageGame.GetStage(ChocolateStage);
        StageSteps.EndPuzzle(stage.rank_s_like_point);
        OpenEventResult(game);
        var shownRewards = TakeEventRewards(game);

        // The title of a card from the stage is the stage's name.
        Assert.Contains(game.ServerState.Presents, present => present.itemType == ItemKind.Card && present.title == stage.name);
        Assert.Equal([GetFirstRewardTitle()], shownRewards);

        static void FillCardBox(PlayerState player)
        {
            const string MaterialCard = "crd_71_1002";
            // Add too many cards, because the box grows if the stage raises the player's rank.
            int count = 2 * StartupGame.User.CardBoxMax;
            for (int i = 0; i < count; i++)
                player.Cards.Add(new CardInfo { uid = ++player.LastCardUid, cardId = MaterialCard, level = 1, luckPoint = 1, attachedCardId = "" });
        }
    }

    [Fact]
    public void A_record_panel_won_in_a_gather_event_is_uncovered_after_the_result()
    {
        const string FirstPanel = "snd_001_1_00";
        // The player has just won the first panel.
        var record = new SoundCollectionInfo
        {
            soundCollectionId = "snd_001_1", states = [0], partsStates = [(int)PanelState.New, .. new int[IPanels.PanelsPerRecord - 1]],
        };
        using var game = new StageGame(ChocolateDay, player => player.SoundCollections.Add(record));
        game.StartStage(ChocolateStage);
        SetEventResult(new());
        // Stages give random rewards, so replace them with a panel.
        string response = RecordJson.WriteText(new ResponseStoryPuzzleResult
        {
            state = StoryState.Cleared, soundCollections = [record],
            rewards = [new RewardInfo { itemType = ItemKind.SoundPart, itemId = FirstPanel, count = 1 }],
        });
        game.Proxy.Fault = new NetworkFault(StageGame.ResultPath, response, ReachesServer: true);

        ClearStage(ChocolateStage);
        game.FinishResult("OpenSoundPanel");

        var cover = SceneObject.Find<OpenSoundPanelMain>().ClosePanel[0];
        game.Host.RunUntil(() => !cover.Self.Active);
    }

    /// <param name="expectedReward">Name and count. Empty for a reward that isn't in the master data.</param>
    [Theory]
    [InlineData(ItemIds.Coins, " コイン　×3,000")]
    [InlineData("unknown item", "")]
    public void Completing_an_ornament_gives_a_reward(string rewardId, string expectedReward)
    {
        using var game = new StageGame();
        game.StartStage(OrnamentStage);
        var ornament = GetOrnament();
        ornament.item1_id = rewardId;
        ornament.item1_count = 3000;

        ClearStageWithOrnaments(ornament.required_number);
        var shownRewards = game.TakeRewards(static () => StartupGame.CanTap("OrnamentRoot/Button_OK"));

        // Before the reward, the result shows each type of ornament that was collected.
        Assert.Single(shownRewards, static title => title.StartsWith("かざり "));
        Assert.Equal("かざりのごほうび" + expectedReward, shownRewards[^1]);
    }

    [Fact]
    public void Collected_ornaments_are_added_to_the_tree()
    {
        const int MaxPiecesShown = 5;
        using var game = new StageGame();
        game.StartStage(OrnamentStage);
        int requiredCount = GetOrnament().required_number;
        Assert.True(requiredCount > MaxPiecesShown);

        ClearStageWithOrnaments(requiredCount);
        game.TakeRewards(static () => StartupGame.CanTap("OrnamentRoot/Button_OK"));

        Assert.Equal($"{requiredCount}/{requiredCount}", game.Host.Text("Ornament1"));
        // Each piece that moves to the tree plays this sound.
        Assert.Equal(MaxPiecesShown, game.Host.PlayedClips.Count(static sound => sound == "SE_DL_END"));
    }

    [Fact]
    public void The_ornament_tree_closes_only_after_its_animation()
    {
        using var game = new StageGame();
        game.StartStage(OrnamentStage);
        ClearStageWithOrnaments(GetOrnament().required_number);
        game.TakeRewards(static () => SceneObject.Find("Ornament1") != null);
        Assert.False(StartupGame.CanTap("OrnamentRoot/Button_OK"), "The animation has already ended.");

        StageSteps.Result.OrnamentRoot.Close();
        game.Host.RunFrames();

        Assert.NotNull(SceneObject.Find("Ornament1"));

        // After the animation, the player gets the reward for the ornament and can close the tree.
        game.TakeRewards(static () => StartupGame.CanTap("OrnamentRoot/Button_OK"));
        game.Tap("OrnamentRoot/Button_OK");
        game.FinishResult("OpenPanel");
    }

    static MasterEventCollectionRewardParts GetOrnament() =>
        MasterData.masterEventCollectionRewardParts.Find(static part => part.item_id == Ornament)!;

    /// <summary>Sets the points collected in the puzzle.</summary>
    static void SetEventResult(PazzleLog.GatherEventT result) =>
        StageSteps.Result.SetGatherEvent(is_gather: true, ChocolateHunt, gather_id: "", result);

    static void ClearStage(string stage) => StageSteps.EndPuzzle(StageGame.GetStage(stage).clear_like_point);

    /// <summary>Clears the stage after collecting only one of its two types of ornaments.</summary>
    static void ClearStageWithOrnaments(int count)
    {
        const string OtherOrnament = "omt_neko";
        StageSteps.Result.SetCollection(
        [
            new(PazzleItem.ItemType.MOFU, count) { ItemId = Ornament },
            new(PazzleItem.ItemType.NEKO, 0) { ItemId = OtherOrnament },
        ]);
        ClearStage(OrnamentStage);
    }

    /// <summary>Closes the stage's result and waits until the event's result shows all points.</summary>
    static void OpenEventResult(StageGame game)
    {
        game.TakeRewards(() => game.Host.Get("BonusRoot").IsShown);
        game.Host.RunUntil(() => StartupGame.CanTap("GatherResultRoot/NextButton"), max: 1200);
    }

    /// <summary>Goes to the second page of the result. Returns the title, name and count of each reward.</summary>
    static List<string> TakeEventRewards(StageGame game)
    {
        game.Tap("GatherResultRoot/NextButton");
        return game.TakeRewards(() => game.Host.Get("ProgressRoot").IsShown && StartupGame.CanTap("GatherResultRoot/NextButton"));
    }

    /// <summary>Returns the text shown for the event's first reward, which is coins.</summary>
    static string GetFirstRewardTitle() => $"ポイントのごほうび コイン　×{MasterData.PointRewards(ChocolateHunt)[0].Item.Count:N0}";
}
