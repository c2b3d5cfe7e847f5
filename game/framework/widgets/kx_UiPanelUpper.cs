namespace Velmira;

/// <summary>Stores the height of the device's own status bar.</summary>
public class kx_UiPanelUpper : Component
{
    public static float CommonStatusBarSizeY = 40;

    public float StatusBarSizeY = 40;
}
