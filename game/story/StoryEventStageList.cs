using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>The stages of an event; their names are in the pictures.</summary>
public abstract class StoryEventStageList : StoryStageList
{
    protected override void SetRow(SceneObject row, ChapterInfoT chapter)
    {
        row.Child(0).Get<RowPicture>().Path = chapter.Stage.stage_image_path;
        row.Child(2).Get<Label>().Text = $"{chapter.Stage.stamina}";
        SetMark(row.Child(3), chapter.State switch { ChapterInfoT.New => "ADV_new", ChapterInfoT.Cleared => "ADV_clear", _ => "" });
        SetMark(row.Child(4), RankIcon(chapter));
    }
}
