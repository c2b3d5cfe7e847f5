namespace Velmira;

/// <summary>Plays the chapters of the scenarios.</summary>
public class ScenarioNovelMain : Component
{
    /// <summary>A stage that belongs to a scenario is over; the scenario goes on.</summary>
    public static bool FromPazzle;

    /// <summary>The chapter that follows the stage; "" for none.</summary>
    public static string FromPazzleScenario = "";
}
