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

    [Fact]
    public void Candidates_are_in_display_order_and_have_no_votes_before_the_opening() => Assert.Equal(
        [("", "C", "現在の投票数　0票"), ("", "B", "現在の投票数　0票"), ("", "A", "現在の投票数　0票")],
        OpenVote(TimeRangeT.Announce).Select(GetTexts));

    [Theory]
    [InlineData(TimeRangeT.Open)]
    [InlineData(TimeRangeT.Close)]
    public void Candidates_are_ranked_by_votes_and_share_a_rank_if_tied(TimeRangeT phase) => Assert.Equal(
        [("1位", "B", "現在の投票数　30,000,000票"), ("1位", "A", "現在の投票数　30,000,000票"), ("3位", "C", "現在の投票数　12,000,000票")],
        OpenVote(phase).Select(GetTexts));

    [Fact]
    public void Only_the_players_own_votes_are_shown_while_the_standings_are_hidden() => Assert.Equal(
        [("", "A", "あなたの投票数　3票"), ("", "C", "あなたの投票数　0票"), ("", "B", "あなたの投票数　0票")],
        OpenVote(TimeRangeT.Hide).Select(GetTexts));

    [Fact]
    public void Bars_are_proportional_to_the_votes()
    {
        const int MaxWidth = 228;
        Assert.Equal([MaxWidth, MaxWidth, MaxWidth * 12 / 30], OpenVote(TimeRangeT.Open).Select(static row => row.Bar.Width));
    }

    static (string Rank, string Name, string Count) GetTexts(VoteRow row) => (row.Rank.Text, row.Name.Text, row.Count.Text);

    /// <summary>Opens the screen of a vote whose next phase begins in four days. Returns the rows of the list.</summary>
    VoteRow[] OpenVote(TimeRangeT phase)
    {
        // The votes from an earlier vote must be ignored.
        using var server = TestDevice.LogIn(static _ => """
            {"time":1775012400,"voteStatus":[{"voteId":"vote","candidateId":"a","voteCount":3}],"candidateStatus":[
            {"voteId":"earlier","candidateId":"c","totalCount":99},
            {"voteId":"vote","candidateId":"a","totalCount":30000000},
            {"voteId":"vote","candidateId":"c","totalCount":12000000},
            {"voteId":"vote","candidateId":"b","totalCount":30000000}]}
            """);
        const string Passed = "2026-04-01 12:00:00", InFourDays = "2026-04-05 13:00:00";
        TimeRangeT[] phases = [TimeRangeT.Announce, TimeRangeT.Open, TimeRangeT.Hide, TimeRangeT.Close];
        string[] starts = [.. phases.Select((_, i) => i <= Array.IndexOf(phases, phase) ? Passed : InFourDays)];
        MasterTables.Load(new()
        {
            masterVote =
            [
                new() { id = "vote", announce_at = starts[0], open_at = starts[1], hide_at = starts[2], close_at = starts[3], end_at = InFourDays },
            ],
            masterVoteCandidate = [.. ((string[])["a", "b", "c"]).Select(static (id, i) =>
                new MasterVoteCandidate { id = id, vote_id = "vote", name = id.ToUpperInvariant(), display_order = i })],
        });

        Scenes.Load("Vote");
        device.Host.RunUntil(static () => StartupGame.CanTap("BackButton"));
        return [.. SceneObject.Find<VoteMain>().EntryListRoot.Children.Select(static row => row.Get<VoteRow>())];
    }
}
