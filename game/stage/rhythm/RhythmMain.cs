namespace Velmira;

/// <summary>The song that a team sings after a stage in which the hall grew hot enough.</summary>
public class RhythmMain : Component
{
    /// <summary>The song of the stage that is being played.</summary>
    public static int MusicIdx = 1;
}
