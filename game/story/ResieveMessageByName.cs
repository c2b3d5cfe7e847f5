namespace Velmira;

/// <summary>Handles the script commands that <see cref="NovelEngine"/> doesn't handle itself.</summary>
public class ResieveMessageByName : Component
{
    /// <summary>
    /// Sets the stage that follows the chapter, and the labels at which the story continues after the stage. If the
    /// chapter's master data contains a stage, that one is used instead.
    /// </summary>
    public void GoPazzle(NovelLine command)
    {
        // If an argument is missing, use a name that no stage or label has.
        string? chapterStageId = ScenarioMain.SelectMasterChapter?.stage_id;
        ScenarioMain.GoPazzleStageId = string.IsNullOrEmpty(chapterStageId) ? GetCell(0, "arg3") : chapterStageId;
        ScenarioMain.GoPazzleClearScenario = GetCell(1, "arg4");
        ScenarioMain.GoPazzleNoClearScenario = GetCell(2, "arg5");

        string GetCell(int index, string placeholder)
        {
            string text = command.Cell(index);
            return string.IsNullOrEmpty(text) ? placeholder : text;
        }
    }
}
