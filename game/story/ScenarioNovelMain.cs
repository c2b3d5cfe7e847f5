using System.Collections;
using vosk;

namespace Velmira;

/// <summary>Plays a chapter of a scenario and returns to the scenario menu.</summary>
public class ScenarioNovelMain : ScreenBase
{
    /// <summary>Whether the player has just played a stage, after which the story continues.</summary>
    public static bool FromPazzle;

    /// <summary>Label at which the story continues after the stage. If it doesn't exist, the story ends.</summary>
    public static string FromPazzleScenario = "";

    /// <summary>
    /// For scenario writers: plays <see cref="DebugPlayScenario"/> from the local content. Idols aren't shown, since
    /// their images have to be downloaded.
    /// </summary>
    public bool DebugPlay;

    public string DebugPlayScenario = "";

    public NovelEngine NovelEngine;
    public NovelStarter NovelStarter;
    public NovelConfig NovelConfig;
    public AudioListener NovelAudioListener;

    /// <summary>Whether the skip button is ignored because the story isn't running.</summary>
    bool sceneExit = true;

    /// <summary>Whether the player has skipped the story.</summary>
    bool skipExec;

    static UserData User => UserPrefs.Instance.User;

    public void OnClickSkipButton()
    {
        if (sceneExit)
            return;
        sceneExit = true;
        skipExec = true;
        Common.PlaySe("SE_OK");
    }

    protected override void OnCreate()
    {
        NovelStarter.HasLoadFailed = false;
        NovelStarter.UseLocalFiles = DebugPlay;
        NovelAudioListener.Enabled = DebugPlay;

        NovelStarter.StartLabel = GetStartLabel(isAfterStage: FromPazzle);
        NovelEngine.RemovePostponedEnding(NovelStarter.StartLabel);
        FromPazzle = false;

        string baseUrl = Web.GetScenarioBaseUrl();
        if (!baseUrl.EndsWith('/'))
            baseUrl += "/";
        NovelStarter.BaseUrl = $"{baseUrl}{User.ScenarioVersion}/";

        if (Logined.Instance.IsLogined)
        {
            SetVolume();

            // In scripts, "|" is a line break. Replace it with the similar full-width character.
            NovelEngine.SetVariable("user_name", (User.Profile.name ?? "").Replace('|', '｜'));
        }
    }

    protected override void OnStart()
    {
        CommonLoading.Instance.Open(CommonLoading.ScreenType.DATA_COMMUNICATION);
        ScenarioMain.GoPazzleStageId = ScenarioMain.GoPazzleClearScenario = ScenarioMain.GoPazzleNoClearScenario = "";
        NovelEngine.Sound.SetVolume(NovelConfig);
        StartRoutine(NovelExec());
    }

    string GetStartLabel(bool isAfterStage)
    {
        if (DebugPlay)
            return DebugPlayScenario;
        if (isAfterStage)
            return FromPazzleScenario;
        return ScenarioMain.SelectMasterChapter?.text_path ?? "";
    }

    /// <summary>Applies the player's volume settings, which range from 0 to 5. Voices are two steps louder.</summary>
    void SetVolume()
    {
        const float MaxSetting = UserData.MaxVolume;
        const int VoiceBoost = 2;

        NovelConfig.BgmVolume = User.BGMVolume / MaxSetting;
        NovelConfig.AmbienceVolume = User.BGMVolume / MaxSetting;
        NovelConfig.SeVolume = User.SEVolume / MaxSetting;
        NovelConfig.VoiceVolume = User.VoiceVolume == 0 ? 0 : (User.VoiceVolume + VoiceBoost) / MaxSetting;
    }

    IEnumerator NovelExec()
    {
        while (!NovelEngine.HasShownPage && !NovelEngine.IsEnded && !NovelStarter.HasLoadFailed)
            yield return null;
        CommonLoading.Instance.Close(CommonLoading.ScreenType.DATA_COMMUNICATION);

        if (NovelStarter.HasLoadFailed)
        {
            yield return NovelLoadErr();
            yield break;
        }

        if (NovelEngine.HasShownPage)
        {
            yield return ScreenMain.FadeFromBlack();
            sceneExit = false;
            while (!NovelEngine.IsEnded && !skipExec)
                yield return null;
            sceneExit = true;
            NovelEngine.EndScenario();
        }

        // Do this before the fade-out, in case the player quits during it.
        yield return MarkChapterAsRead();
        if (!kx_uo.IsFadeDraw())
            yield return ScreenMain.FadeToBlack();

        ScenarioMain.MoveFromNovel = true;
        NullScene.MoveNextRootScene("ScenarioSelect");
    }

    /// <summary>Tells the server that the chapter has been read.</summary>
    static IEnumerator MarkChapterAsRead()
    {
        var chapter = User.ChapterInfo.Find(static info => info.chapterId == ScenarioMain.SelectMasterChapter?.id);
        if (chapter == null || chapter.state == net.ChapterState.Read)
            yield break;

        // If the story contained no text, the screen is still black. Fade in, so that connection errors are visible.
        if (kx_uo.IsFadeDraw())
            yield return ScreenMain.FadeFromBlack();
        yield return UserPrefs.Instance.CallWebAPIChapterState(chapter.chapterId);
    }

    static IEnumerator NovelLoadErr()
    {
        yield return ScreenMain.FadeFromBlack();
        var master = WebMasterData.Instance;
        var info = new CommonDialog.Info(master.GetMessage(MessageId.ConnectionErrorTitle),
            $"通信に失敗しました。\n通信エラーコード：【{SystemErrorCode.NOVEL_NETWORK_ERROR}】\nサーバーエラーコード：【0】\n{master.GetMessage(MessageId.TryAgain)}")
        {
            RequiresButton = true,
        };

        yield return NoticeDialog.Show(info);
        NullScene.MoveNextRootScene("CoLogo");
    }
}
