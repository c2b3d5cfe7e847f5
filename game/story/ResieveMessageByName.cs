namespace Velmira;

/// <summary>The messages that a story can send to the game.</summary>
public class ResieveMessageByName : Component
{
    /// <summary>
    /// A stage follows the story: its id, and where the story goes on after the stage and after giving it up. The stage
    /// of the chapter itself comes first.
    /// </summary>
    public void GoPazzle(NovelLine command)
    {
        string? own = ScenarioMain.SelectMasterChapter?.stage_id;
        ScenarioMain.GoPazzleStageId = string.IsNullOrEmpty(own) ? Cell(0, "arg3") : own;
        ScenarioMain.GoPazzleClearScenario = Cell(1, "arg4");
        ScenarioMain.GoPazzleNoClearScenario = Cell(2, "arg5");

        string Cell(int index, string none) => command.Cell(index) is { Length: > 0 } text ? text : none;
    }
}
