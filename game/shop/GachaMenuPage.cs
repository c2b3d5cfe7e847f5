namespace Velmira;

/// <summary>Base class for the dialog pages of the gacha menu. They are all components of the same object.</summary>
public abstract class GachaMenuPage : SingleTapScreen
{
    public SceneObject[] AnchorObj = [];

    protected GachaMenuMain Main { get; private set; }

    protected abstract SceneObject Root { get; }

    public void SetActive(bool active) => Root.SetActive(active);

    protected override void OnCreate()
    {
        Main = Get<GachaMenuMain>();
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(Root.Get<UiRoot>(), anchor);
    }

    protected void Open(GachaMenuMain.ModeT mode)
    {
        Main.SetPage(mode);
        Bars.Close();
        Touched = false;
    }

    protected void ReturnToMenu(string sound) => HandleTap(sound, TapDelay.Long, Main.OnHud);

    protected void GoToShop() => HandleTap("SE_OK", TapDelay.Long, static () => NullScene.MoveNextRootScene("Shop"));
}
