using System.Collections;

namespace Velmira;

/// <summary>For developers: shows one web page.</summary>
public class WebViewTestMain : Component
{
    public WebViewManager WebView;

    /// <summary>Below the web base address.</summary>
    public string URL = "/agreement/Terms_of_Use.html";

    protected override void OnStart()
    {
        WebView.Init();
        StartRoutine(OpenLater());
    }

    IEnumerator OpenLater()
    {
        yield return null;
        WebView.Open(vosk.Web.GetWebBaseUrl() + URL);
    }
}
