namespace Velmira;

/// <summary>Handles the script commands that <see cref="NovelEngine"/> doesn't handle itself.</summary>
public class ResieveMessageByName : Component
{
    /// <summary>
    /// Sets the stage that follows the chapter, and the labels at which the story continues after the stage. A stage
    /// defined in the chapter's master data takes precedence over the one in the script.
    /// </summary>
    public void GoPazzle(NovelLine command)
    {
        // If an argument is missing, use a name that no stage or label has.
        string? chapterStageId = ScenarioMain.SelectMasterChapter?.stage_id;
        string commandStageId = GetCell(command, 0, defaultText: "arg3");
        ScenarioMain.GoPazzleStageId = string.IsNullOrEmpty(chapterStageId) ? commandStageId : chapterStageId;
        ScenarioMain.GoPazzleClearScenario = GetCell(command, 1, defaultText: "arg4");
        ScenarioMain.GoPazzleNoClearScenario = GetCell(command, 2, defaultText: "arg5");
    }

    static string GetCell(NovelLine command, int index, string defaultText)
    {
        string text = command.Cell(index);
        return string.IsNullOrEmpty(text) ? defaultText : text;
    }
}
