using System.Globalization;

namespace Velmira;

/// <summary>The buttons at the right edge, with their badges.</summary>
public class HomeMenu : Component
{
    /// <summary>Which figure of <see cref="HomeData.Menu"/> is whose.</summary>
    public enum KindT
    {
        Menu,
        News,
        Gift,
        Mission,
        Vote,
    }

    const int BingoFinished = 2;

    /// <summary>Its children are the buttons: the notices second, the presents third.</summary>
    public SceneObject MenuRoot;

    public SceneObject FriendReceive;
    public SceneObject MissionInfo;
    public SceneObject Vote;
    public SceneObject BingoInfo;
    public SceneObject ScenarioNews;
    public SceneObject ScenarioNum;
    public Label ScenarioNumValue;
    public float SlidePos = 400;
    public float SlideTime = 0.2f;

    HomeData Data;

    public void Init()
    {
        Data = Get<HomeData>();
        Data.MakeMenu();
        var user = UserPrefs.Instance.User;
        foreach (var kind in (KindT[])[KindT.News, KindT.Gift])
        {
            var button = MenuRoot.Child((int)kind);
            button.Child(0).SetActive(false);
            ShowCount(button.Child(1), kind);
        }

        MissionInfo.Parent.SetActive(user.MissionInfo.Count > 0);
        ShowCount(MissionInfo, KindT.Mission);
        BingoInfo.SetActive(user.bingoState == BingoFinished);

        Vote.SetActive(Figure(KindT.Vote) > 0);
        FriendReceive.SetActive(user.FriendReceiveCount > 0);
        MenuRoot.Get<TweenPosition>().Enabled = false;
        ScenarioNews.SetActive(false);
        ScenarioNum.SetActive(Data.SenalioInfo.Value > 0);
        ScenarioNumValue.Text = Data.SenalioInfo.Value.ToString(CultureInfo.InvariantCulture);
    }

    public void SlideOut() => MenuRoot.Slide(SlidePos, SlideTime);

    public void SlideIn() => MenuRoot.Slide(-SlidePos, SlideTime);

    public void SetBannerColliderEnable(bool enable) => MenuRoot.SetTouchable(enable);

    int Figure(KindT kind) => Data.Menu.Count > (int)kind ? Data.Menu[(int)kind].Value : 0;

    void ShowCount(SceneObject badge, KindT kind)
    {
        badge.SetActive(Figure(kind) > 0);
        badge.Child(0).Child(0).Get<Label>().Text = Figure(kind).ToString(CultureInfo.InvariantCulture);
    }
}
