namespace Velmira;

/// <summary>The entrance of a stage.</summary>
public class PazzleEntrance : Component
{
    /// <summary>The stage that was chosen.</summary>
    public static string StoryId = "";
}
