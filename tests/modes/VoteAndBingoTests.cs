using kxpackage;
using net;
using vosk;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Modes;

public sealed class VoteAndBingoTests : ExistingPlayerTests
{
    const string CandidateId = "vcd_1_0001", TicketId = "itm_vote_ticket";

    public VoteAndBingoTests() => game.Server.ChangeState(player, static state => state.Items[TicketId] = 25);

    [Fact]
    public void Vote_counts_rise_until_the_vote_closes()
    {
        int initialVotes = GetTotalVotes();
        Assert.Equal(10, Vote(10).voteInfo.voteCount);
        Assert.Equal(initialVotes + 10, GetTotalVotes());

        // Other players also vote during this time.
        game.Server.Clock.Now += TimeSpan.FromDays(6);
        player.LogIn();
        Assert.True(GetTotalVotes() > initialVotes + 100);
        Assert.Equal(11, Vote(1).voteInfo.voteCount);
        Assert.Equal(14, game.Server.GetState(player).Items[TicketId]);
        // The player gets a present whenever the total passes a multiple of ten.
        Assert.Single(Vote(10).presents);

        game.Server.Clock.Now += TimeSpan.FromDays(7);
        player.LogIn();
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, player.PostForStatus(new RequestVoteVoteCandidate { candidateId = CandidateId, voteCount = 1 }));
        int finalVotes = GetTotalVotes();
        game.Server.Clock.Now += TimeSpan.FromDays(1);
        player.LogIn();
        Assert.Equal(finalVotes, GetTotalVotes());

        game.Server.Clock.Now += TimeSpan.FromDays(16);
        player.LogIn();
        Assert.Empty(player.Post<ResponseVoteStatus>(new RequestVoteStatus { voteId = "vot_0001" }).voteStatus);
    }

    [Fact]
    public void Voting_updates_the_standings()
    {
        Open("Vote");
        game.Host.RunUntil(static () => VoteData.EntryList.Count > 0 && !kx_uo.IsFadeDraw());
        var firstRow = SceneObject.Find<VoteRow>();
        Assert.Equal("1位", firstRow.Rank.Text);
        var secondRow = SceneObject.Find<VoteMain>().EntryListRoot.Child(1).Get<VoteRow>();
        string name = secondRow.Name.Text;

        // Give the first two candidates the same number of votes, then vote for the second one.
        int votes = VoteData.EntryList[0].VoteCount;
        VoteData.EntryList[1].VoteCount = votes;
        game.Host.Tap(secondRow.Vote.Self);
        game.Tap("ButtonVote10");
        game.Proxy.Fault = new NetworkFault("vote_candidate", ReachesServer: true);
        game.Tap("Decide");
        game.Host.RunUntil(static () => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
        game.Tap("ResultRoot/Ok");
        game.Host.RunUntil(() => firstRow.Self.IsShown);
        Assert.Equal(name, firstRow.Name.Text);
        Assert.Equal(votes + 10, VoteData.EntryList[0].VoteCount);
        Assert.Equal("15", SceneObject.Find<VoteMain>().TicketCount.Text);
        Assert.Equal(15, game.Server.GetState(player).Items[TicketId]);
    }

    [Fact]
    public void Canceled_and_late_votes_are_not_counted()
    {
        // With nine tickets, the player can only cast single votes.
        game.Server.ChangeState(player, static state => state.Items[TicketId] = 9);
        Open("Vote");
        game.Host.RunUntil(static () => VoteData.EntryList.Count > 0 && !kx_uo.IsFadeDraw());
        game.Host.Tap(SceneObject.Find<VoteRow>().Vote.Self);
        game.Tap("ButtonVote1");
        game.Tap("Cancel");
        game.Host.Tap("Decide");
        game.Host.RunUntil(static () => StartupGame.CanTap("ButtonVote1"));
        game.Tap("ButtonVote1");

        // End the voting period before the player confirms.
        var closingTime = DateTimeHelper.ConvertStringDate(VoteData.Vote!.close_at);
        DateTimeHelper.RegisterServerTime(new DateTimeOffset(closingTime, TimeSpan.FromHours(9)).ToUnixTimeSeconds());
        game.Tap("Decide");
        game.Host.RunUntil(static () => SceneObject.Find<VoteMain>() is { } vote && vote.EntryBanner.IsShown && !kx_uo.IsFadeDraw());
        Assert.Equal("投票は締め切りました", SceneObject.Find<VoteMain>().TimeLeft.Text);
        Assert.Equal(9, game.Server.GetState(player).Items[TicketId]);
    }

    [Fact]
    public void Closing_the_vote_page_returns_to_the_candidates()
    {
        Open("Vote");
        game.Tap("ButtonDetail");
        game.Host.RunUntil(static () => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.Contains("information/vote_detail", game.Proxy.RequestedPaths);
        game.Tap("ButtonClosePage");
        game.Host.RunUntil(static () => StartupGame.CanTap("ButtonDetail"));
        Assert.False(SceneObject.Find<WebViewManager>().ViewActive);
    }

    /// <summary>The expected text has one digit per cell: the number of bingo lines that contain it.</summary>
    [Fact]
    public void Bingo_card_has_five_rows_five_columns_and_two_diagonals() => Assert.Equal(
        "32223" + "23232" + "22422" + "23232" + "32223",
        string.Concat(Enumerable.Range(0, 25).Select(static cell => BingoRules.Lines.Count(line => line.Contains(cell)))));

    [Fact]
    public void Completed_bingo_card_is_celebrated_once_and_replaced_the_next_day()
    {
        Assert.Equal(BingoRules.Dealt, player.Post<ResponseUserBingoReset>(new RequestUserBingoReset()).bingoState);
        string leaderCard = game.Server.GetState(player).Cards[0].cardId;
        var master = player.Post<ResponseMasterGetList>(new RequestMasterGetList());
        string leader = master.masterCard.Find(card => card.id == leaderCard)!.character_id;
        game.Server.ChangeState(player, state =>
        {
            // Fill the middle row. Its central cell is free.
            foreach (int cell in new[] { 10, 11, 13, 14 })
                state.Bingo.Characters[cell] = leader;
        });
        Assert.Equal(BingoRules.JustCompleted, Play().bingoState);
        // The celebration is still pending after another stage.
        Assert.Equal(BingoRules.JustCompleted, Play(points: 0).bingoState);

        Open("Bingo");
        game.Host.RunUntil(() => game.Host.Get("CompleteRoot").Active || StartupGame.CanTap("Frame/Buttons/Home"), 1200);
        Assert.True(game.Host.Get("CompleteRoot").Active, "The player could leave before the celebration starts.");
        game.Tap("CompleteRoot/Ok");
        var presents = game.Server.GetState(player).Presents;
        Assert.Single(presents, static present => present.itemId == "evt_ticket");
        Assert.Equal(presents.Count, StartupGame.User.PresentCount);

        // Playing the animation again must not add another present.
        SceneObject.Find<BingoMain>().bingoanim(0);
        game.Host.RunUntil(() => game.Host.Get("CompleteRoot").Active, 1200);
        game.Tap("CompleteRoot/Ok");
        Assert.Equal(presents.Count, StartupGame.User.PresentCount);
        game.Tap("BackButton");
        game.WaitForScene("Home");

        game.Host.HoldResponses = true;
        Open("Bingo");
        // Play the animation before the response with the card arrives.
        SceneObject.Find<BingoMain>().bingoanim(0);
        game.Host.RunFrames(5);
        game.Host.HoldResponses = false;
        game.Host.RunUntil(() => game.Host.Get("ClearLogo").Active);
        Assert.False(game.Host.Get("CompleteRoot").Active);

        player.LogIn();
        Assert.Equal(BingoRules.Celebrated, Play().bingoState);
        game.Server.Clock.Now += TimeSpan.FromDays(1);
        player.LogIn();
        Assert.Equal(BingoRules.Fresh, player.GetProfile().bingoState);
    }

    [Fact]
    public void Bingo_screen_works_without_a_card()
    {
        game.Proxy.Fault = new("user/bingo_status", "{}");
        Open("Bingo");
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
            CreateCard("always", minRank: 0, maxRank: 19), CreateCard("experts", minRank: 20, maxRank: 99),
            CreateCard("new year", minRank: 0, maxRank: 19, open: "2027-01-05 00:00:00", close: "2027-01-08 00:00:00"),
        ];
        Assert.Equal(expectedCard, Server.Bingo.ChooseCard(cards, rank, Server.JapanTime.ParseUnixTime(time)).id);

        static MasterBingo CreateCard(string id, int minRank, int maxRank, string open = "", string close = "") => new()
        {
            id = id, min_rank = minRank, max_rank = maxRank, open_at = open, close_at = close, data_type = DataType.InUse,
        };
    }

    int GetTotalVotes() => player.Post<ResponseVoteStatus>(new RequestVoteStatus { voteId = "vot_0001" })
        .candidateStatus.Find(static candidate => candidate.candidateId == CandidateId)!.totalCount;

    ResponseVoteVoteCandidate Vote(int count) =>
        player.Post<ResponseVoteVoteCandidate>(new RequestVoteVoteCandidate { candidateId = CandidateId, voteCount = count });

    /// <summary>Refills the player's stamina and plays a stage. With 0 points, the stage isn't cleared.</summary>
    ResponseStoryPuzzleResult Play(int points = 900_000)
    {
        game.Server.ChangeState(player, static state => state.Resource.stamina = 99);
        var start = player.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = "stg_01_0001", skillItems = [] });
        return player.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
        {
            gameId = start.gameId, likePoint = points, endState = EndState.Finished, rewards = [],
        });
    }

    /// <summary>Opens a screen from the home screen. Starts the game if necessary.</summary>
    void Open(string scene)
    {
        if (Scenes.Active != "Home")
        {
            game.Start();
            game.TapUntilScene("Title");
            game.TapUntilScene("Home");
        }

        game.Tap(scene);
        game.Host.RunUntil(() => Scenes.Active == scene);
    }
}
