namespace Velmira;

/// <summary>A skill that the team brings to the stage.</summary>
public class PazzleSkillSlotData
{
    public PazzleSkillData? Data;

    /// <summary>Times fired on this stage.</summary>
    public int UseCount;
}
