using System.Collections;

namespace Velmira.Tests.Startup;

/// <summary>For developers: shows one web page.</summary>
public class WebViewTestMain : Component
{
    public WebViewManager WebView;

    /// <summary>On the game server, which must run.</summary>
    public string URL = "/pages/agreement/Terms_of_Use.html";

    protected override void OnStart()
    {
        WebView.Init();
        StartRoutine(OpenLater());
    }

    IEnumerator OpenLater()
    {
        yield return null;
        WebView.Open(Settings.Host + URL);
    }
}
