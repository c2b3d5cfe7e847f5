namespace net;

/// <summary>Values of <c>platformId</c> and <c>platform_id</c>.</summary>
public static class PlatformId
{
    /// <summary>The game uses this value on all systems.</summary>
    public const int Android = 2;
}
