namespace Velmira;

/// <summary>An idol of the team on the stage.</summary>
public class PazzleCharaData
{
    public string CardId = "";

    /// <summary>The card's charm as the colour of a piece.</summary>
    public PazzleBlock.BlockType Charm;

    public int UniquePosY;
    public float UniqueScaling = 1;

    /// <summary>Place in the team, from 0.</summary>
    public int Num;

    /// <summary>0 to 100.</summary>
    public float Charge;

    /// <summary>Multiplies every charge that is added.</summary>
    public float ChargeRate = 1;
}
