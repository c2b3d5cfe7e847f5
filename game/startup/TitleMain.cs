using System.Collections;
using net;

namespace Velmira;

/// <summary>The title screen. A tap continues the game where the player left off.</summary>
public class TitleMain : CacheClearMain
{
    const int GreetingLineId = 4;

    /// <summary>How many times the title has been opened since the logos were last shown.</summary>
    public static int EnterCnt;

    public Picture Bg;
    public Picture TitleLogo;
    public Picture Chara1;
    public Picture Chara2;
    public Picture Chara3;
    public Picture StartLogo;

    // Buttons that clear the cache and transfer an account.
    public Picture ButtonTexture1;

    public Picture ButtonTexture2;

    public Label AppliVersion;
    public SceneObject UserID_Obj;
    public Label ID_Label;
    public Label UserID;
    public Label Copyright;

    public Label Cach_Title;
    public Label Message1;
    public Label Message2;
    public Label Cach_Title2;
    public Label Message3;

    /// <summary>Delay between the start of the greeting and the music, in seconds.</summary>
    public float BGMTiming;

    protected override void OnCreate()
    {
        StretchAnchors();
        AppliVersion.Text = "Ver." + Device.AppVersion;
        UserID_Obj.SetActive(Logined.Instance.IsLogined);
        UserID.Text = UserPrefs.Instance.User.Profile.userCode ?? "";
    }

    protected override void OnStart()
    {
        Resources.Collect();
        Dialog.SetActive(false);
        Dialog2.SetActive(false);
        EnterCnt++;
        HomeMain.InHomeDone = false;

        Bars.SetExitCallback(null);
        if (Logined.Instance.IsOutdated)
            Restart();
        else
            StartRoutine(StartScene());
    }

    protected override void OnFrame()
    {
        if (Settings.Developer && DeveloperGui.Button(new Rect(448, 227, 192, 57), "ホーム", Common.GetScreenFontSize(28)))
        {
            busy = true;
            NullScene.MoveNextRootScene("Home");
        }

        if (busy || !IsScreenTapped)
            return;

        Common.PlaySe("SE_OK");
        busy = true;
        if (Logined.Instance.IsOutdated)
        {
            Restart();
            return;
        }

        NullScene.MoveNextRootScene(GetNextScene());
        // Start a short fade-out. Otherwise, the scene change would start a longer one.
        kx_uo.GetFade().Fade(QuickFadeFrames);
    }

    public void PushTakeOver()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        busy = true;
        NullScene.MoveNextScene("Inherit");
    }

    protected override void ReloadData() => NullScene.MoveNextRootScene("BundleLoading");

    static string GetNextScene()
    {
        if (!Logined.Instance.IsLogined)
            return "UserPolicy";
        if (UserPrefs.Instance.User.Profile.stepId >= Tutorial.StepCount)
            return "LoginBonus";
        return CharacterData.Instance.GetCharaCount() == 0 ? "TutorialCharaSelect" : "TutorialMenu";
    }

    /// <summary>Logs in again without an error message.</summary>
    static void Restart()
    {
        kx_uo.GetSound().StopBgm();
        NullScene.MoveNextRootScene("CoLogo");
    }

    IEnumerator StartScene()
    {
        SetMessages();
        SetTextures();
        BGMTiming = GameConfig.GetFloat("title_bgm_timing", BGMTiming);

        kx_uo.GetFade().FadeIn(QuickFadeFrames);
        while (kx_uo.IsFade())
            yield return null;

        if (!kx_uo.GetSound().IsBgmPlay())
        {
            CommonVoice.PlayNavi(GreetingLineId);
            yield return Wait.Seconds(BGMTiming);
        }

        Common.PlayBgm("MENU");
        busy = false;
    }

    void SetMessages()
    {
        SetMessage(Message1, MessageId.ConfirmClearCache);
        SetMessage(Message2, MessageId.ClearCacheHint);
        SetMessage(Message3, MessageId.CacheCleared);
        SetMessage(ID_Label, MessageId.UserId);
        SetMessage(Cach_Title, MessageId.ClearCache);
        SetMessage(Cach_Title2, MessageId.ClearCache);
        SetMessage(Copyright, MessageId.Copyright);
    }

    void SetTextures()
    {
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        Common.SetTexture(TitleLogo, CommonResourceLoad.LoadTextureTitle("TTL_info_logo"));
        Common.SetTexture(Chara1, CommonResourceLoad.LoadTextureTitle("TTL_info_chara00"));
        Common.SetTexture(Chara2, CommonResourceLoad.LoadTextureTitle("TTL_info_chara01"));
        Common.SetTexture(Chara3, CommonResourceLoad.LoadTextureTitle("TTL_info_chara02"));
        Common.SetTexture(StartLogo, CommonResourceLoad.LoadTextureTitle("TTL_info_start"));
        Common.SetTexture(ButtonTexture1, CommonResourceLoad.LoadTextureTitle("CMN_btn_cacheclear"));
        Common.SetTexture(ButtonTexture2, CommonResourceLoad.LoadTextureTitle("CMN_btn_datatransfer"));
    }
}
