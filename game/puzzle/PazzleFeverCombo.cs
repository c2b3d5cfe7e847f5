namespace Velmira;

/// <summary>Watches in a fever whose pieces are tapped one after the other, and rewards the units that come together.</summary>
public class PazzleFeverCombo : Component
{
    public SceneObject Root;
    public AnimPlayer AnimSuccess;

    /// <summary>Names pop up in them by turns; all have the same number of labels.</summary>
    public AnimPlayer[] AnimTelopArray = [];

    public Label LabelScoreAdd;
    public SceneObject RootSpriteChara;
    public SceneObject[] RootStepArray = [];
    public Sprite[] SpriteCharaArray = [];

    /// <summary>The units of play without login.</summary>
    public PazzleFeverComboData[] DebugComboArray = [];

    public float CharaDistance = 50;
    public int NameTelopFontSize = 30, CombTelopFontSize = 38;

    public void SetActive(bool active)
    {
    }

    public bool IsActive() => false;

    /// <summary>A piece was tapped. The result is always 0.</summary>
    public int EntryBlock(PazzleBlock block) => 0;
}
