namespace Velmira;

/// <summary>How the bundles are to be fetched.</summary>
public class BMConfiger
{
    public string bundleSuffix = "assetBundle";
    public bool useCache = true;
    public bool useCRC;

    /// <summary>The most transfers at one time.</summary>
    public int downloadThreadsCount = 1;

    /// <summary>Further attempts after a failed one.</summary>
    public int downloadRetryTime = 2;
}
