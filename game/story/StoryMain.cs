namespace Velmira;

/// <summary>The story screen. What others leave here decides how it opens.</summary>
public class StoryMain : Component
{
    public static bool FromHomeEvent;
    public static string FromHomeEventId = "";
    public static bool FromScenarioSelect;
    public static bool ReturnPazzleEntrance;
    public static bool ReturnPazzle;

    /// <summary>The navigator has greeted since the screen was entered through its tab.</summary>
    public static bool OnceInStory;
}
