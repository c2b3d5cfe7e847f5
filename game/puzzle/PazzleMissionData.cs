namespace Velmira;

/// <summary>Rules of a stage.</summary>
public class PazzleMissionData
{
    public int GameSec;

    /// <summary>IDs of the characters whose pieces appear in the stage.</summary>
    public int[] CharaTypeArray = [];

    /// <summary>Minimum score for each rank.</summary>
    public int[] ScoreArray = [];

    /// <summary>Ignored. The gauge always has <see cref="PazzleTensionGauge.MeterMax"/> steps.</summary>
    public int TensionMax;

    /// <summary>Tension needed for the rhythm game.</summary>
    public int TensionBonusIn;

    /// <summary>Time without a chain before tension drops, in seconds. 0 if it never drops.</summary>
    public float TensionDownSec;

    public int TensionDownValue;

    /// <summary>Maximum time between two chains of a combo, in seconds.</summary>
    public float TensionComboSec;

    /// <summary>Minimum combo count at which chains add tension.</summary>
    public int TensionComboAdd;

    /// <summary>
    /// Minimum combo count at which chains add double tension. Ignored if it is less than
    /// <see cref="TensionComboAdd"/>.
    /// </summary>
    public int TensionComboBoost;

    public int BlockLineX = 6;
    public int BlockLineY = 5;
    public int BlockTopY = 50;

    public PazzleMissionData Copy() => (PazzleMissionData)MemberwiseClone();
}
