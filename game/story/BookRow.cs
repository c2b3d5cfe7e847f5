namespace Velmira;

/// <summary>A scenario in the scenario menu, with the number of chapters that the player has read.</summary>
public sealed class BookRow : Component
{
    public Picture Cover;
    public Label Count;
    public SceneObject AllRead, Unread;

    public void Show(ScenarioData.ScenarioT scenario)
    {
        CommonResourceLoad.LoadTextureBanner(scenario.MasterScenario.image_path, Cover);
        Count.Text = $"{scenario.ChapterReadCnt}/{scenario.ChapterMax}";
        AllRead.SetActive(scenario.ChapterReadCnt == scenario.ChapterMax);
        Unread.SetActive(scenario.ChapterReadCnt < scenario.ChapterOpenMax);
    }
}
