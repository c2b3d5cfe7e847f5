namespace Velmira;

/// <summary>The buttons at the right edge, with their badges.</summary>
public class HomeMenu : Component
{
    const int BingoFinished = 2;

    public SceneObject MenuRoot;
    public CountBadge News, Gift, Mission, Scenario;
    public SceneObject FriendReceive;
    public SceneObject Vote;
    public SceneObject BingoInfo;
    public float SlidePos = 400;
    public float SlideTime = 0.2f;

    public void Init()
    {
        var user = UserPrefs.Instance.User;
        News.Show(user.NoticeCount);
        Gift.Show(user.PresentCount);
        Mission.Self.Parent.SetActive(user.MissionInfo.Count > 0);
        Mission.Show(user.MissionInfo.Count(static mission => mission.state == 1));
        Scenario.Show(user.ChapterInfo.Count(static chapter => !string.IsNullOrEmpty(chapter.chapterId) && chapter.state == 1));
        BingoInfo.SetActive(user.bingoState == BingoFinished);
        FriendReceive.SetActive(user.FriendReceiveCount > 0);
        Vote.SetActive(WebMasterData.Instance.Master?.masterVote?.Exists(static vote => HomeEvent.GetVoteTimeRange(vote)
            is HomeEvent.TimeRangeT.Announce or HomeEvent.TimeRangeT.Open or HomeEvent.TimeRangeT.Close or HomeEvent.TimeRangeT.Hide) == true);
        MenuRoot.Get<TweenPosition>().Enabled = false;
    }

    public void SlideOut() => MenuRoot.Slide(SlidePos, SlideTime);

    public void SlideIn() => MenuRoot.Slide(-SlidePos, SlideTime);

    public void SetBannerColliderEnable(bool enable) => MenuRoot.SetTouchable(enable);
}
