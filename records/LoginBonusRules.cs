namespace Velmira;

/// <summary>Limits for login bonuses. The login bonus screen has this many boxes for rewards.</summary>
public static class LoginBonusRules
{
    /// <summary>Maximum number of rewards of a login bonus, which gives one reward each day.</summary>
    public const int MaxRewards = 7;

    /// <summary>Maximum number of birthday bonuses of the same type. They are shown together, with one reward each.</summary>
    public const int MaxBirthdayBonuses = 3;
}
