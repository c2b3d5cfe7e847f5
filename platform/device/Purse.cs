namespace Platform;

/// <summary>
/// The pretend money for the <see cref="DesktopStore"/>, in yen. Some arrives every Monday, and players can save it up.
/// </summary>
static class Purse
{
    /// <summary>Before you change this, read about pocket money in the section "Balance" of content/README.md.</summary>
    public const int WeeklyMoney = 300;

    const int WeeksUntilFull = 10;

    /// <summary>Maximum amount in the purse. Nothing in the shop should cost more than this.</summary>
    public const int Limit = WeeksUntilFull * WeeklyMoney;

    /// <summary>
    /// Enough to buy something on the first evening, and to save up for the most expensive set while it is on sale.
    /// </summary>
    const int InitialMoney = 1000;

    const string MoneyKey = "store.money", WeekKey = "store.week";

    const int JapanOffsetHours = 9;

    static readonly DateTime FirstMonday = new(1970, 1, 5);

    public static int Money
    {
        get => Prefs.GetInt(MoneyKey, InitialMoney);
        set => Prefs.Set(MoneyKey, value);
    }

    /// <summary>The next Monday on which money arrives. Call <see cref="AddPocketMoney"/> first.</summary>
    public static DateTime NextPayday => FirstMonday.AddDays((Prefs.GetInt(WeekKey) + 1) * 7);

    /// <summary>Adds the money for the weeks since the last call. The first call only starts the first week.</summary>
    public static void AddPocketMoney()
    {
        int thisWeek = (Clock.UtcNow.AddHours(JapanOffsetHours) - FirstMonday).Days / 7;
        int newWeeks = thisWeek - Prefs.GetInt(WeekKey, thisWeek);

        // If the clock was set back, the money for this week has already arrived. But if it was set back by many weeks,
        // continue from the new time. Otherwise, the player might have to wait for years.
        bool hasArrived = newWeeks is < 0 and >= -WeeksUntilFull;
        if (hasArrived)
            return;

        Money = Math.Min(Money + Math.Max(newWeeks, 0) * WeeklyMoney, Limit);
        Prefs.Set(WeekKey, thisWeek);
    }
}
