namespace Velmira;

/// <summary>The skills of the puzzle, made from the master data.</summary>
public class PazzleSkill : Component
{
    public static PazzleSkill Instance => kx_uo.GetInstance<PazzleSkill>("Pazzle/PazzleSkillData");

    public void RecvMaster()
    {
    }
}
