namespace Velmira;

/// <summary>Web pages about a gacha: its drop rates and its details.</summary>
public class GachaMenuWebView : WebPagePanel
{
    GachaMenuMain Main;

    protected override float CloseDelay => TapDelay.Long;

    protected override void OnCreate()
    {
        base.OnCreate();
        Main = Get<GachaMenuMain>();
    }

    /// <summary>Opens a page about the gacha whose banner was tapped.</summary>
    public void OnHud(GachaMenuMain.ModeT page)
    {
        Main.SetPage(page);
        string path = page == GachaMenuMain.ModeT.Content ? "/information/gacha_ratio?gachaId=" : "/information/gacha_detail?gachaId=";
        OpenPage(vosk.Web.GetBaseUrl() + path + Main.Groups[Main.SelectBanner][0].id);
    }

    protected override void OnPageClosed() => Main.OnHud();
}
