namespace Velmira;

/// <summary>A line that every character speaks in an own voice.</summary>
public class kx_SoundAssetData
{
    /// <summary>Beginning of the name by which the game asks for it.</summary>
    public string Name = "";

    /// <summary>Number of the line in the names of the voice files.</summary>
    public int Id;
}
