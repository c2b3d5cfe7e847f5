namespace Velmira;

/// <summary>The three idols on the stage. Erased pieces charge them; a full one fires her skill when she is tapped.</summary>
public class PazzleCharaDeck : Component
{
    public const float CHARGE_MAX = 100;

    public SceneObject[] ObjectDeckArray = [];

    /// <summary>Shown while the skill of a member is at work.</summary>
    public SceneObject[] ObjActiveSkillArray = [];

    public Label[] LabelSkillArray = [];
    public Sprite[] SpriteCharmBgArray = [];
    public SceneObject RootBg, RootBgFever, RootBgFeverEarly;
    public SceneObject[] FeverOffArray = [];

    /// <summary>For each erased piece.</summary>
    public float AddChargeBase = 1.5f;

    /// <summary>The most that one erase adds to a member, before her own rate.</summary>
    public float AddChargeLimit = 30;

    /// <summary>Stage dramas fired on this stage.</summary>
    public int MakingCount { get; private set; }

    public void EraseBlockAddCharge(int cnt, PazzleBlock.BlockType type, bool is_fever)
    {
    }

    public void AddCharge(int num, float val)
    {
    }

    /// <summary>To every member.</summary>
    public void AddCharge(float val)
    {
    }

    /// <summary>To the member with the least.</summary>
    public void AddChargeMin(float val)
    {
    }

    /// <summary>The first of the members with the least charge.</summary>
    public int GetChargeMinNum() => 0;

    public bool CheckChargeFull(int num) => false;

    /// <summary>Shows whether the member's skill is ready.</summary>
    public bool SetChargeButton(int num) => false;

    public void PushDeckChara(SceneObject button)
    {
    }

    /// <summary>The stage-drama piece on the board was tapped.</summary>
    public void PushMaking()
    {
    }

    public void ResetCharge(int num, PazzleSkill.SkillType type)
    {
    }

    public void SetSkillActive(int num, bool active)
    {
    }

    public void DisableSkill0() => SetSkillActive(0, false);

    public void DisableSkill1() => SetSkillActive(1, false);

    public void DisableSkill2() => SetSkillActive(2, false);

    /// <summary>What the team adds to the score of a character's pieces, in percent.</summary>
    public int GetCharaBonusRate(int chara_type) => 0;

    public void SetBgActive(bool is_fever)
    {
    }

    public Texture GetWholeTexture(int idx) => null!;

    public PazzleCharaData? GetData(int num) => null;

    public void Release()
    {
    }
}
