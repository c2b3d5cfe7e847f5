namespace Velmira;

/// <summary>Built-in settings of the download manager.</summary>
public class BMUrls
{
    /// <summary>Whether to download from <see cref="output"/> instead of the URL that the server has sent.</summary>
    public bool downloadFromOutput;

    public string output = "";

    /// <summary>Whether to cache the bundle list, so that the game can start offline.</summary>
    public bool offlineCache;
}
