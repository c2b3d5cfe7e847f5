namespace Velmira;

/// <summary>A unit of idols that gives a bonus during a fever.</summary>
public class PazzleFeverComboData
{
    public string Id = "";
    public string Name = "";

    /// <summary>Score added for completing the unit.</summary>
    public int Bonus;

    /// <summary>IDs of the characters in the unit.</summary>
    public int[] Pattern = [];

    /// <summary>Whether the unit is used when the player isn't logged in.</summary>
    public bool Active = true;
}
