using net;
using Velmira.Tests.Protocol;
using Velmira.Tests.Startup;
using static Velmira.HomeEvent;

namespace Velmira.Tests.Modes;

/// <summary>
/// Tests what the vote screen shows in each phase of a vote. Candidates A and B have 30 million votes each, C has 12
/// million. Three of the votes for A are the player's own.
/// </summary>
public sealed class VotePeriodTests : IDisposable
{
    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    [Theory]
    [InlineData(TimeRangeT.Announce, "投票まであと4日", false)]
    [InlineData(TimeRangeT.Open, "あと4日", true)]
    [InlineData(TimeRangeT.Hide, "あと4日", true)]
    [InlineData(TimeRangeT.Close, "投票は締め切りました", false)]
    public void Vote_buttons_are_enabled_between_opening_and_closing(TimeRangeT phase, string timeLeft, bool canVote)
    {
        VoteRow[] rows = OpenVote(phase);

        Assert.Equal(timeLeft, SceneObject.Find<VoteMain>().TimeLeft.Text);
        Assert.All(rows, row => Assert.Equal(canVote, row.Vote.Enabled));
    }

    /// <summary>The candidate with the highest display order comes first.</summary>
    [Fact]
    public void Candidates_are_in_display_order_and_have_no_votes_before_the_opening()
    {
        VoteRow[] rows = OpenVote(TimeRangeT.Announce);

        AssertRow(rows[0], rank: "", "C", "現在の投票数　0票");
        AssertRow(rows[1], rank: "", "B", "現在の投票数　0票");
        AssertRow(rows[2], rank: "", "A", "現在の投票数　0票");
    }

    [Theory]
    [InlineData(TimeRangeT.Open)]
    [InlineData(TimeRangeT.Close)]
    public void Candidates_are_ranked_by_votes_and_share_a_rank_if_tied(TimeRangeT phase)
    {
        VoteRow[] rows = OpenVote(phase);

        AssertRow(rows[0], "1位", "B", "現在の投票数　30,000,000票");
        AssertRow(rows[1], "1位", "A", "現在の投票数　30,000,000票");
        AssertRow(rows[2], "3位", "C", "現在の投票数　12,000,000票");
    }

    [Fact]
    public void Only_the_players_own_votes_are_shown_while_the_standings_are_hidden()
    {
        VoteRow[] rows = OpenVote(TimeRangeT.Hide);

        AssertRow(rows[0], rank: "", "A", "あなたの投票数　3票");
        AssertRow(rows[1], rank: "", "C", "あなたの投票数　0票");
        AssertRow(rows[2], rank: "", "B", "あなたの投票数　0票");
    }

    [Theory]
    [InlineData(TimeRangeT.Open, false)]
    [InlineData(TimeRangeT.Hide, false)]
    [InlineData(TimeRangeT.Close, true)]
    public void Winners_are_congratulated_after_the_vote(TimeRangeT phase, bool isOver)
    {
        OpenVote(phase);

        var vote = SceneObject.Find<VoteMain>();
        Assert.Equal(isOver, vote.Winner.Active);
        if (isOver)
            Assert.Equal("BとA", vote.WinnerName.Text);
    }

    [Fact]
    public void Bars_are_proportional_to_the_votes()
    {
        const int MaxWidth = 228;

        VoteRow[] rows = OpenVote(TimeRangeT.Open);

        // B and A have 30 million votes each, and C has 12 million.
        Assert.Equal([MaxWidth, MaxWidth, MaxWidth * 12 / 30], rows.Select(static row => row.Bar.Width));
    }

    static void AssertRow(VoteRow row, string rank, string name, string count)
    {
        Assert.Equal(name, row.Name.Text);
        Assert.Equal(rank, row.Rank.Text);
        Assert.Equal(count, row.Count.Text);
    }

    /// <summary>Opens the screen in the given phase, which ends in four days. Returns the rows of the list.</summary>
    VoteRow[] OpenVote(TimeRangeT phase)
    {
        MasterTables.Load(new()
        {
            masterVote =
            [
                new()
                {
                    id = "vote", announce_at = GetStart(TimeRangeT.Announce), open_at = GetStart(TimeRangeT.Open),
                    hide_at = GetStart(TimeRangeT.Hide), close_at = GetStart(TimeRangeT.Close), end_at = GetStart(TimeRangeT.End),
                },
            ],
            masterVoteCandidate =
            [
                new() { id = "a", vote_id = "vote", name = "A", display_order = 1 },
                new() { id = "b", vote_id = "vote", name = "B", display_order = 2 },
                new() { id = "c", vote_id = "vote", name = "C", display_order = 3 },
            ],
        });
        var status = new ResponseVoteStatus
        {
            voteStatus = [new() { voteId = "vote", candidateId = "a", voteCount = 3 }],
            candidateStatus =
            [
                // This is from an earlier vote and must be ignored.
                new() { voteId = "earlier", candidateId = "c", totalCount = 99 },
                new() { voteId = "vote", candidateId = "a", totalCount = 30_000_000 },
                new() { voteId = "vote", candidateId = "c", totalCount = 12_000_000 },
                new() { voteId = "vote", candidateId = "b", totalCount = 30_000_000 },
            ],
        };
        using var server = TestDevice.LogIn(_ => RecordJson.WriteText(status));

        Scenes.Load("Vote");
        device.Host.RunUntil(static () => StartupGame.CanTap("BackButton"));
        return [.. SceneObject.Find<VoteMain>().EntryListRoot.Children.Select(static row => row.Get<VoteRow>())];

        string GetStart(TimeRangeT otherPhase)
        {
            // In chronological order, unlike the enum.
            TimeRangeT[] phases = [TimeRangeT.Announce, TimeRangeT.Open, TimeRangeT.Hide, TimeRangeT.Close, TimeRangeT.End];
            bool hasStarted = Array.IndexOf(phases, otherPhase) <= Array.IndexOf(phases, phase);
            // The device's clock starts at noon on April 1.
            return hasStarted ? "2026-04-01 12:00:00" : "2026-04-05 13:00:00";
        }
    }
}
