namespace net;

/// <summary>Types of login bonuses. The type is the number after the first underscore in the bonus id.</summary>
public static class LoginBonusType
{
    public const int Normal = 1, Limited = 2;

    /// <summary>Lowest type of a birthday bonus. All higher types are also birthdays.</summary>
    public const int MinBirthday = 3;
}
