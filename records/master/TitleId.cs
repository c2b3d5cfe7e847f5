namespace net;

public static class TitleId
{
    /// <summary>The title of players who haven't earned any other.</summary>
    public const string Default = "tit_0001_000";
}
