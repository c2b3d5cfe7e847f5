namespace net;

/// <summary>Types of login bonuses. The type is the number after the first underscore in the bonus id.</summary>
public static class LoginBonusType
{
    public const int Normal = 1, Limited = 2;

    /// <summary>Birthday bonuses have this type or a higher one.</summary>
    public const int MinBirthday = 3;
}
