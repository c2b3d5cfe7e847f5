namespace Velmira;

/// <summary>The rules of one stage.</summary>
public class PazzleMissionData
{
    public int GameSec;

    /// <summary>Character numbers of the pieces.</summary>
    public int[] CharaTypeArray = [];

    /// <summary>The score of each rank.</summary>
    public int[] ScoreArray = [];

    /// <summary>What the tension gauge is set up with; it keeps its own steps.</summary>
    public int TensionMax;

    /// <summary>From this tension on the rhythm part follows.</summary>
    public int TensionBonusIn;

    /// <summary>Seconds without an erase after which tension is lost; 0 never.</summary>
    public float TensionDownSec;

    public int TensionDownValue;

    /// <summary>Longest gap in seconds between two erases of a combo.</summary>
    public float TensionComboSec;

    /// <summary>From this combo on an erase adds tension.</summary>
    public int TensionComboAdd;

    /// <summary>From this combo on it adds double; never when it is below <see cref="TensionComboAdd"/>.</summary>
    public int TensionComboBoost;

    public int BlockLineX = 6;
    public int BlockLineY = 5;
    public int BlockTopY = 50;

    public PazzleMissionData Copy() => (PazzleMissionData)MemberwiseClone();
}
