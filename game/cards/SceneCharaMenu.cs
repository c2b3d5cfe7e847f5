namespace Velmira;

/// <summary>The idol menu.</summary>
public class SceneCharaMenu : Component
{
    /// <summary>The navigator has greeted since the screen was entered through its tab.</summary>
    public static bool in_Team;
}
