namespace net;

/// <summary>Ways to share the game, and values of <see cref="RequestUserSnsRecoverStamina.snsType"/>.</summary>
public static class SnsType
{
    public const int Post = 1, Chat = 2, Mail = 3;
}
