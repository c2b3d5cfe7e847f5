namespace Platform;

/// <summary>Shows a web page above all widgets, inside margins in pixels from the edges of the screen.</summary>
public sealed class WebView : Component
{
    public bool Visible { get; set; }

    /// <summary>Called with every message of the page; "ready" once it is laid out.</summary>
    public Action<string> Message { get; set; }

    public void Load(string url)
    {
    }

    public void SetMargins(int left, int top, int right, int bottom)
    {
    }
}
