namespace Velmira;

/// <summary>A spoken line. Each character can have their own recording of it.</summary>
public class kx_SoundAssetData
{
    /// <summary>Prefix of the line's sound names, such as "VO_ERASE_3" in "VO_ERASE_3_1".</summary>
    public string Name = "";

    /// <summary>Number of the line, used in the names of the voice files.</summary>
    public int Id;
}
