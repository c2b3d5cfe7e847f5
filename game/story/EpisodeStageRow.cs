using net;
using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>A stage of the main story or of a side story.</summary>
public class EpisodeStageRow : StageRow
{
    public Label Name, Condition, Number;

    /// <summary>Marks the stage with which the story goes on.</summary>
    public SceneObject Next;

    public override void Show(EpisodeInfoT episode, ChapterInfoT chapter)
    {
        base.Show(episode, chapter);
        Name.Text = chapter.Stage.name;
        Condition.Text = chapter.Stage.condition_message2;
        Number.Text = $"{chapter.Stage.stage_index}";
        if (chapter is { State: StoryState.Cleared, GalleryState: 1 or 2 })
            State.SpriteName = "ADV_gallery_clear";
        Next.SetActive(chapter == GetNextChapter(episode));
    }
}
