namespace Velmira;

/// <summary>Tells how much room a device's own status bar takes.</summary>
public class kx_UiPanelUpper : Component
{
    public static float CommonStatusBarSizeY = 40;

    public float StatusBarSizeY = 40;
}
