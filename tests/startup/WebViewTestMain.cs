using System.Collections;

namespace Velmira.Tests.Startup;

/// <summary>Developer scene that shows a web page.</summary>
public class WebViewTestMain : Component
{
    public WebViewManager WebView;

    /// <summary>Path on the game server, which must be running.</summary>
    public string URL = "/pages/agreement/Terms_of_Use.html";

    protected override void OnStart()
    {
        WebView.Init();
        StartRoutine(OpenNextFrame());
    }

    IEnumerator OpenNextFrame()
    {
        yield return null;
        WebView.Open(Settings.Host + URL);
    }
}
