using net;

namespace Velmira;

/// <summary>Runs a stage from the opening curtain to the hand-over to the result.</summary>
public partial class PazzleManager : Component
{
    /// <summary>The stage being played.</summary>
    public static string StoryId = "stg_01_0001";

    /// <summary>The skill items chosen at the entrance.</summary>
    public static List<string> SkillItem = [];

    /// <summary>Most note pieces on the board at once.</summary>
    public int BombMax = 4;

    public int DefaultBlockLineX = 5, DefaultBlockLineY = 5;

    /// <summary>Fewest pieces that a trace erases.</summary>
    public int DefaultBlockEraseMin = 2;

    /// <summary>From this length on a chain leaves a note piece.</summary>
    public int DefaultBlockEraseOnpu = 5;

    public int DefaultLimitTime = 60;
    public int DefaultFeverTime = 10;
    public string BgmName = "PAZ_NORMAL";

    public SceneObject MaskNormal, MaskXmas, RootResult, RootSetup;
    public TextInput LabelSetupBlockX, LabelSetupBlockY;

    /// <summary>The stage's row of the master data; null for a stage that has none.</summary>
    public MasterStage? MasterStage { get; private set; }

    public void StartPazzle()
    {
    }

    public void FinishGame()
    {
    }

    public void StartResult()
    {
    }

    public void StartBonusScene()
    {
    }

    public void Release()
    {
    }

    public void PushPause()
    {
    }

    public void PushBack()
    {
    }
}
