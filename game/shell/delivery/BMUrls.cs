namespace Velmira;

/// <summary>The built-in settings of the download queue.</summary>
public class BMUrls
{
    /// <summary>Fetches from <see cref="output"/> instead of the address that the start-up found.</summary>
    public bool downloadFromOutput;

    public string output = "";

    /// <summary>Keeps the last bundle list, so that the game starts without a content host.</summary>
    public bool offlineCache;
}
