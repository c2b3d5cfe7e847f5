namespace Velmira;

/// <summary>The missions.</summary>
public class MissionPanelMain : Component
{
    /// <inheritdoc cref="NewsMain.FromTitle"/>
    public static bool FromTitle;
}
