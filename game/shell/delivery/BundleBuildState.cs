namespace Velmira;

/// <summary>Version, checksum and size of a bundle.</summary>
public class BundleBuildState
{
    public string bundleName = "";
    public int version = -1;
    public uint crc;

    /// <summary>Size in bytes.</summary>
    public long size = -1;
}
