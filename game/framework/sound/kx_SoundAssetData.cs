namespace Velmira;

/// <summary>A line that every character speaks in their own voice.</summary>
public class kx_SoundAssetData
{
    /// <summary>Prefix of the name under which the game plays the line.</summary>
    public string Name = "";

    /// <summary>Line number used in the names of the voice files.</summary>
    public int Id;
}
