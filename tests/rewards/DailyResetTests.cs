using net;
using vosk;

namespace Velmira.Tests.Rewards;

/// <summary>Tests daily bonuses and limits by changing the server's clock.</summary>
public sealed class DailyResetTests : ServerTests
{
    /// <summary>
    /// The first login is on January 5. The limited bonus ends after seven logins. January 7 is a birthday, and the
    /// player misses January 8.
    /// </summary>
    [Fact]
    public void Login_bonuses_are_given_once_a_day()
    {
        List<string> days = [LogIn(daysLater: 0)];
        Assert.Contains("adv_0001", client.GetProfile().advertisementIds);
        for (int day = 1; day < 14; day++)
        {
            const int MissedDay = 3;
            days.Add(day == MissedDay ? SkipDay() : LogIn(daysLater: 1));
        }

        Assert.Equal(
        [
            "1: lgb_1_0001 1, lgb_2_0001 1", "2: lgb_1_0001 2, lgb_2_0001 2", "3: lgb_1_0001 3, lgb_2_0001 3, lgb_9_0001 1, lgb_9_0002 1", "",
            "1: lgb_1_0001 4, lgb_2_0001 4", "2: lgb_1_0001 5, lgb_2_0001 5", "3: lgb_1_0001 6, lgb_2_0001 6", "4: lgb_1_0001 7, lgb_2_0001 7",
            "5: lgb_1_0001 1", "6: lgb_1_0001 2", "7: lgb_1_0001 3", "8: lgb_1_0001 4", "9: lgb_1_0001 5", "10: lgb_1_0001 6",
        ], days);
        Assert.DoesNotContain("adv_0001", client.GetProfile().advertisementIds);
    }

    [Fact]
    public void Correcting_a_fast_clock_does_not_repeat_a_bonus()
    {
        Assert.StartsWith("1: ", LogIn(daysLater: 0));
        Assert.StartsWith("2: ", LogIn(daysLater: 1));
        Assert.Equal("", LogIn(daysLater: -1));
        Assert.Equal("", LogIn(daysLater: 1));
    }

    [Fact]
    public void Birthday_bonus_returns_every_year()
    {
        Assert.Contains("lgb_9_0001 1, lgb_9_0002 1", LogIn(daysLater: 2));
        Assert.DoesNotContain("lgb_9", LogIn(daysLater: 364));
        Assert.Contains("lgb_9_0001 1, lgb_9_0002 1", LogIn(daysLater: 1));

        var row = client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterLoginBonus.Find(row => row.id == "lgb_9_0001")!;
        Assert.Equal("2028-01-07 00:00:00", row.open_at);
    }

    [Fact]
    public void Video_ads_give_stamina_once_and_have_a_daily_limit()
    {
        server.ChangeState(client, static state => state.Resource.stamina = 1);
        string delayedCode = StartAd();
        string code = StartAd();
        int maxStamina = client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterUserRank[0].stamina;
        int staminaAfterAd = 1 + maxStamina / 2;
        Assert.Equal((staminaAfterAd, 1), ClaimAdReward(code));
        Assert.Equal((staminaAfterAd, 1), ClaimAdReward(code));
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, client.PostForStatus(new RequestAdvertisementRecoverStamina { adsCode = "unknown" }));

        // An ad from the previous day counts toward the day on which its reward is claimed. The limit is three per day.
        LogIn(daysLater: 1);
        Assert.Equal(1, ClaimAdReward(delayedCode).Count);
        ClaimAdReward(StartAd());
        ClaimAdReward(StartAd());
        Assert.Equal(SystemErrorCode.PERMISSION_DENY, client.PostForStatus(new RequestAdvertisementShow()));
    }

    string StartAd() => client.Post<ResponseAdvertisementShow>(new RequestAdvertisementShow()).adsCode;

    (int Stamina, int Count) ClaimAdReward(string code)
    {
        var response = client.Post<ResponseAdvertisementRecoverStamina>(new RequestAdvertisementRecoverStamina { adsCode = code });
        return (response.resource.stamina, response.adsCount);
    }

    string SkipDay()
    {
        server.Clock.Now += TimeSpan.FromDays(1);
        return "";
    }

    /// <summary>
    /// Returns the login streak and the day of each tested bonus, such as "2: lgb_1_0001 2, lgb_2_0001 2".
    /// </summary>
    string LogIn(int daysLater)
    {
        server.Clock.Now += TimeSpan.FromDays(daysLater);
        client.LogIn();
        var home = client.Post<ResponseUserHome>(new RequestUserHome());
        string[] bonuses = [.. home.loginBonus.Where(IsTested).Select(static bonus => $"{bonus.loginBonusId} {bonus.loginCount}")];
        return bonuses.Length == 0 ? "" : $"{home.serialLoginCount}: {string.Join(", ", bonuses)}";

        static bool IsTested(LoginBonusInfo bonus) =>
            bonus.loginBonusId is "lgb_1_0001" or "lgb_2_0001" || bonus.loginBonusId.StartsWith("lgb_9_");
    }
}
