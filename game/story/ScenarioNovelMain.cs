using System.Collections;
using vosk;

namespace Velmira;

/// <summary>Plays a chapter of a scenario, then goes back to the menu of the scenarios.</summary>
public class ScenarioNovelMain : ScreenBase
{
    /// <summary>A stage that belongs to a scenario is over; the scenario goes on.</summary>
    public static bool FromPazzle;

    /// <summary>Where it goes on; a label that does not exist for nowhere.</summary>
    public static string FromPazzleScenario = "";

    /// <summary>Plays one script of the content beside the program, for writers. Idols, who come by download, are not seen.</summary>
    public bool DebugPlay;

    public string DebugPlayScenario = "";

    public NovelEngine NovelEngine;
    public NovelStarter NovelStarter;
    public NovelConfig NovelConfig;
    public AudioListener NovelAudioListener;

    bool sceneExit = true;
    bool skipExec;

    static UserData User => UserPrefs.Instance.User;

    public void OnClickSkipButton()
    {
        if (sceneExit)
            return;
        sceneExit = skipExec = true;
        Common.PlaySe("SE_OK");
    }

    protected override void OnCreate()
    {
        NovelStarter.HasLoadFailed = false;
        NovelStarter.UseLocalFiles = NovelAudioListener.Enabled = DebugPlay;
        NovelStarter.StartLabel = DebugPlay ? DebugPlayScenario
            : FromPazzle ? FromPazzleScenario
            : ScenarioMain.SelectMasterChapter?.text_path ?? "";
        FromPazzle = false;
        string baseUrl = Web.GetScenarioBaseUrl();
        NovelStarter.BaseUrl = $"{baseUrl}{(baseUrl.EndsWith('/') ? "" : "/")}{User.ScenarioVersion}/";
        if (Logined.Instance.IsLogined)
        {
            SetVolume();
            // "|" would break the line.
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

    void SetVolume()
    {
        NovelConfig.BgmVolume = NovelConfig.AmbienceVolume = User.BGMVolume / 5f;
        NovelConfig.SeVolume = User.SEVolume / 5f;
        NovelConfig.VoiceVolume = User.VoiceVolume == 0 ? 0 : (User.VoiceVolume + 2) / 5f;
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
        yield return MarkChapterAsRead();
        if (!kx_uo.IsFadeDraw())
            yield return ScreenMain.FadeToBlack();
        ScenarioMain.MoveFromNovel = true;
        NullScene.MoveNextRootScene("ScenarioSelect");
    }

    /// <summary>Tells the server before the screen goes dark: whoever leaves the game then has read the chapter.</summary>
    static IEnumerator MarkChapterAsRead()
    {
        if (User.ChapterInfo.Find(static info => info.chapterId == ScenarioMain.SelectMasterChapter?.id) is not { state: not net.ChapterState.Read } chapter)
            yield break;
        // A story without a page has never uncovered the screen, which would hide what the player is asked when the line is down.
        if (kx_uo.IsFadeDraw())
            yield return ScreenMain.FadeFromBlack();
        yield return UserPrefs.Instance.CallWebAPIChapterState(chapter.chapterId);
    }

    static IEnumerator NovelLoadErr()
    {
        yield return ScreenMain.FadeFromBlack();
        var master = WebMasterData.Instance;
        yield return NoticeDialog.Show(master.GetMessage(MessageId.ConnectionErrorTitle),
            $"通信に失敗しました。\n通信エラーコード：【{SystemErrorCode.NOVEL_NETWORK_ERROR}】\nサーバーエラーコード：【0】\n{master.GetMessage(MessageId.TryAgain)}");
        NullScene.MoveNextRootScene("CoLogo");
    }
}
