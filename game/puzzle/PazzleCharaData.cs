namespace Velmira;

/// <summary>A member of the team that plays the stage.</summary>
public class PazzleCharaData
{
    /// <summary>ID of the player's card.</summary>
    public long Id;

    public int CharaId;

    public string CardId = "";
    public string Name = "";

    /// <summary>ID of her skill in the master data.</summary>
    public string Skill = "";

    /// <summary>Color of the pieces that match her charm.</summary>
    public PazzleBlock.BlockType Charm;

    /// <summary>Her piece bonuses. Pieces of these characters give a higher score when she is in the team.</summary>
    public CharacterFriendData[] Friends = [];

    public int UniquePosX, UniquePosY;
    public float UniqueScaling = 1;

    /// <summary>Position in the team, starting at 0.</summary>
    public int Num;

    /// <summary>Charge of her skill, from 0 to 100. She can use the skill at 100.</summary>
    public float Charge;

    /// <summary>Multiplier for the charge that the idol receives.</summary>
    public float ChargeRate = 1;
}
