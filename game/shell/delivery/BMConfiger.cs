namespace Velmira;

/// <summary>Download settings, delivered with the bundle list.</summary>
public class BMConfiger
{
    public string bundleSuffix = "assetBundle";
    public bool useCache = true;
    public bool useCRC;

    /// <summary>Maximum number of parallel downloads.</summary>
    public int downloadThreadsCount = 1;

    /// <summary>Number of retries after a failed download.</summary>
    public int downloadRetryTime = 2;
}
