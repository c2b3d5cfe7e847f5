namespace Velmira;

/// <summary>What the last content build made of a bundle.</summary>
public class BundleBuildState
{
    public string bundleName = "";
    public int version = -1;
    public uint crc;

    /// <summary>In bytes.</summary>
    public long size = -1;
}
