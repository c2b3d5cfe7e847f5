using System.Collections;
using net;

namespace Velmira;

/// <summary>The news screen. When the player leaves, it reports to the server which notices were read.</summary>
public class NewsMain : ScreenMain
{
    public enum NextScene
    {
        Back,
        GoHome,
        GoMission,
    }

    const int GreetingLine = 9;

    /// <summary>Whether the screen was opened after the title. If so, the missions are shown next.</summary>
    public static bool FromTitle;

    public SceneObject BannerRoot;

    // The dialog frame and its header. The frame's height depends on the header's position.
    public Sprite Dialog;
    public SceneObject DialogHead;

    public SceneObject OkButton;

    /// <summary>Closes the open notice.</summary>
    public SceneObject BackButton;

    public Grid BannerGrid;
    public UiCamera ViewCamera;

    /// <summary>Sample notices, used if the player isn't logged in.</summary>
    readonly List<NoticeInfo> samples = [.. Enumerable.Range(0, 7).Select(static i =>
        new NoticeInfo { noticeId = i + 1, displayDate = 1464853763 - (i * 1000000), isRead = i == 0 ? 0 : 1 })];

    readonly HashSet<int> readIds = [];
    WebViewManager WebView;

    List<NoticeInfo> Notices => Logined.Instance.IsLogined ? UserPrefs.Instance.User.NoticeInfo : samples;

    protected override void OnCreate()
    {
        float headMargin = (Dialog.Height / 2) - DialogHead.Position.Y;
        // This moves the header to fit the height of the screen. Resize the frame to keep the header's margin.
        base.OnCreate();
        float halfHeight = DialogHead.Position.Y + headMargin;
        Dialog.Height = (int)halfHeight * 2;

        WebView = SceneObject.Find<WebViewManager>();
    }

    protected override void OnStart()
    {
        Common.AddHomeBackground(UiRoot.Self);
        SetPageVisible(false);
        WebView.Init();
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, Notices, static (NewsRow row, NoticeInfo notice) => row.Show(notice));
        StartRoutine(StartScene());
    }

    IEnumerator StartScene()
    {
        if (Notices.Count == 0)
        {
            StartRoutine(FadeFromBlack());
            yield return Wait.Seconds(0.2f);
            yield return NoticeDialog.Show(MessageId.NoNews, MessageId.NoNewsBody);
            MoveBack();
            yield break;
        }

        yield return FadeIn(quick: FromTitle);
        CommonVoice.PlayNavi(GreetingLine);
    }

    public void OnClickBanner(SceneObject row)
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        Log.Line($"OnClickBanner No={row.Index}");
        StartRoutine(OpenPage(row, Notices[row.Index]));
    }

    IEnumerator OpenPage(SceneObject row, NoticeInfo notice)
    {
        busy = true;
        yield return Wait.Seconds(0.2f);
        SetPageVisible(true);
        WebView.Open($"{vosk.Web.GetBaseUrl()}/information/detail?id={notice.noticeId}");
        while (!WebView.ViewActive && !WebView.ErrorDialogActive)
            yield return null;

        if (WebView.ViewActive)
        {
            readIds.Add(notice.noticeId);
            row.Get<NewsRow>().New.SetActive(false);
        }

        busy = false;
    }

    protected override void OnFrame()
    {
        if (WebView.ErrorDialogActive && WebView.ErrorDialogClicked)
            ClosePage();
    }

    public void OnClickBackButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        StartRoutine(ClosePageAfterDelay());
    }

    IEnumerator ClosePageAfterDelay()
    {
        busy = true;
        yield return Wait.Seconds(0.2f);
        ClosePage();
        busy = false;
    }

    void ClosePage()
    {
        WebView.Close();
        SetPageVisible(false);
    }

    void SetPageVisible(bool isVisible)
    {
        BannerRoot.SetActive(!isVisible);
        OkButton.SetActive(!isVisible);
        BackButton.SetActive(isVisible);
    }

    /// <summary>Hides a notice.</summary>
    public void OffBanner(int idx) => BannerGrid.Self.Child(idx).SetActive(false);

    /// <summary>Repositions the banners and scrolls to the top.</summary>
    public void ResetScrollView() => ScrollViewGrid.InitView(BannerGrid, ViewCamera);

    public void OnClickOkButton() => Leave("SE_OK");

    public void OnClickCloseButton() => Leave("SE_CANCEL");

    void Leave(string sound)
    {
        if (busy)
            return;
        Common.PlaySe(sound);
        MoveBack();
    }

    public void MoveBack() => ExitScene(FromTitle ? NextScene.GoMission : NextScene.Back);

    /// <summary>Reports to the server which notices the player has read, then leaves the screen.</summary>
    public void ExitScene(NextScene next_scene) => StartRoutine(SaveReadAndExit(next_scene));

    IEnumerator SaveReadAndExit(NextScene next_scene)
    {
        busy = true;
        var newlyRead = Notices.Where(notice => notice.isRead == 0 && readIds.Contains(notice.noticeId));
        List<int> ids = [.. newlyRead.Select(static notice => notice.noticeId)];
        if (Logined.Instance.IsLogined && ids.Count > 0)
            yield return SendReadNotices(ids);

        Exit(() => Move(next_scene), quick: FromTitle);
    }

    void Move(NextScene next_scene)
    {
        WebView.Close();

        switch (next_scene)
        {
            case NextScene.Back:
                NullScene.MoveSceneBack(1);
                break;
            case NextScene.GoHome:
                NullScene.MoveNextRootScene("Home");
                break;
            case NextScene.GoMission:
                MissionPanelMain.FromTitle = true;
                NullScene.MoveNextRootScene("MissionPanel");
                break;
        }
    }

    IEnumerator SendReadNotices(List<int> ids)
    {
        yield return RequestRoutine.Send<ResponseUserRegisterNoticeState>(callback => WebAPI.UserRegisterNoticeState(callback, ids),
            static response => UserPrefs.Instance.User.NoticeCount = response.noticeCount);
        foreach (var notice in Notices.Where(notice => ids.Contains(notice.noticeId)))
            notice.isRead = 1;
    }
}
