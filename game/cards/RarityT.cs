namespace Velmira;

/// <summary>The rarity class of a card.</summary>
public enum RarityT
{
    None, N, R, SR, PR, PPR, MR, SPPR, UPPR, GOD,
}
