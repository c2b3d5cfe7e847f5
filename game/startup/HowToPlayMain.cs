using net;

namespace Velmira;

/// <summary>The screen with the help pages.</summary>
public class HowToPlayMain : PageMain
{
    public SceneObject GridObj;
    public Grid BannerGrid;
    public UiCamera ViewCamera;

    /// <summary>Frame and close button, shown while a page is open.</summary>
    public SceneObject Dialog;

    protected override void OnCreate()
    {
        base.OnCreate();
        List<MasterHelp> allPages = WebMasterData.Instance.Master?.masterHelp ?? [];
        List<MasterHelp> pages = [.. allPages.Where(static page => page.IsInUse)
            .OrderByDescending(static page => page.display_order)];
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, pages, static (HelpRow row, MasterHelp page) => row.Show(page));
    }

    protected override void OnStart()
    {
        SetPageVisible(false);
        WebView.Init();
        Bars.Open();
        StartRoutine(FadeIn());
    }

    protected override void OnFrame()
    {
        if (WebView.ErrorDialogClicked)
            WebView.Init();
    }

    public void PushBanner(HelpRow row) => OpenPage(row.Page);

    public void PushClose() => ClosePage();

    public override void PushBackButton()
    {
        if (!busy)
            WebView.Close();
        base.PushBackButton();
    }

    protected override void SetPageVisible(bool on)
    {
        base.SetPageVisible(on);
        GridObj.SetActive(!on);
        Dialog.SetActive(on);
        Bars.SetButtonEnable(!on);
    }
}
