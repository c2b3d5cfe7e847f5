using net;

namespace Velmira;

/// <summary>The entrance of a stage. What it hands over outlives it: the stage and its result read it.</summary>
public class PazzleEntrance : Component
{
    /// <summary>The stage that was chosen.</summary>
    public static string StoryId = "stg_01_0001";

    /// <summary>The stage belongs to a scenario, which goes on after it.</summary>
    public static bool FromNovel;

    /// <summary>The scenario after a cleared stage, and after a failed one.</summary>
    public static string PazzleClearScenario = "", PazzleNoClearScenario = "";

    /// <summary>What the server promised at the start; null for a stage played without it.</summary>
    public static ResponseStoryPuzzleStart? ServerParam;
}
