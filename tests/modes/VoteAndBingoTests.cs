using kxpackage;
using net;
using vosk;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Modes;

public sealed class VoteAndBingoTests : ExistingPlayerTests
{
    const string VoteId = "vot_0001", CandidateId = "vcd_1_0001", TicketId = "itm_vote_ticket";

    /// <summary>Number of vote tickets that the player has at first. Each vote costs one.</summary>
    const int Tickets = 25;

    /// <summary>The idol who leads the team of new players.</summary>
    const string LeaderId = "chr_0001";

    public VoteAndBingoTests() => game.Server.ChangeState(player, static state => state.Items[TicketId] = Tickets);

    [Fact]
    public void Votes_add_to_the_candidates_total_and_cost_tickets()
    {
        int initialVotes = GetTotalVotes();

        Assert.Equal(10, Vote(10).voteInfo.voteCount);
        Assert.Equal(11, Vote(1).voteInfo.voteCount);

        Assert.Equal(initialVotes + 11, GetTotalVotes());
        Assert.Equal(Tickets - 11, GetTickets());
    }

    [Fact]
    public void Player_gets_a_present_for_every_ten_votes()
    {
        Assert.Single(Vote(10).presents);
        Assert.Empty(Vote(1).presents);
        Assert.Single(Vote(10).presents);
    }

    [Fact]
    public void Bots_vote_until_the_vote_closes()
    {
        int initialVotes = GetTotalVotes();
        LogInAfter(days: 6);
        Assert.True(GetTotalVotes() > initialVotes + 100, "Hardly any bots have voted in six days.");

        LogInAfterClosing();
        int finalVotes = GetTotalVotes();
        LogInAfter(days: 1);
        Assert.Equal(finalVotes, GetTotalVotes());
    }

    [Fact]
    public void Server_rejects_votes_after_closing()
    {
        LogInAfterClosing();

        var vote = new RequestVoteVoteCandidate { candidateId = CandidateId, voteCount = 1 };
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, player.PostForStatus(vote));
    }

    [Fact]
    public void Players_votes_are_reset_in_the_next_season()
    {
        Vote(1);
        Assert.Single(GetStatus().voteStatus);

        LogInAfter(Server.Calendar.DaysPerSeason);

        Assert.Empty(GetStatus().voteStatus);
    }

    [Fact]
    public void Vote_for_a_tied_candidate_moves_her_to_the_top()
    {
        OpenVote();
        VoteRow firstRow = GetRow(0), secondRow = GetRow(1);
        string candidate = secondRow.Name.Text;
        VoteData.EntryList[1].VoteCount = VoteData.EntryList[0].VoteCount;

        game.Host.Tap(secondRow.Vote.Self);
        game.Tap("ButtonVote10");
        game.Tap("Decide");
        CloseVoteResult();

        Assert.Equal(candidate, firstRow.Name.Text);
        Assert.Equal("1位", firstRow.Rank.Text);
    }

    [Fact]
    public void Vote_is_counted_once_if_its_response_is_lost_and_the_player_retries()
    {
        OpenVote();
        int votes = VoteData.EntryList[0].VoteCount;
        game.Host.Tap(GetRow(0).Vote.Self);
        game.Tap("ButtonVote10");

        game.Proxy.Fault = new NetworkFault("vote_candidate", ReachesServer: true);
        game.Tap("Decide");
        game.Host.RunUntil(static () => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
        CloseVoteResult();

        Assert.Equal(votes + 10, VoteData.EntryList[0].VoteCount);
        Assert.Equal(Tickets - 10, GetTickets());
        Assert.Equal($"{Tickets - 10}", SceneObject.Find<VoteMain>().TicketCount.Text);
    }

    [Fact]
    public void Confirming_right_after_canceling_does_not_vote()
    {
        OpenVote();
        game.Host.Tap(GetRow(0).Vote.Self);
        game.Tap("ButtonVote1");

        game.Tap("Cancel");
        game.Host.Tap("Decide");
        game.Host.RunFrames(60);

        Assert.True(StartupGame.CanTap("ButtonVote1"), "The player isn't back at the buttons for voting.");
        Assert.Equal(Tickets, GetTickets());
    }

    [Fact]
    public void Vote_is_not_sent_if_the_vote_closes_before_the_player_confirms()
    {
        OpenVote();
        game.Host.Tap(GetRow(0).Vote.Self);
        game.Tap("ButtonVote1");

        DateTimeHelper.RegisterServerTime(Server.JapanTime.ParseUnixTime(VoteData.Vote!.close_at));
        game.Tap("Decide");
        game.Host.RunUntil(static () => SceneObject.Find<VoteMain>() is { } vote && vote.EntryBanner.IsShown && !kx_uo.IsFadeDraw());

        Assert.Equal("投票は締め切りました", SceneObject.Find<VoteMain>().TimeLeft.Text);
        Assert.Equal(Tickets, GetTickets());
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
    public void Exchanged_bingo_card_is_marked_as_dealt() =>
        Assert.Equal(BingoRules.Dealt, player.Post<ResponseUserBingoReset>(new RequestUserBingoReset()).bingoState);

    [Fact]
    public void Bingo_waits_for_its_celebration_even_if_the_next_stage_is_failed()
    {
        Assert.Equal(BingoRules.JustCompleted, CompleteBingoCard().bingoState);
        Assert.Equal(BingoRules.JustCompleted, Play(points: 0).bingoState);
    }

    [Fact]
    public void Celebrated_bingo_card_is_replaced_the_next_day()
    {
        CompleteBingoCard();
        CelebrateBingo();
        Assert.Equal(BingoRules.Celebrated, Play().bingoState);

        LogInAfter(days: 1);

        Assert.Equal(BingoRules.Fresh, player.GetProfile().bingoState);
    }

    [Fact]
    public void Player_cannot_leave_before_the_bingo_is_celebrated()
    {
        CompleteBingoCard();

        Open("Bingo");
        game.Host.RunUntil(() => game.Host.Get("CompleteRoot").Active || StartupGame.CanTap("Frame/Buttons/Home"), 1200);

        Assert.True(game.Host.Get("CompleteRoot").Active, "The player could leave before the celebration.");
    }

    [Fact]
    public void Bingo_gives_one_present_even_if_its_celebration_is_replayed()
    {
        CompleteBingoCard();

        Open("Bingo");
        CloseBingoReward();
        var presents = game.Server.GetState(player).Presents;
        Assert.Single(presents, static present => present.itemId == "evt_ticket");
        Assert.Equal(presents.Count, StartupGame.User.PresentCount);

        SceneObject.Find<BingoMain>().bingoanim(0);
        CloseBingoReward();
        Assert.Equal(presents.Count, StartupGame.User.PresentCount);

        void CloseBingoReward()
        {
            game.Host.RunUntil(() => game.Host.Get("CompleteRoot").Active, 1200);
            game.Tap("CompleteRoot/Ok");
        }
    }

    [Fact]
    public void Bingo_celebration_cannot_be_replayed_before_the_card_has_loaded()
    {
        CompleteBingoCard();
        CelebrateBingo();
        OpenHome();

        game.Host.HoldResponses = true;
        Open("Bingo");
        SceneObject.Find<BingoMain>().bingoanim(0);
        game.Host.RunFrames(5);
        game.Host.HoldResponses = false;
        game.Host.RunUntil(() => game.Host.Get("ClearLogo").Active);

        Assert.False(game.Host.Get("CompleteRoot").Active);
    }

    [Fact]
    public void Bingo_screen_works_without_a_card()
    {
        game.Proxy.Fault = new("user/bingo_status", Response: "{}");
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

    void LogInAfter(int days)
    {
        game.Server.Clock.Now += TimeSpan.FromDays(days);
        player.LogIn();
    }

    void LogInAfterClosing()
    {
        var vote = player.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterVote.Find(static row => row.id == VoteId)!;
        game.Server.Clock.Now = DateTimeOffset.FromUnixTimeSeconds(Server.JapanTime.ParseUnixTime(vote.close_at));
        player.LogIn();
    }

    int GetTickets() => game.Server.GetState(player).Items[TicketId];

    ResponseVoteStatus GetStatus() => player.Post<ResponseVoteStatus>(new RequestVoteStatus { voteId = VoteId });

    int GetTotalVotes() => GetStatus().candidateStatus.Find(static candidate => candidate.candidateId == CandidateId)!.totalCount;

    ResponseVoteVoteCandidate Vote(int count) =>
        player.Post<ResponseVoteVoteCandidate>(new RequestVoteVoteCandidate { candidateId = CandidateId, voteCount = count });

    void OpenVote()
    {
        Open("Vote");
        game.Host.RunUntil(static () => VoteData.EntryList.Count > 0 && !kx_uo.IsFadeDraw());
    }

    static VoteRow GetRow(int index) => SceneObject.Find<VoteMain>().EntryListRoot.Child(index).Get<VoteRow>();

    void CloseVoteResult()
    {
        game.Tap("ResultRoot/Ok");
        game.Host.RunUntil(static () => GetRow(0).Self.IsShown);
    }

    /// <summary>Clears a stage with an idol who fills the middle row of the bingo card.</summary>
    ResponseStoryPuzzleResult CompleteBingoCard()
    {
        // The server deals the card when the profile is loaded.
        player.GetProfile();
        game.Server.ChangeState(player, static state =>
        {
            const int MiddleRow = 2;
            foreach (int cell in BingoRules.Lines[MiddleRow])
                state.Bingo.Characters[cell] = LeaderId;
        });
        return Play();
    }

    /// <summary>Loads the completed card, which the server then marks as celebrated.</summary>
    void CelebrateBingo() => player.Post<ResponseUserBingoStatus>(new RequestUserBingoStatus());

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

    void OpenHome()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
    }

    /// <summary>Opens a screen from the home screen. Starts the game if necessary.</summary>
    void Open(string scene)
    {
        if (Scenes.Active != "Home")
            OpenHome();

        game.Tap(scene);
        game.Host.RunUntil(() => Scenes.Active == scene);
    }
}
