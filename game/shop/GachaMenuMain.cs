namespace Velmira;

/// <summary>The menu of gachas.</summary>
public class GachaMenuMain : Component
{
    public enum ModeT
    {
        PayGacha,
        FreeGacha,
        EventGacha,
        CardOver,
        Confirm,
        Shortage,
        Content,
        Details,
    }

    /// <summary>The navigator has greeted since the screen was entered through its tab.</summary>
    public static bool in_Gacha;
}
