namespace Velmira;

public static class VideoAdRules
{
    /// <summary>Returns the stamina that the player gets for watching a video ad.</summary>
    /// <param name="percent">The setting <see cref="net.GameSetting.VideoAdStamina"/>.</param>
    public static int GetStamina(int maxStamina, float percent) => (int)(maxStamina * (percent * 0.01f));
}
