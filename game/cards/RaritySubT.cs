namespace Velmira;

/// <summary>The rarities with their steps: normal, plus and double plus.</summary>
public enum RaritySubT
{
    None,
    N, N_P, N_PP,
    R, R_P, R_PP,
    SR, SR_P, SR_PP,
    PR, PR_P, PR_PP,
    PPR, PPR_P, PPR_PP,
    MR, MR_P, MR_PP,
    SPPR, SPPR_P, SPPR_PP,
    UPPR, UPPR_P, UPPR_PP,
    GOD, GOD_P, GOD_PP,
}
