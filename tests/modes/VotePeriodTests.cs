using net;
using Velmira.Tests.Protocol;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Modes;

public sealed class VotePeriodTests : IDisposable
{
    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    /// <param name="passedDates">
    /// How many of these dates have passed: announcement, opening, hiding of the counts, closing, end.
    /// </param>
    [Theory]
    [InlineData(1, "投票まであと4日", false, "C 現在の投票数　0票; B 現在の投票数　0票; A 現在の投票数　0票")]
    [InlineData(2, "あと4日", true, "1位B 現在の投票数　30,000,000票; 1位A 現在の投票数　30,000,000票; 3位C 現在の投票数　12,000,000票")]
    [InlineData(3, "あと4日", true, "A あなたの投票数　3票; C あなたの投票数　0票; B あなたの投票数　0票")]
    [InlineData(4, "投票は締め切りました", false, "1位B 現在の投票数　30,000,000票; 1位A 現在の投票数　30,000,000票; 3位C 現在の投票数　12,000,000票")]
    public void Vote_screen_shows_counts_and_ranks_by_period(int passedDates, string timeLeft, bool isOpen, string expectedRows)
    {
        using var server = TestDevice.LogIn(static _ => """
            {"time":1775012400,"voteStatus":[{"voteId":"vote","candidateId":"a","voteCount":3}],"candidateStatus":[
            {"voteId":"earlier","candidateId":"c","totalCount":99},
            {"voteId":"vote","candidateId":"a","totalCount":30000000},
            {"voteId":"vote","candidateId":"c","totalCount":12000000},
            {"voteId":"vote","candidateId":"b","totalCount":30000000}]}
            """);
        const string Passed = "2026-04-01 12:00:00", InFourDays = "2026-04-05 13:00:00";
        string[] dates = [.. Enumerable.Range(0, 5).Select(i => i < passedDates ? Passed : InFourDays)];
        MasterTables.Load(new()
        {
            masterVote =
            [
                new() { id = "vote", announce_at = dates[0], open_at = dates[1], hide_at = dates[2], close_at = dates[3], end_at = dates[4] },
            ],
            masterVoteCandidate = [.. ((string[])["a", "b", "c"]).Select(static (id, i) =>
                new MasterVoteCandidate { id = id, vote_id = "vote", name = id.ToUpperInvariant(), display_order = i })],
        });
        Scenes.Load("Vote");
        device.Host.RunUntil(static () => StartupGame.CanTap("BackButton"));
        var vote = SceneObject.Find<VoteMain>();
        VoteRow[] rows = [.. vote.EntryListRoot.Children.Select(static row => row.Get<VoteRow>())];
        Assert.Equal(expectedRows, string.Join("; ", rows.Select(static row => $"{row.Rank.Text}{row.Name.Text} {row.Count.Text}")));
        if (passedDates == 2)
            Assert.Equal([228, 228, 91], rows.Select(static row => row.Bar.Width));
        Assert.Equal(timeLeft, vote.TimeLeft.Text);
        Assert.All(rows, row => Assert.Equal(isOpen, row.Vote.Enabled));
    }
}
