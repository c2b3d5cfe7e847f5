namespace Velmira;

/// <summary>A draw, from the turning wardrobes to the last card.</summary>
public class SceneGachaChara : Component
{
    // What to draw; set before the scene is entered.

    /// <summary>A tab of the menu: <see cref="GachaMenuMain.ModeT"/> 0 to 2.</summary>
    public static int GachaMode;
    public static string GachaId = "";
    public static int GachaCnt = 11;
}
