namespace Velmira;

/// <summary>An idol of the team on stage.</summary>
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

    /// <summary>Her piece bonuses: characters whose pieces score more when she is in the team.</summary>
    public CharacterFriendData[] Friends = [];

    public int UniquePosX, UniquePosY;
    public float UniqueScaling = 1;

    /// <summary>Position in the team, starting at 0.</summary>
    public int Num;

    /// <summary>How far her skill is charged, from 0 to 100.</summary>
    public float Charge;

    /// <summary>Multiplier for all charge that she gets.</summary>
    public float ChargeRate = 1;
}
