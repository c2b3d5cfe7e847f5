namespace Velmira;

/// <summary>One skill of an idol, or one stage drama.</summary>
public class PazzleSkillData
{
    public string Name = "スキル名";
    public string Desc = "せつめいぶん";

    /// <summary>The id by which cards and teams name it.</summary>
    public string DataId = "";

    public int Id;
    public PazzleSkill.SkillType Type;

    /// <summary>What they mean depends on the type.</summary>
    public int[] Param = [0, 0];

    /// <summary>The second effect.</summary>
    public PazzleSkill.SkillType TypeAdd;

    public int[] ParamAdd = [0, 0];

    /// <summary>The skills among which a random skill chooses.</summary>
    public string[] IdArray = [];

    /// <summary>Speed of the charge gauge in percent.</summary>
    public int ChargeRate = 100;
}
