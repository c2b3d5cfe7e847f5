using static Velmira.ScenarioData;

namespace Velmira;

/// <summary>The chapters of a scenario, and the way to the event that it belongs to.</summary>
public class ScenarioChapterSelect : Component
{
    public SceneObject UiRoot;
    public Grid BannerGrid;
    public UiCamera ViewCamera;
    public Viewport Viewport;

    /// <summary>Where the list ends with the banner of an event below it, and without.</summary>
    public SceneObject ViewBottomWithLive, ViewBottomFull;

    public SceneObject GoLiveBanner;

    /// <summary>Of closed chapters.</summary>
    public Color GrayColor = new(1, 1, 1);

    public void MakeHud(ScenarioT scenario)
    {
        SetGoLiveBanner(scenario.MasterScenario.event_id);
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, scenario.Chapter, SetRow);
    }

    void SetGoLiveBanner(string id)
    {
        bool hasEvent = !string.IsNullOrEmpty(id);
        GoLiveBanner.SetActive(hasEvent);
        Viewport.BottomRight = hasEvent ? ViewBottomWithLive : ViewBottomFull;
        if (!hasEvent)
            return;
        if (WebMasterData.Instance.Master?.masterEvent?.Find(row => row.id == id) is { } played)
            CommonResourceLoad.LoadTextureBanner(HomeEvent.GetEventTimeRangeBannerPath(played, HomeEvent.BannerTypeT.Select), GoLiveBanner.Child(0).Get<Picture>());
        else
            Log.Line($"MasterEvent: id={id} no find");
    }

    void SetRow(SceneObject row, ChapterT chapter)
    {
        var master = chapter.MasterChapter;
        bool isOpen = chapter.State != ChapterT.Closed;
        CommonResourceLoad.LoadTextureBanner(master.image_path, row.Child(0).Get<Picture>());
        row.Child(2).Get<Label>().Text = master.name;
        row.Child(3).Get<Label>().Text = master.description;
        row.Child(3).SetActive(!isOpen);
        row.Child(4).SetActive(chapter.State == ChapterT.Read);
        row.Child(5).SetActive(chapter.State == ChapterT.Open);
        row.Child(6).SetActive(!isOpen);
        for (int i = 0; i < 3; i++)
            row.Child(i).Get<Widget>().Color = isOpen ? new Color(1, 1, 1) : GrayColor;
        row.Get<Button>().Enabled = row.Get<PressScale>().Enabled = isOpen;
    }
}
