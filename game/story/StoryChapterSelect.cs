using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>The stages of the main story and of side stories.</summary>
public class StoryChapterSelect : StoryStageList
{
    ChapterInfoT? next;

    public override void MakeHud()
    {
        next = NextChapter(Episode);
        base.MakeHud();
    }

    protected override void SetRow(SceneObject row, ChapterInfoT chapter)
    {
        var stage = chapter.Stage;
        bool main = Episode.Category == MainStory;
        row.Child(0).Get<RowPicture>().Path = stage.stage_image_path;
        Set(row.Child(1), main, stage.name);
        Set(row.Child(2), !main, stage.name);
        row.Child(3).Get<Label>().Text = stage.condition_message2;
        row.Child(4).Child(0).Get<Label>().Text = $"{stage.stage_index}";
        row.Child(5).Get<Label>().Text = $"{stage.stamina}";
        SetMark(row.Child(6), chapter.State switch
        {
            ChapterInfoT.New => "ADV_new",
            ChapterInfoT.Cleared => chapter.GalleryState is 1 or 2 ? "ADV_gallery_clear" : "ADV_clear",
            _ => "",
        });
        SetMark(row.Child(7), RankIcon(chapter));
        row.Child(8).SetActive(chapter == next);
    }
}
