using System.Collections;

namespace Velmira;

/// <summary>The menu, which opens the less frequently used screens.</summary>
public class MenuMain : ScreenMain
{
    const int GreetingLineId = 16;

    /// <summary>
    /// Whether the greeting has been played since the player last opened the menu from the home screen.
    /// </summary>
    public static bool in_Menu;

    public SceneObject Menues;

    protected override void OnCreate()
    {
        base.OnCreate();
        Common.ShrinkToScreen(UiRoot, Menues);
    }

    protected override void OnStart()
    {
        Bars.Open();
        StartRoutine(StartScene());
    }

    public void OnClickGallery() => Open("Gallery");

    public void OnClickMusic() => Open("SoundCollection");

    public void OnClickFriend() => Open("FriendMenu");

    public void OnClickUserInfo() => Open("UserInfo");

    public void OnClickHowTo() => Open("HowToPlay");

    public void OnClickOption() => Open("Option");

    public void OnClickTakeOver() => Open("TakeOver");

    public void OnClickAgreement() => Open("Agreement");

    public void OnClickInformation()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        ExternalPages.OpenSupportForm(UserPrefs.Instance.User.Profile);
    }

    public void OnClickOfficialSite()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        ExternalPages.OpenOfficialSite();
    }

    public void OnClickTitle()
    {
        if (busy)
            return;

        Common.PlaySe("SE_TAP");
        Exit(static () =>
        {
            kx_uo.GetSound().StopBgm();
            NullScene.MoveNextRootScene("Title");
        });
    }

    public void OnClickBackButton() => PushBackButton();

    IEnumerator StartScene()
    {
        yield return FadeIn();
        if (!in_Menu)
            CommonVoice.PlayNavi(GreetingLineId);
        in_Menu = true;
    }

    void Open(string scene)
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        Exit(() => NullScene.MoveNextScene(scene));
    }
}
