using net;
using vosk;

namespace Velmira.Tests.Rewards;

/// <summary>Tests login bonuses and the limit for video ads over several days.</summary>
public sealed class DailyResetTests : ServerTests
{
    /// <summary>Login bonuses with a reward for each of seven logins.</summary>
    const string DailyBonus = "lgb_1_0001", WelcomeBonus = "lgb_2_0001", SpecialBonus = "lgb_2_0002";

    /// <summary>Both are given on the same day.</summary>
    static readonly string[] BirthdayBonuses = ["lgb_9_0001", "lgb_9_0002"];

    readonly DateTimeOffset firstDay;

    public DailyResetTests() => firstDay = server.Clock.Now;

    [Fact]
    public void Login_streak_grows_until_the_player_misses_a_day()
    {
        for (int day = 1; day <= 10; day++)
            Assert.Equal(day, OpenHomeOnDay(day).serialLoginCount);

        Assert.Equal(1, OpenHomeOnDay(12).serialLoginCount);
    }

    [Fact]
    public void Welcome_bonus_continues_after_a_missed_day()
    {
        OpenHomeOnDay(1);
        OpenHomeOnDay(2);

        ResponseUserHome home = OpenHomeOnDay(4);

        LoginBonusInfo bonus = Assert.Single(home.loginBonus);
        Assert.Equal((WelcomeBonus, 3), (bonus.loginBonusId, bonus.loginCount));
    }

    /// <summary>An idol's birthday is on day 3, and the special bonus starts on day 8.</summary>
    [Fact]
    public void Daily_bonus_pauses_while_other_bonuses_give_rewards()
    {
        const int LastReward = LoginBonusRules.MaxRewards;
        OpenHomeOnDay(1);
        server.ChangeState(client, static state =>
            state.LoginBonusDays[WelcomeBonus] = state.LoginBonusDays[DailyBonus] = LastReward - 1);

        Assert.Equal([(WelcomeBonus, LastReward)], GetRewards(day: 2));
        Assert.Equal([.. BirthdayBonuses.Select(static id => (id, 1))], GetRewards(day: 3));
        Assert.Equal([(DailyBonus, LastReward)], GetRewards(day: 4));
        // The daily bonus restarts after its last reward.
        Assert.Equal([(DailyBonus, 1)], GetRewards(day: 5));
        Assert.Equal([(SpecialBonus, 1)], GetRewards(day: 8));

        List<(string Id, int Number)> GetRewards(int day) =>
            OpenHomeOnDay(day).loginBonus.ConvertAll(static bonus => (bonus.loginBonusId, bonus.loginCount));
    }

    [Fact]
    public void Welcome_bonus_is_promoted_until_its_last_reward()
    {
        const string Promotion = "adv_0001";
        for (int day = 1; day <= 7; day++)
        {
            Assert.Contains(Promotion, client.GetProfile().advertisementIds);
            OpenHomeOnDay(day);
        }

        Assert.DoesNotContain(Promotion, client.GetProfile().advertisementIds);
    }

    [Fact]
    public void Birthday_bonus_returns_every_year()
    {
        // An idol's birthday is on January 7. The server's first day is January 5, 2027.
        const int Birthday = 3, NextBirthday = Birthday + 365;

        Assert.Equal(BirthdayBonuses, GetBirthdayBonuses(OpenHomeOnDay(Birthday)));
        Assert.Empty(GetBirthdayBonuses(OpenHomeOnDay(NextBirthday - 1)));
        Assert.Equal(BirthdayBonuses, GetBirthdayBonuses(OpenHomeOnDay(NextBirthday)));

        // The game shows the bonus only if the master data contains this year's date.
        var masterData = client.Post<ResponseMasterGetList>(new RequestMasterGetList());
        Assert.Equal("2028-01-07 00:00:00", masterData.masterLoginBonus.Find(row => row.id == BirthdayBonuses[0])!.open_at);

        IEnumerable<string> GetBirthdayBonuses(ResponseUserHome home) =>
            home.loginBonus.Select(static bonus => bonus.loginBonusId).Where(BirthdayBonuses.Contains);
    }

    [Fact]
    public void Video_ad_restores_half_of_the_maximum_stamina_once()
    {
        const int OldStamina = 1;
        server.ChangeState(client, static state => state.Resource.stamina = OldStamina);
        int maxStamina = Tables.masterUserRank[0].stamina;
        string code = StartAd();

        ResponseAdvertisementRecoverStamina first = ClaimAdReward(code);
        // The game sends the same code again if it has missed the response.
        ResponseAdvertisementRecoverStamina second = ClaimAdReward(code);

        int expectedStamina = OldStamina + (maxStamina / 2);
        Assert.Equal((expectedStamina, 1), (first.resource.stamina, first.adsCount));
        Assert.Equal((expectedStamina, 1), (second.resource.stamina, second.adsCount));
    }

    [Fact]
    public void Unknown_video_ad_code_is_rejected() =>
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, client.PostForStatus(new RequestAdvertisementRecoverStamina { adsCode = "unknown" }));

    [Fact]
    public void Video_ads_count_toward_the_limit_of_the_day_on_which_they_are_claimed()
    {
        int dailyLimit = GetSetting(GameSetting.VideoAdLimit);
        string delayedCode = StartAd();
        ClaimAdReward(StartAd());

        OpenHomeOnDay(2);
        Assert.Equal(1, ClaimAdReward(delayedCode).adsCount);

        for (int claimedToday = 1; claimedToday < dailyLimit; claimedToday++)
            ClaimAdReward(StartAd());
        Assert.Equal(SystemErrorCode.PERMISSION_DENY, client.PostForStatus(new RequestAdvertisementShow()));
    }

    /// <summary>Logs in on the given day, counted from 1, and requests the home screen with the new login bonuses.</summary>
    ResponseUserHome OpenHomeOnDay(int day)
    {
        LogInAt(firstDay.AddDays(day - 1));
        return client.Post<ResponseUserHome>(new RequestUserHome());
    }

    string StartAd() => client.Post<ResponseAdvertisementShow>(new RequestAdvertisementShow()).adsCode;

    ResponseAdvertisementRecoverStamina ClaimAdReward(string code) =>
        client.Post<ResponseAdvertisementRecoverStamina>(new RequestAdvertisementRecoverStamina { adsCode = code });
}
