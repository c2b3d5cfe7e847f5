namespace Velmira;

/// <summary>The sheet of the stage, the first panel of the entrance.</summary>
public class PazzleEntranceStage : Component
{
    /// <summary>The player's best score before the play.</summary>
    public static int CurrentlyHighScore;
}
