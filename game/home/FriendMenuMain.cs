namespace Velmira;

/// <summary>Menu that opens the friend lists and the friend search.</summary>
public class FriendMenuMain : ScreenMain
{
    public Grid BannerGrid;
    public UiCamera ViewCamera;

    public void OnClickGoodbye() => OpenList(FriendMain.ExecModeT.Goodbye);

    public void OnClickPetition() => OpenList(FriendMain.ExecModeT.Petition);

    public void OnClickRequest() => OpenList(FriendMain.ExecModeT.Request);

    public void OnClickSearch()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        Exit(static () => NullScene.MoveNextScene("FriendSearch"));
    }

    public void OnClickBackButton() => PushBackButton();

    protected override void OnStart()
    {
        Bars.Open();
        ScrollViewGrid.InitView(BannerGrid, ViewCamera);
        StartRoutine(FadeIn());
    }

    void OpenList(FriendMain.ExecModeT mode)
    {
        if (busy)
            return;

        Common.PlaySe("SE_TAP");
        Exit(() =>
        {
            FriendMain.ExecMode = mode;
            NullScene.MoveNextScene("FriendSelect");
        });
    }
}
