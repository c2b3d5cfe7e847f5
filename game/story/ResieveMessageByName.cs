namespace Velmira;

/// <summary>Handles the script commands that <see cref="NovelEngine"/> doesn't handle itself.</summary>
public class ResieveMessageByName : Component
{
    // Used for missing arguments. No stage or label has these names.
    const string NoStage = "arg3", NoClearLabel = "arg4", NoFailureLabel = "arg5";

    /// <summary>
    /// Sets the stage that follows the chapter, and the labels at which the story continues after the stage. A stage
    /// defined in the chapter's master data takes precedence over the one in the script.
    /// </summary>
    public void GoPazzle(NovelLine command)
    {
        string? chapterStageId = ScenarioMain.SelectMasterChapter?.stage_id;
        string commandStageId = GetCell(command, 0, NoStage);
        ScenarioMain.GoPazzleStageId = string.IsNullOrEmpty(chapterStageId) ? commandStageId : chapterStageId;
        ScenarioMain.GoPazzleClearScenario = GetCell(command, 1, NoClearLabel);
        ScenarioMain.GoPazzleNoClearScenario = GetCell(command, 2, NoFailureLabel);
    }

    static string GetCell(NovelLine command, int index, string defaultText)
    {
        string text = command.Cell(index);
        return string.IsNullOrEmpty(text) ? defaultText : text;
    }
}
