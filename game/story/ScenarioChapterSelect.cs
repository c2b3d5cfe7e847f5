using kxpackage;
using static Velmira.ScenarioData;

namespace Velmira;

/// <summary>The chapter list of a scenario, with a link to the related event.</summary>
public class ScenarioChapterSelect : Component
{
    public SceneObject UiRoot;
    public Grid BannerGrid;
    public UiCamera ViewCamera;
    public Viewport Viewport;

    /// <summary>Bottom edges of the list with and without the event banner.</summary>
    public SceneObject ViewBottomWithLive, ViewBottomFull;

    /// <summary>Banner that opens the related event.</summary>
    public SceneObject GoLiveBanner;

    public Picture GoLivePicture;

    public Button GoLiveButton;

    /// <summary>Day on which the related event starts. Hidden together with its background after that.</summary>
    public Label StartDay;

    public void MakeHud(ScenarioT scenario)
    {
        SetGoLiveBanner(scenario.MasterScenario.event_id);
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, scenario.Chapter, static (ChapterRow row, ChapterT chapter) => row.Show(chapter));
    }

    public void ScrollTo(int chapter) => ScrollViewGrid.ScrollTo(BannerGrid, ViewCamera, chapter);

    void SetGoLiveBanner(string id)
    {
        bool hasEvent = !string.IsNullOrEmpty(id);
        GoLiveBanner.SetActive(hasEvent);
        Viewport.BottomRight = hasEvent ? ViewBottomWithLive : ViewBottomFull;
        if (!hasEvent)
            return;

        if (WebMasterData.Instance.Master?.masterEvent?.Find(row => row.id == id) is not { } liveEvent)
        {
            Log.Line($"MasterEvent: id={id} no find");
            return;
        }

        CommonResourceLoad.LoadTextureBanner(HomeEvent.GetEventTimeRangeBannerPath(liveEvent, HomeEvent.BannerTypeT.Select), GoLivePicture);
        var phase = HomeEvent.GetEventTimeRange(liveEvent);
        StartDay.Self.Parent.SetActive(phase is HomeEvent.TimeRangeT.Before or HomeEvent.TimeRangeT.Announce);
        StartDay.Text = $"{DateTimeHelper.ConvertStringDate(liveEvent.open_at):M月d日}から";

        // The story screen doesn't have the event before its announcement and after its end.
        bool canOpen = phase is not (HomeEvent.TimeRangeT.Before or HomeEvent.TimeRangeT.End);
        ButtonStyle.SetEnabled(GoLiveButton, canOpen);
    }
}
