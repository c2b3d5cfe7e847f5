namespace Velmira;

/// <summary>An idol of the team on the stage.</summary>
public class PazzleCharaData
{
    /// <summary>The owned card.</summary>
    public long Id;

    /// <summary>Character number.</summary>
    public int CharaId;

    public string CardId = "";
    public string Name = "";

    /// <summary>Its id in the table of skills.</summary>
    public string Skill = "";

    /// <summary>The card's charm as the colour of a piece.</summary>
    public PazzleBlock.BlockType Charm;

    /// <summary>The characters whose pieces she makes worth more.</summary>
    public CharacterFriendData[] Friends = [];

    public int UniquePosX, UniquePosY;
    public float UniqueScaling = 1;

    /// <summary>Place in the team, from 0.</summary>
    public int Num;

    /// <summary>0 to 100.</summary>
    public float Charge;

    /// <summary>Multiplies every charge that is added.</summary>
    public float ChargeRate = 1;
}
