namespace Velmira;

/// <summary>The legal pages of the shop.</summary>
public class ShopWebView : WebPagePanel
{
    public string SettlementURL = "/agreement/Act_on_settlement.html";
    public string SpecifiedURL = "/agreement/Act_on_Specified_Commercial_Transactions.html";
    public string UserPolicyURL = "/agreement/Terms_of_Use.html";

    ShopMain Main;
    ShopMain.ModeT RetMode;

    protected override float CloseDelay => TapDelay.Normal;

    protected override void OnCreate()
    {
        base.OnCreate();
        Main = Get<ShopMain>();
    }

    public void OnHud(ShopMain.ModeT page)
    {
        RetMode = Main.Mode;
        Main.SetPage(page);

        string path = page switch
        {
            ShopMain.ModeT.UserPolicy => UserPolicyURL,
            ShopMain.ModeT.Specified => SpecifiedURL,
            _ => SettlementURL,
        };
        OpenPage(vosk.Web.GetWebBaseUrl() + path);
    }

    protected override void OnPageClosed() => Main.ReturnTo(RetMode);
}
