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
        // The story screen doesn't have the event before its announcement and after its end.
        bool canOpen = HomeEvent.GetEventTimeRange(liveEvent) is not (HomeEvent.TimeRangeT.Before or HomeEvent.TimeRangeT.End);
        ButtonStyle.SetEnabled(GoLiveButton, canOpen);
    }
}
