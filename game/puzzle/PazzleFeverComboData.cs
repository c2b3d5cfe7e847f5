namespace Velmira;

/// <summary>A unit of idols that can be tapped together in a fever.</summary>
public class PazzleFeverComboData
{
    public string Id = "";
    public string Name = "";

    /// <summary>Added to the score.</summary>
    public int Bonus;

    /// <summary>The characters' numbers.</summary>
    public int[] Pattern = [];

    /// <summary>Whether it counts in play without login.</summary>
    public bool Active = true;
}
