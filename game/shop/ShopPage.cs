namespace Velmira;

/// <summary>
/// Base class for the pages of the shop. They are all components of the same object, and only one is shown at a time.
/// </summary>
public abstract class ShopPage : SingleTapScreen
{
    public SceneObject[] AnchorObj = [];

    protected ShopMain Main { get; private set; }

    protected ShopData Data => Main.Data;

    protected abstract SceneObject Root { get; }

    public virtual void SetActive(bool active) => Root.SetActive(active);

    protected override void OnCreate()
    {
        Main = Get<ShopMain>();
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(Main.UiRoot, anchor);
    }

    /// <summary>Shows the page without the header and footer.</summary>
    protected void Open(ShopMain.ModeT mode)
    {
        Main.SetPage(mode);
        Bars.Close();
        Touched = false;
    }

    protected void ReturnToMenu(string sound, float delay = TapDelay.Long) => HandleTap(sound, delay, Main.OnHud);

    protected void OpenWebView(ShopMain.ModeT page, float delay) => HandleTap("SE_TAP", delay, () => Main.WebView.OnHud(page));
}
