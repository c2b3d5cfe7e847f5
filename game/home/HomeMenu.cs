using net;

namespace Velmira;

/// <summary>The buttons on the right side of the home screen, with their badges.</summary>
public class HomeMenu : Component
{
    public SceneObject MenuRoot;
    public CountBadge News, Gift, Mission, Scenario;
    public SceneObject FriendReceive;
    public SceneObject Vote;
    public Label VoteText;
    public SceneObject BingoInfo;
    public float SlidePos = 400;
    public float SlideTime = 0.2f;

    public void Init()
    {
        var user = UserPrefs.Instance.User;
        News.Show(user.NoticeCount);
        Gift.Show(user.PresentCount);

        Mission.Self.Parent.SetActive(user.MissionInfo.Count > 0);
        Mission.Show(user.MissionInfo.Count(static mission => mission.state == MissionState.Cleared));
        Scenario.Show(user.ChapterInfo.Count(static chapter => !string.IsNullOrEmpty(chapter.chapterId) && chapter.state == ChapterState.Open));

        BingoInfo.SetActive(user.bingoState == BingoRules.JustCompleted);
        FriendReceive.SetActive(user.FriendReceiveCount > 0);
        ShowVoteMark();
        MenuRoot.Get<TweenPosition>().Enabled = false;
    }

    public void SlideOut() => MenuRoot.Slide(SlidePos, SlideTime);

    public void SlideIn() => MenuRoot.Slide(-SlidePos, SlideTime);

    public void SetBannerColliderEnable(bool enable) => MenuRoot.SetTouchable(enable);

    void ShowVoteMark()
    {
        var vote = WebMasterData.Instance.Master?.masterVote?.Find(IsCurrent);
        Vote.SetActive(vote != null);

        bool hasResults = vote != null && HomeEvent.GetVoteTimeRange(vote) == HomeEvent.TimeRangeT.Close;
        VoteText.Text = hasResults ? "結果" : "注目";
    }

    static bool IsCurrent(MasterVote vote) => HomeEvent.GetVoteTimeRange(vote)
        is HomeEvent.TimeRangeT.Announce or HomeEvent.TimeRangeT.Open or HomeEvent.TimeRangeT.Hide or HomeEvent.TimeRangeT.Close;
}
