using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Modes;

public sealed class BingoTests : ExistingPlayerTests
{
    /// <summary>The idol who leads the team of new players.</summary>
    const string LeaderId = "chr_0001";

    bool IsRewardShown => game.Host.Get("CompleteRoot").Active;

    [Fact]
    public void Bingo_lines_are_five_rows_five_columns_and_two_diagonals()
    {
        // The number of lines that contain each cell. A corner, for example, is in a row, a column and a diagonal.
        int[] expectedCounts =
        [
            3, 2, 2, 2, 3,
            2, 3, 2, 3, 2,
            2, 2, 4, 2, 2,
            2, 3, 2, 3, 2,
            3, 2, 2, 2, 3,
        ];

        var counts = Enumerable.Range(0, 25).Select(static cell => BingoRules.Lines.Count(line => line.Contains(cell)));

        Assert.Equal(expectedCounts, counts);
    }

    [Fact]
    public void Exchanged_bingo_card_can_be_completed()
    {
        var exchange = player.Post<ResponseUserBingoReset>(new RequestUserBingoReset());
        Assert.Equal(BingoRules.Dealt, exchange.bingoState);

        Assert.Equal(BingoRules.JustCompleted, CompleteCard().bingoState);
    }

    [Fact]
    public void Bingo_waits_for_its_celebration_even_if_the_next_stage_is_failed()
    {
        Assert.Equal(BingoRules.JustCompleted, CompleteCard().bingoState);

        Assert.Equal(BingoRules.JustCompleted, PlayStage(isCleared: false).bingoState);
    }

    [Fact]
    public void Celebrated_bingo_card_is_replaced_the_next_day()
    {
        CompleteCard();
        SkipCelebration();
        Assert.Equal(BingoRules.Celebrated, PlayStage(isCleared: true).bingoState);

        game.Server.Clock.Now += TimeSpan.FromDays(1);
        player.LogIn();

        Assert.Equal(BingoRules.Fresh, player.GetProfile().bingoState);
    }

    [Fact]
    public void Player_can_leave_only_after_the_bingo_is_celebrated()
    {
        CompleteCard();

        OpenBingo();
        game.Host.RunUntil(() => IsRewardShown || StartupGame.CanTap("Frame/Buttons/Home"));

        Assert.True(IsRewardShown, "The player could leave before the celebration.");

        game.Tap("CompleteRoot/Ok");
        game.Tap("BackButton");
        game.WaitForScene("Home");
    }

    [Fact]
    public void Tap_meant_for_the_celebration_does_not_close_the_reward()
    {
        CompleteCard();
        OpenBingo();

        // Taps so often that one hits the reward right after it appears.
        game.TapUntil(() => IsRewardShown);

        Assert.True(IsRewardShown);
    }

    [Fact]
    public void Bingo_gives_one_present_even_if_its_celebration_is_replayed()
    {
        CompleteCard();

        OpenBingo();
        CloseReward();
        var presentsAfterBingo = game.Server.GetState(player).Presents;
        Assert.Single(presentsAfterBingo, static present => present.itemId == "evt_ticket");
        Assert.Equal(presentsAfterBingo.Count, StartupGame.User.PresentCount);

        ReplayCelebration();
        CloseReward();
        Assert.Equal(presentsAfterBingo.Count, StartupGame.User.PresentCount);

        void CloseReward()
        {
            game.Host.RunUntil(() => IsRewardShown);
            game.Tap("CompleteRoot/Ok");
        }
    }

    [Fact]
    public void Bingo_celebration_cannot_be_replayed_before_the_card_has_loaded()
    {
        CompleteCard();
        SkipCelebration();
        OpenHome();
        game.Host.HoldResponses = true;
        game.Tap("Bingo");
        game.Host.RunUntil(static () => Scenes.Active == "Bingo");

        ReplayCelebration();
        // Give the replay some time to start.
        game.Host.RunFrames(5);
        game.Host.HoldResponses = false;

        game.Host.RunUntil(() => game.Host.Get("ClearLogo").Active, description: "the completed card is shown");
        Assert.False(IsRewardShown);
    }

    [Fact]
    public void Bingo_screen_works_without_a_card()
    {
        const string NoCard = "{}";
        game.Proxy.Fault = new("user/bingo_status", Response: NoCard);
        OpenBingo();

        // Each cell shows a hint about its idol. Without a card, it shows the default hint.
        game.Tap("Cell00/Chara");

        Assert.True(game.Host.Get("HintWindow").IsShown);
    }

    [Theory]
    [InlineData(5, "2027-01-04 23:59:59", "always")]
    [InlineData(5, "2027-01-05 00:00:00", "new year")]
    [InlineData(5, "2027-01-08 00:00:00", "always")]
    [InlineData(30, "2027-01-05 00:00:00", "experts")]
    public void Bingo_card_depends_on_rank_and_date(int rank, string time, string expectedCard)
    {
        List<MasterBingo> cards =
        [
            CreateCard("always", minRank: 0, maxRank: 19),
            CreateCard("experts", minRank: 20, maxRank: 99),
            CreateCard("new year", minRank: 0, maxRank: 19, open: "2027-01-05 00:00:00", close: "2027-01-08 00:00:00"),
        ];

        MasterBingo card = Server.Bingo.ChooseCard(cards, rank, Server.JapanTime.ParseUnixTime(time));

        Assert.Equal(expectedCard, card.id);

        static MasterBingo CreateCard(string id, int minRank, int maxRank, string open = "", string close = "") => new()
        {
            id = id, min_rank = minRank, max_rank = maxRank, open_at = open, close_at = close, data_type = DataType.InUse,
        };
    }

    /// <summary>Puts the leader into each cell of the middle row, then clears a stage with her.</summary>
    ResponseStoryPuzzleResult CompleteCard()
    {
        // The server deals the card when the profile is loaded.
        player.GetProfile();
        game.Server.ChangeState(player, static state =>
        {
            const int MiddleRow = 2;
            foreach (int cell in BingoRules.Lines[MiddleRow])
                state.Bingo.Characters[cell] = LeaderId;
        });

        return PlayStage(isCleared: true);
    }

    ResponseStoryPuzzleResult PlayStage(bool isCleared)
    {
        game.Server.ChangeState(player, static state => state.Resource.stamina = 99);
        var start = player.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = "stg_01_0001", skillItems = [] });
        return player.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
        {
            gameId = start.gameId, likePoint = isCleared ? 900_000 : 0, endState = EndState.Finished, rewards = [],
        });
    }

    /// <summary>Loads the completed card without showing it. The server then considers it celebrated.</summary>
    void SkipCelebration() => player.Post<ResponseUserBingoStatus>(new RequestUserBingoStatus());

    static void ReplayCelebration() => SceneObject.Find<BingoMain>().bingoanim(type: 0);

    void OpenHome()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
    }

    void OpenBingo()
    {
        OpenHome();
        game.Tap("Bingo");
        game.WaitForScene("Bingo");
    }
}
