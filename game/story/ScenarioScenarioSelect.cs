namespace Velmira;

/// <summary>The list of all scenarios.</summary>
public class ScenarioScenarioSelect : Component
{
    public SceneObject UiRoot;
    public Grid BannerGrid;
    public UiCamera ViewCamera;

    public void MakeHud(List<ScenarioData.ScenarioT> scenarios) => ScrollViewGrid.Fill(BannerGrid, ViewCamera, scenarios, SetRow);

    static void SetRow(SceneObject row, ScenarioData.ScenarioT scenario)
    {
        CommonResourceLoad.LoadTextureBanner(scenario.MasterScenario.image_path, row.Child(0).Get<Picture>());
        row.Child(3).Get<Label>().Text = $"{scenario.ChapterReadCnt}/{scenario.ChapterMax}";
        row.Child(4).SetActive(scenario.ChapterReadCnt == scenario.ChapterMax);
        row.Child(5).SetActive(scenario.ChapterReadCnt < scenario.ChapterOpenMax);
    }
}
