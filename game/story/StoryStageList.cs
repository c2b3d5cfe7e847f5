using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>The stages of an episode below its ticket.</summary>
public abstract class StoryStageList : StoryPanel
{
    static readonly string[] RankIcons = ["", "PZL_Icon_C", "PZL_Icon_B", "PZL_Icon_A", "PZL_Icon_S"];

    public SceneObject TicketPlace;
    public Grid BannerGrid;
    public UiCamera ViewCamera;

    public override void MakeHud()
    {
        Main.ScenarioSelect.PlaceTicket(TicketPlace, Episode);
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, Episode.Chapter, SetRow);
    }

    protected abstract void SetRow(SceneObject row, ChapterInfoT chapter);

    protected static string RankIcon(ChapterInfoT chapter) => RankIcons.ElementAtOrDefault(chapter.ClearRank) ?? "";
}
