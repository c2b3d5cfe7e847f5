namespace Velmira;

/// <summary>Receives the messages that scripts send to the game.</summary>
public class ResieveMessageByName : Component
{
    /// <summary>
    /// Sets the stage that follows the chapter, and the labels at which the story continues after clearing it or giving
    /// up. The stage in the master data of the chapter takes precedence.
    /// </summary>
    public void GoPazzle(NovelLine command)
    {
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
