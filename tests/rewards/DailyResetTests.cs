using net;
using vosk;

namespace Velmira.Tests.Rewards;

/// <summary>Tests login bonuses and the limit for video ads over several days.</summary>
public sealed class DailyResetTests : ServerTests
{
    /// <summary>Login bonuses with a reward for each of seven logins.</summary>
    const string DailyBonus = "lgb_1_0001", WelcomeBonus = "lgb_2_0001";

    const int RewardsPerBonus = 7;

    readonly DateTimeOffset firstDay;

    public DailyResetTests() => firstDay = server.Clock.Now;

    [Fact]
    public void Missed_day_restarts_the_login_streak_but_not_the_bonuses()
    {
        Assert.Equal(1, OpenHomeOnDay(1).serialLoginCount);
        Assert.Equal(2, OpenHomeOnDay(2).serialLoginCount);

        ResponseUserHome home = OpenHomeOnDay(4);

        Assert.Equal(1, home.serialLoginCount);
        Assert.Equal(3, GetRewardNumber(home, DailyBonus));
        Assert.Equal(3, GetRewardNumber(home, WelcomeBonus));
    }

    [Fact]
    public void Daily_bonus_restarts_after_its_last_reward_but_the_welcome_bonus_ends()
    {
        const string WelcomePromotion = "adv_0001";
        for (int day = 1; day <= RewardsPerBonus; day++)
        {
            Assert.Contains(WelcomePromotion, client.GetProfile().advertisementIds);
            ResponseUserHome home = OpenHomeOnDay(day);
            Assert.Equal(day, GetRewardNumber(home, DailyBonus));
            Assert.Equal(day, GetRewardNumber(home, WelcomeBonus));
        }

        ResponseUserHome nextHome = OpenHomeOnDay(RewardsPerBonus + 1);

        Assert.Equal(1, GetRewardNumber(nextHome, DailyBonus));
        Assert.Null(GetRewardNumber(nextHome, WelcomeBonus));
        Assert.DoesNotContain(WelcomePromotion, client.GetProfile().advertisementIds);
    }

    [Fact]
    public void Correcting_a_fast_clock_does_not_repeat_a_bonus()
    {
        Assert.NotEmpty(OpenHomeOnDay(2).loginBonus);

        Assert.Empty(OpenHomeOnDay(1).loginBonus);
        Assert.Empty(OpenHomeOnDay(2).loginBonus);
    }

    [Fact]
    public void Birthday_bonus_returns_every_year()
    {
        // An idol's birthday is on January 7. The server's first day is January 5.
        const int Birthday = 3, NextBirthday = Birthday + 365;
        string[] birthdayBonuses = ["lgb_9_0001", "lgb_9_0002"];

        Assert.Equal(birthdayBonuses, GetBirthdayBonuses(OpenHomeOnDay(Birthday)));
        Assert.Empty(GetBirthdayBonuses(OpenHomeOnDay(NextBirthday - 1)));
        Assert.Equal(birthdayBonuses, GetBirthdayBonuses(OpenHomeOnDay(NextBirthday)));

        // The game shows the bonus only if the master data contains this year's date.
        MasterLoginBonus bonus = GetMasterData().masterLoginBonus.Find(row => row.id == birthdayBonuses[0])!;
        Assert.Equal("2028-01-07 00:00:00", bonus.open_at);

        static IEnumerable<string> GetBirthdayBonuses(ResponseUserHome home) =>
            home.loginBonus.Select(static bonus => bonus.loginBonusId).Where(static id => id is not (DailyBonus or WelcomeBonus));
    }

    [Fact]
    public void Video_ad_restores_half_of_the_maximum_stamina_once()
    {
        const int OldStamina = 1;
        server.ChangeState(client, static state => state.Resource.stamina = OldStamina);
        int maxStamina = GetMasterData().masterUserRank[0].stamina;
        string code = StartAd();

        Assert.Equal(OldStamina + maxStamina / 2, ClaimAdReward(code).resource.stamina);

        // The game sends the same code again if it has missed the response.
        ResponseAdvertisementRecoverStamina repeated = ClaimAdReward(code);
        Assert.Equal(OldStamina + maxStamina / 2, repeated.resource.stamina);
        Assert.Equal(1, repeated.adsCount);
    }

    [Fact]
    public void Unknown_video_ad_code_is_refused() =>
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, client.PostForStatus(new RequestAdvertisementRecoverStamina { adsCode = "unknown" }));

    [Fact]
    public void Video_ads_count_toward_the_limit_of_the_day_on_which_they_are_claimed()
    {
        const int DailyLimit = 3;
        string delayedCode = StartAd();
        ClaimAdReward(StartAd());

        OpenHomeOnDay(2);
        Assert.Equal(1, ClaimAdReward(delayedCode).adsCount);

        for (int ad = 2; ad <= DailyLimit; ad++)
            ClaimAdReward(StartAd());
        Assert.Equal(SystemErrorCode.PERMISSION_DENY, client.PostForStatus(new RequestAdvertisementShow()));
    }

    /// <summary>Logs in on the given day, counted from 1, and requests the home screen with the new login bonuses.</summary>
    ResponseUserHome OpenHomeOnDay(int day)
    {
        LogInAfter(firstDay.AddDays(day - 1) - server.Clock.Now);
        return client.Post<ResponseUserHome>(new RequestUserHome());
    }

    /// <summary>Returns the number of today's reward, from 1 to 7. Null if the bonus gave none.</summary>
    static int? GetRewardNumber(ResponseUserHome home, string bonusId) =>
        home.loginBonus.Find(bonus => bonus.loginBonusId == bonusId)?.loginCount;

    ResponseMasterGetList GetMasterData() => client.Post<ResponseMasterGetList>(new RequestMasterGetList());

    string StartAd() => client.Post<ResponseAdvertisementShow>(new RequestAdvertisementShow()).adsCode;

    ResponseAdvertisementRecoverStamina ClaimAdReward(string code) =>
        client.Post<ResponseAdvertisementRecoverStamina>(new RequestAdvertisementRecoverStamina { adsCode = code });
}
