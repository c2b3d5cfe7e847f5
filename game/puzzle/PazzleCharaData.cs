namespace Velmira;

/// <summary>A member of the team that plays the stage.</summary>
public class PazzleCharaData
{
    /// <summary>Unique ID of the card in the player's card box.</summary>
    public long Id;

    public int CharaId;

    public string CardId = "";
    public string Name = "";

    /// <summary>ID of the idol's skill in the master data.</summary>
    public string Skill = "";

    /// <summary>Color of the pieces that match the idol's charm.</summary>
    public PazzleBlock.BlockType Charm;

    /// <summary>The idol's piece bonuses, which raise the score for certain characters' pieces.</summary>
    public CharacterFriendData[] Friends = [];

    public int UniquePosX, UniquePosY;
    public float UniqueScaling = 1;

    /// <summary>Position in the team, starting at 0.</summary>
    public int Num;

    /// <summary>Charge of the idol's skill, from 0 to 100. She can use the skill at 100.</summary>
    public float Charge;

    /// <summary>Multiplier for the charge that the idol receives.</summary>
    public float ChargeRate = 1;
}
