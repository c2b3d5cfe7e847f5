namespace Velmira;

/// <summary>An idol's skill or a stage drama.</summary>
public class PazzleSkillData
{
    public string Name = "スキル名";
    public string Desc = "せつめいぶん";

    /// <summary>ID used by cards and teams.</summary>
    public string DataId = "";

    public int Id;
    public PazzleSkill.SkillType Type;

    /// <summary>Parameters of the skill. Their meaning depends on the type.</summary>
    public int[] Param = [0, 0];

    /// <summary>Type of the additional effect.</summary>
    public PazzleSkill.SkillType TypeAdd;

    public int[] ParamAdd = [0, 0];

    /// <summary>If the skill is random, the IDs of the skills to choose from.</summary>
    public string[] IdArray = [];

    /// <summary>Speed at which the skill is charged, in percent.</summary>
    public int ChargeRate = 100;
}
