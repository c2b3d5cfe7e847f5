namespace net;

/// <summary>Values of <c>type_id</c> in the tables of skills and stage dramas.</summary>
public static class SkillTypeId
{
    /// <summary>The last type of idol skill. All types after it are stage dramas.</summary>
    public const int LastIdolSkill = 16;
}
