using net;
using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>List row for a stage of the main story or a side story.</summary>
public class EpisodeStageRow : StageRow
{
    public Label Name, Condition, Number;

    /// <summary>Marks the next stage of the main story.</summary>
    public SceneObject Next;

    public override void Show(EpisodeInfoT episode, ChapterInfoT chapter)
    {
        base.Show(episode, chapter);
        Name.Text = chapter.Stage.name;
        Condition.Text = chapter.Stage.condition_message2;
        Number.Text = $"{chapter.Stage.stage_index}";
        if (chapter.State == StoryState.Cleared && chapter.IsPictureComplete)
            State.SpriteName = "ADV_gallery_clear";
        Next.SetActive(chapter == GetNextChapter(episode));
    }
}
