using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Tests what happens when players correct a wrong clock.</summary>
public sealed class WrongClockTests : ServerTests
{
    /// <summary>A login bonus with one reward for each day.</summary>
    const string WelcomeBonus = "lgb_2_0001";

    static readonly TimeSpan OneDay = TimeSpan.FromDays(1), OneYear = TimeSpan.FromDays(365);

    [Fact]
    public void Days_repeated_after_correcting_the_clock_count_only_once_for_login_bonuses_and_the_streak()
    {
        Assert.NotEmpty(OpenHomeAfter(TimeSpan.Zero).loginBonus);
        Assert.NotEmpty(OpenHomeAfter(OneDay).loginBonus);

        Assert.Empty(OpenHomeAfter(-OneDay).loginBonus);
        Assert.Empty(OpenHomeAfter(OneDay).loginBonus);

        ResponseUserHome thirdDay = OpenHomeAfter(OneDay);
        Assert.Equal(3, thirdDay.serialLoginCount);
        Assert.Equal(3, thirdDay.loginBonus.Find(static bonus => bonus.loginBonusId == WelcomeBonus)!.loginCount);
    }

    [Fact]
    public void Correcting_a_clock_that_was_a_year_ahead_does_not_block_login_bonuses()
    {
        OpenHomeAfter(OneYear);

        Assert.NotEmpty(OpenHomeAfter(-OneYear).loginBonus);
    }

    [Fact]
    public void Correcting_a_clock_that_was_a_year_ahead_does_not_block_stamina_for_sharing()
    {
        var share = new RequestUserSnsRecoverStamina { snsType = SnsType.Post };
        LogInAfter(OneYear);
        client.Post<ResponseUserSnsRecoverStamina>(share);

        LogInAfter(-OneYear);
        int status = client.PostForStatus(share);

        Assert.Equal(TestClient.Success, status);
    }

    /// <summary>Bots gain ranks from the server's first day on, so a wrong first day must be corrected.</summary>
    [Fact]
    public void Bots_are_not_decades_ahead_if_the_clock_was_wrong_at_the_first_start()
    {
        DateTimeOffset now = server.Clock.Now;
        List<int> ranks = GetBotRanks();

        server.Clock.Now = DateTimeOffset.UnixEpoch;
        server.RestartWithoutData();
        server.Clock.Now = now;
        server.Restart();

        Assert.Equal(ranks, GetBotRanks());

        List<int> GetBotRanks()
        {
            using TestClient player = TestClient.CreateNewPlayer(server);
            return player.GetProfile().recommendUsers.ConvertAll(bot => bot.rank);
        }
    }

    [Fact]
    public void Events_repeat_after_thirty_days_and_return_to_their_old_dates_with_the_clock()
    {
        DateTime firstOpening = GetFirstOpening();

        server.Clock.Now += TimeSpan.FromDays(30);
        Assert.Equal(firstOpening.AddDays(30), GetFirstOpening());

        server.Clock.Now -= TimeSpan.FromDays(30);
        Assert.Equal(firstOpening, GetFirstOpening());

        DateTime GetFirstOpening() => DateTime.Parse(client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterEvent[0].open_at);
    }

    [Fact]
    public void Votes_start_over_each_season_but_return_when_the_clock_is_corrected()
    {
        const string Candidate = "chr_0001";
        const int Votes = 3;
        server.ChangeState(client, static state => state.Season.Votes[Candidate] = Votes);

        LogInAfter(OneSeason);
        Assert.Empty(server.GetState(client).Season.Votes);

        LogInAfter(-OneSeason);
        Assert.Equal(Votes, server.GetState(client).Season.Votes[Candidate]);
    }

    /// <summary>Moves the clock, logs in and opens the home screen, which shows the new login bonuses.</summary>
    ResponseUserHome OpenHomeAfter(TimeSpan time)
    {
        LogInAfter(time);
        return client.Post<ResponseUserHome>(new RequestUserHome());
    }
}
