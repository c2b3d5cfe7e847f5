namespace Velmira;

/// <summary>The menu of the scenarios. What others leave here decides how it opens.</summary>
public class ScenarioMain : Component
{
    public static bool MoveFromHome;

    /// <summary>Opens the scenario of <see cref="FromStoryScenarioId"/>.</summary>
    public static bool MoveFromStory;

    public static string FromStoryScenarioId = "";
}
