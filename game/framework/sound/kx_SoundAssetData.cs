namespace Velmira;

/// <summary>A line that every character speaks in their own voice.</summary>
public class kx_SoundAssetData
{
    /// <summary>Start of the name under which the game plays the line.</summary>
    public string Name = "";

    /// <summary>Number of the line in the file names of the voices.</summary>
    public int Id;
}
