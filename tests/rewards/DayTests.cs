using net;
using vosk;

namespace Velmira.Tests.Rewards;

/// <summary>What the days bring, on a clock that the test moves.</summary>
public sealed class DayTests : ServerTests
{
    /// <summary>From the fifth of January on: the limited week ends after seven logins, the seventh is a birthday, the eighth day is missed.</summary>
    [Fact]
    public void Two_weeks_bring_each_days_bonus_once()
    {
        List<string> days = [Day(0)];
        Assert.Contains("adv_0001", client.Profile().advertisementIds);
        for (int day = 1; day < 14; day++)
            days.Add(day == 3 ? Missed() : Day(1));
        Assert.Equal(
        [
            "1: lgb_1_0001 1, lgb_2_0001 1", "2: lgb_1_0001 2, lgb_2_0001 2", "3: lgb_1_0001 3, lgb_2_0001 3, lgb_9_0001 1, lgb_9_0002 1", "",
            "1: lgb_1_0001 4, lgb_2_0001 4", "2: lgb_1_0001 5, lgb_2_0001 5", "3: lgb_1_0001 6, lgb_2_0001 6", "4: lgb_1_0001 7, lgb_2_0001 7",
            "5: lgb_1_0001 1", "6: lgb_1_0001 2", "7: lgb_1_0001 3", "8: lgb_1_0001 4", "9: lgb_1_0001 5", "10: lgb_1_0001 6",
        ], days);
        Assert.DoesNotContain("adv_0001", client.Profile().advertisementIds);
    }

    [Fact]
    public void A_clock_that_ran_ahead_for_a_day_brings_no_day_twice()
    {
        Assert.StartsWith("1: ", Day(0));
        Assert.StartsWith("2: ", Day(1));
        Assert.Equal(["", ""], new[] { -1, 1 }.Select(Day));
    }

    [Fact]
    public void A_birthday_comes_back_every_year()
    {
        Assert.Contains("lgb_9_0001 1, lgb_9_0002 1", Day(2));
        Assert.DoesNotContain("lgb_9", Day(364));
        Assert.Contains("lgb_9_0001 1, lgb_9_0002 1", Day(1));
        var row = client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterLoginBonus.Find(row => row.id == "lgb_9_0001")!;
        Assert.Equal("2028-01-07 00:00:00", row.open_at);
    }

    [Fact]
    public void A_film_pays_once_and_there_are_a_few_a_day()
    {
        server.Change(client, static state => state.Resource.stamina = 1);
        string late = Film(), code = Film();
        int max = client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterUserRank[0].stamina;
        Assert.Equal((1 + max / 2, 1), Pay(code));
        Assert.Equal((1 + max / 2, 1), Pay(code));
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, client.Refused(new RequestAdvertisementRecoverStamina { adsCode = "film" }));
        Day(1);
        Assert.Equal(1, Pay(late).Count);
        Pay(Film());
        Pay(Film());
        Assert.Equal(SystemErrorCode.PERMISSION_DENY, client.Refused(new RequestAdvertisementShow()));
    }

    string Film() => client.Post<ResponseAdvertisementShow>(new RequestAdvertisementShow()).adsCode;

    (int Stamina, int Count) Pay(string code)
    {
        var answer = client.Post<ResponseAdvertisementRecoverStamina>(new RequestAdvertisementRecoverStamina { adsCode = code });
        return (answer.resource.stamina, answer.adsCount);
    }

    string Missed()
    {
        server.Clock.Now += TimeSpan.FromDays(1);
        return "";
    }

    /// <returns>Days in a row, and the bonuses with their day; those of a new season stand beside them.</returns>
    string Day(int later)
    {
        server.Clock.Now += TimeSpan.FromDays(later);
        client.Login();
        var home = client.Post<ResponseUserHome>(new RequestUserHome());
        string[] days = [.. home.loginBonus.Where(bonus => bonus.loginBonusId is "lgb_1_0001" or "lgb_2_0001" || bonus.loginBonusId.StartsWith("lgb_9_"))
            .Select(bonus => $"{bonus.loginBonusId} {bonus.loginCount}")];
        return days.Length == 0 ? "" : $"{home.serialLoginCount}: {string.Join(", ", days)}";
    }
}
