namespace Velmira;

/// <summary>How the bundles are to be fetched.</summary>
public class BMConfiger
{
    public bool compress = true;
    public bool deterministicBundle;
    public string bundleSuffix = "assetBundle";
    public string buildOutputPath = "";
    public bool useCache = true;
    public bool useCRC;

    /// <summary>The most transfers at one time.</summary>
    public int downloadThreadsCount = 1;

    /// <summary>Further attempts after a failed one.</summary>
    public int downloadRetryTime = 2;

    public int bmVersion;
}
