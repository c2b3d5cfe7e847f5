using kxpackage;
using net;
using vosk;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Modes;

public sealed class VoteTests : ExistingPlayerTests
{
    const string VoteId = "vot_0001", CandidateId = "vcd_1_0001", TicketId = "itm_vote_ticket";

    /// <summary>Number of vote tickets that the player has at first.</summary>
    const int Tickets = 25;

    public VoteTests() => SetTickets(Tickets);

    [Fact]
    public void Each_vote_costs_a_ticket_and_counts_for_the_candidate()
    {
        int previousVotes = GetTotalVotes();

        Vote(10);
        Vote(1);

        Assert.Equal(previousVotes + 11, GetTotalVotes());
        Assert.Equal(Tickets - 11, GetTickets());
    }

    [Fact]
    public void Votes_from_different_days_add_up()
    {
        Assert.Equal(10, Vote(10).voteInfo.voteCount);

        LogInAfter(days: 6);

        Assert.Equal(11, Vote(1).voteInfo.voteCount);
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
        // By the end, each candidate gets at least 600 votes from bots.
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
    public void Ten_votes_require_ten_tickets()
    {
        SetTickets(9);
        OpenVote();

        game.Host.Tap(GetRow(0).Vote.Self);
        game.Host.RunUntil(static () => StartupGame.CanTap("ButtonVote1"));

        Assert.False(StartupGame.CanTap("ButtonVote10"), "The player can cast ten votes with nine tickets.");
    }

    [Fact]
    public void Vote_is_counted_once_if_its_response_is_lost_and_the_player_retries()
    {
        OpenVote();
        int previousVotes = VoteData.EntryList[0].VoteCount;
        game.Host.Tap(GetRow(0).Vote.Self);
        game.Tap("ButtonVote10");

        game.Proxy.Fault = new NetworkFault("vote_candidate", ReachesServer: true);
        game.Tap("Decide");
        game.Host.RunUntil(static () => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
        CloseVoteResult();

        Assert.Equal(previousVotes + 10, VoteData.EntryList[0].VoteCount);
        Assert.Equal(Tickets - 10, GetTickets());
        Assert.Equal($"{Tickets - 10}", SceneObject.Find<VoteMain>().TicketCount.Text);
    }

    /// <summary>The confirmation closes after a short delay, so the player can still tap its other button.</summary>
    [Fact]
    public void Confirming_right_after_canceling_does_not_vote()
    {
        OpenVote();
        game.Host.Tap(GetRow(0).Vote.Self);
        game.Tap("ButtonVote1");

        game.Tap("Cancel");
        game.Host.Tap("Decide");

        const int OneSecond = 60;
        game.Host.RunFrames(OneSecond);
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

        const string Closed = "投票は締め切りました";
        game.Host.RunUntil(static () => SceneObject.Find<VoteMain>()?.TimeLeft.Text == Closed, description: "the vote is shown as closed");
        Assert.Equal(Tickets, GetTickets());
    }

    [Fact]
    public void Closing_the_page_with_details_returns_to_the_candidates()
    {
        OpenVote();
        game.Tap("ButtonDetail");
        game.Host.RunUntil(static () => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.Contains("information/vote_detail", game.Proxy.RequestedPaths);

        game.Tap("ButtonClosePage");
        game.Host.RunUntil(static () => StartupGame.CanTap("ButtonDetail"));

        Assert.False(SceneObject.Find<WebViewManager>().ViewActive);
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

    void SetTickets(int count) => game.Server.ChangeState(player, state => state.Items[TicketId] = count);

    int GetTickets() => game.Server.GetState(player).Items[TicketId];

    ResponseVoteStatus GetStatus() => player.Post<ResponseVoteStatus>(new RequestVoteStatus { voteId = VoteId });

    /// <summary>Returns the candidate's votes from all players, including bots.</summary>
    int GetTotalVotes() => GetStatus().candidateStatus.Find(static candidate => candidate.candidateId == CandidateId)!.totalCount;

    /// <summary>Sends votes for the candidate to the server.</summary>
    ResponseVoteVoteCandidate Vote(int count) =>
        player.Post<ResponseVoteVoteCandidate>(new RequestVoteVoteCandidate { candidateId = CandidateId, voteCount = count });

    /// <summary>Starts the game and opens the list of candidates.</summary>
    void OpenVote()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
        game.Tap("Vote");
        game.WaitForScene("Vote");
        game.Host.RunUntil(static () => !kx_uo.IsFadeDraw(), description: "the candidates are visible");
    }

    static VoteRow GetRow(int index) => SceneObject.Find<VoteMain>().EntryListRoot.Child(index).Get<VoteRow>();

    /// <summary>Returns from the result of a vote to the list of candidates.</summary>
    void CloseVoteResult()
    {
        game.Tap("ResultRoot/Ok");
        game.Host.RunUntil(static () => GetRow(0).Self.IsShown);
    }
}
