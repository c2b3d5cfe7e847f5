using kxpackage;
using net;
using vosk;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Modes;

public sealed class VoteAndBingoTests : KnownPlayerTests
{
    const string Honomi = "vcd_1_0001", Ticket = "itm_vote_ticket";

    public VoteAndBingoTests() => world.Server.Change(player, static state => state.Items[Ticket] = 25);

    [Fact]
    public void A_vote_runs_from_its_opening_to_its_result()
    {
        int first = Total();
        Assert.Equal(10, Vote(10).voteInfo.voteCount);
        Assert.Equal(first + 10, Total());
        world.Server.Clock.Now += TimeSpan.FromDays(6);
        player.Login();
        int later = Total();
        Assert.True(later > first + 100);
        Assert.Equal((11, 14), (Vote(1).voteInfo.voteCount, world.Server.GetState(player).Items[Ticket]));
        // Each ten votes bring thanks, whatever the steps in which they were given.
        Assert.Single(Vote(10).presents);

        world.Server.Clock.Now += TimeSpan.FromDays(7);
        player.Login();
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, player.Refused(new RequestVoteVoteCandidate { candidateId = Honomi, voteCount = 1 }));
        int last = Total();
        world.Server.Clock.Now += TimeSpan.FromDays(1);
        player.Login();
        Assert.Equal(last, Total());

        world.Server.Clock.Now += TimeSpan.FromDays(16);
        player.Login();
        Assert.Empty(player.Post<ResponseVoteStatus>(new RequestVoteStatus { voteId = "vot_0001" }).voteStatus);
    }

    [Fact]
    public void A_player_votes_by_touch_and_sees_the_new_standing()
    {
        Open("Vote");
        world.Host.Until(static () => VoteData.EntryList.Count > 0 && !kx_uo.IsFadeDraw());
        var row = SceneObject.Find<VoteRow>();
        Assert.Equal("1位", row.Rank.Text);
        var second = SceneObject.Find<VoteMain>().EntryListRoot.Child(1).Get<VoteRow>();
        string name = second.Name.Text;
        int votes = VoteData.EntryList[1].VoteCount = VoteData.EntryList[0].VoteCount;
        world.Host.Tap(second.Vote.Self);
        world.Tap("ButtonVote10");
        world.Wire.Fault = new NetworkFault("vote_candidate", Arrives: true);
        world.Tap("Decide");
        world.Host.Until(static () => CommonDialog.Instance.IsOpen());
        world.Wire.Fault = null;
        world.Answer("Retry");
        world.Tap("ResultRoot/Ok");
        world.Host.Until(() => row.Self.Shown);
        Assert.Equal((name, votes + 10, "15"), (row.Name.Text, VoteData.EntryList[0].VoteCount,
            SceneObject.Find<VoteMain>().TicketCount.Text));
        Assert.Equal(15, world.Server.GetState(player).Items[Ticket]);
    }

    [Fact]
    public void Nobody_votes_after_second_thoughts_or_after_the_end()
    {
        // Too few for ten votes at once.
        world.Server.Change(player, static state => state.Items[Ticket] = 9);
        Open("Vote");
        world.Host.Until(static () => VoteData.EntryList.Count > 0 && !kx_uo.IsFadeDraw());
        world.Host.Tap(SceneObject.Find<VoteRow>().Vote.Self);
        world.Tap("ButtonVote1");
        world.Tap("Cancel");
        world.Host.Tap("Decide");
        world.Host.Until(static () => StartWorld.CanTap("ButtonVote1"));
        world.Tap("ButtonVote1");
        var close = DateTimeHelper.ConvertStringDate(VoteData.Vote!.close_at);
        DateTimeHelper.RegisterServerTime(new DateTimeOffset(close, TimeSpan.FromHours(9)).ToUnixTimeSeconds());
        world.Tap("Decide");
        world.Host.Until(static () => SceneObject.Find<VoteMain>() is { } vote && vote.EntryBanner.Shown && !kx_uo.IsFadeDraw());
        Assert.Equal("投票は締め切りました", SceneObject.Find<VoteMain>().TimeLeft.Text);
        Assert.Equal(9, world.Server.GetState(player).Items[Ticket]);
    }

    [Fact]
    public void The_page_about_the_vote_leads_back_to_the_candidates()
    {
        Open("Vote");
        world.Tap("ButtonDetail");
        world.Host.Until(static () => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.Contains("information/vote_detail", world.Wire.RequestedPaths);
        world.Tap("ButtonClosePage");
        world.Host.Until(static () => StartWorld.CanTap("ButtonDetail"));
        Assert.False(SceneObject.Find<WebViewManager>().ViewActive);
    }

    /// <summary>How many of them go through each cell.</summary>
    [Fact]
    public void A_bingo_card_has_five_rows_five_columns_and_two_diagonals() => Assert.Equal(
        "32223" + "23232" + "22422" + "23232" + "32223",
        string.Concat(Enumerable.Range(0, 25).Select(static cell => BingoRules.Lines.Count(line => line.Contains(cell)))));

    [Fact]
    public void A_bingo_card_is_filled_by_stages_celebrated_once_and_dealt_anew_the_next_day()
    {
        Assert.Equal(1, player.Post<ResponseUserBingoReset>(new RequestUserBingoReset()).bingoState);
        string[] team = [.. world.Server.GetState(player).Cards.Take(3).Select(static card => card.cardId)];
        var master = player.Post<ResponseMasterGetList>(new RequestMasterGetList());
        string leader = master.masterCard.Find(card => card.id == team[0])!.character_id;
        world.Server.Change(player, state => state.Bingo.Characters[10] = state.Bingo.Characters[11] = state.Bingo.Characters[13] = state.Bingo.Characters[14] = leader);
        ResponseStoryPuzzleResult result = Play();
        Assert.Equal(2, result.bingoState);
        // The celebration waits for the player, whatever comes between.
        Assert.Equal(2, Play(points: 0).bingoState);

        Open("Bingo");
        world.Host.Until(() => world.Host.Get("CompleteRoot").Active || StartWorld.CanTap("Frame/Buttons/Home"), 1200);
        Assert.True(world.Host.Get("CompleteRoot").Active, "Whoever leaves now never sees it.");
        world.Tap("CompleteRoot/Ok");
        var presents = world.Server.GetState(player).Presents;
        Assert.Single(presents, static present => present.itemId == "evt_ticket");
        Assert.Equal(presents.Count, StartWorld.User.PresentCount);
        SceneObject.Find<BingoMain>().bingoanim(0);
        world.Host.Until(() => world.Host.Get("CompleteRoot").Active, 1200);
        world.Tap("CompleteRoot/Ok");
        Assert.Equal(presents.Count, StartWorld.User.PresentCount);
        world.Tap("BackButton");
        world.See("Home");
        world.Host.HoldAnswers = true;
        Open("Bingo");
        // There is no card yet.
        SceneObject.Find<BingoMain>().bingoanim(0);
        world.Host.Frames(5);
        world.Host.HoldAnswers = false;
        world.Host.Until(() => world.Host.Get("ClearLogo").Active);
        Assert.False(world.Host.Get("CompleteRoot").Active);

        player.Login();
        Assert.Equal(3, Play().bingoState);
        world.Server.Clock.Now += TimeSpan.FromDays(1);
        player.Login();
        Assert.Equal(0, player.Profile().bingoState);
    }

    [Fact]
    public void A_server_may_have_no_bingo_card_for_the_player()
    {
        world.Wire.Fault = new("user/bingo_status", "{}");
        Open("Bingo");
        world.Tap("Cell00/Chara");
        Assert.True(world.Host.Get("HintWindow").Shown);
    }

    [Theory]
    [InlineData(5, "2027-01-04 23:59:59", "always")]
    [InlineData(5, "2027-01-05 00:00:00", "new year")]
    [InlineData(5, "2027-01-08 00:00:00", "always")]
    [InlineData(30, "2027-01-05 00:00:00", "experts")]
    public void A_bingo_card_has_its_ranks_and_its_days(int rank, string time, string card) => Assert.Equal(card, Server.Bingo.Choose(
    [
        new() { id = "always", max_rank = 19, open_at = "", close_at = "", data_type = 1 },
        new() { id = "experts", min_rank = 20, max_rank = 99, open_at = "", close_at = "", data_type = 1 },
        new() { id = "new year", max_rank = 19, open_at = "2027-01-05 00:00:00", close_at = "2027-01-08 00:00:00", data_type = 1 },
    ], rank, Server.JapanTime.Seconds(time)).id);

    int Total() => player.Post<ResponseVoteStatus>(new RequestVoteStatus { voteId = "vot_0001" })
        .candidateStatus.Find(static candidate => candidate.candidateId == Honomi)!.totalCount;

    ResponseVoteVoteCandidate Vote(int count) =>
        player.Post<ResponseVoteVoteCandidate>(new RequestVoteVoteCandidate { candidateId = Honomi, voteCount = count });

    ResponseStoryPuzzleResult Play(int points = 900_000)
    {
        world.Server.Change(player, static state => state.Resource.stamina = 99);
        var start = player.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = "stg_01_0001", skillItems = [] });
        return player.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = start.gameId, likePoint = points, endState = 1, rewards = [] });
    }

    void Open(string scene)
    {
        if (Scenes.Active != "Home")
        {
            world.Start();
            world.TouchTo("Title");
            world.TouchTo("Home");
        }
        world.Tap(scene);
        world.Host.Until(() => Scenes.Active == scene);
    }
}
