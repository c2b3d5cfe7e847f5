namespace Velmira;

/// <summary>The logos, behind which the game gets ready.</summary>
public class CoLogoMain : Component
{
    /// <summary>Where the downloaded content comes from; known after the first answer of the game server.</summary>
    public static string DownloadURL = "";
}
