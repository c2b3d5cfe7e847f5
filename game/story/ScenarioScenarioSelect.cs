namespace Velmira;

public class ScenarioScenarioSelect : Component
{
    public SceneObject UiRoot;
    public Grid BannerGrid;
    public UiCamera ViewCamera;

    public void MakeHud(List<ScenarioData.ScenarioT> scenarios) =>
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, scenarios, static (BookRow row, ScenarioData.ScenarioT scenario) => row.Show(scenario));

    public void ScrollTo(int scenario) => ScrollViewGrid.ScrollTo(BannerGrid, ViewCamera, scenario);
}
