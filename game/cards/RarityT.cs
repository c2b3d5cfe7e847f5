namespace Velmira;

public enum RarityT
{
    None, N, R, SR, PR, PPR, MR, SPPR, UPPR, GOD,
}
