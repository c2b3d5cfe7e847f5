namespace Platform;

/// <summary>
/// The pretend money for the <see cref="DesktopStore"/>. Some arrives every Monday, and players can save it up. Without
/// a limit, the stones that they earn by playing would be worth nothing.
/// </summary>
static class Purse
{
    /// <summary>In yen. This buys up to 20 stones. Even beginners earn more than that each week.</summary>
    public const int WeeklyMoney = 300;

    /// <summary>
    /// Enough to buy something on the first evening, and to save up for the most expensive set while it is on sale.
    /// </summary>
    const int FirstMoney = 1000;

    const int WeeksUntilFull = 10;

    /// <summary>The purse can't hold more. Nothing in the shop should cost more than this.</summary>
    public const int Limit = WeeksUntilFull * WeeklyMoney;

    const string MoneyKey = "store.money", WeekKey = "store.week";

    const int JapanOffsetHours = 9;

    static readonly DateTime FirstMonday = new(1970, 1, 5);

    public static int Money
    {
        get => Prefs.GetInt(MoneyKey, FirstMoney);
        set => Prefs.Set(MoneyKey, value);
    }

    /// <summary>The day on which the next money arrives. Call <see cref="Collect"/> first.</summary>
    public static DateTime NextPayday => FirstMonday.AddDays((Prefs.GetInt(WeekKey) + 1) * 7);

    /// <summary>Adds the money that has arrived since the last call.</summary>
    public static void Collect()
    {
        int thisWeek = (Clock.UtcNow.AddHours(JapanOffsetHours) - FirstMonday).Days / 7;
        int newWeeks = thisWeek - Prefs.GetInt(WeekKey, thisWeek);

        // If the clock was set back, the money for these weeks has already arrived. But if it was ahead by more than
        // that, start again from the new time. Otherwise, the player might have to wait for years.
        bool isPaidInAdvance = newWeeks is < 0 and >= -WeeksUntilFull;
        if (isPaidInAdvance)
            return;

        Money = Math.Min(Money + Math.Max(newWeeks, 0) * WeeklyMoney, Limit);
        Prefs.Set(WeekKey, thisWeek);
    }
}
