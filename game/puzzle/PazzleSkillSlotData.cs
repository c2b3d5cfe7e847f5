namespace Velmira;

/// <summary>A skill that can be used on the current stage.</summary>
public class PazzleSkillSlotData
{
    public PazzleSkillData? Data;

    /// <summary>Number of times the skill has been used in this stage.</summary>
    public int UseCount;
}
