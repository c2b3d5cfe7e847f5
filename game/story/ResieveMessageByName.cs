namespace Velmira;

/// <summary>Handles the script commands that <see cref="NovelEngine"/> doesn't handle itself.</summary>
public class ResieveMessageByName : Component
{
    // Used for missing arguments. No stage or label has these names.
    const string NoStage = "arg3", NoClearLabel = "arg4", NoFailureLabel = "arg5";

    /// <summary>Sets the stage that follows the chapter, and the labels at which the story continues after the stage.</summary>
    public void GoPazzle(NovelLine command)
    {
        ScenarioMain.GoPazzleStageId = GetStageId(command);
        ScenarioMain.GoPazzleClearScenario = GetCell(command, 1, NoClearLabel);
        ScenarioMain.GoPazzleNoClearScenario = GetCell(command, 2, NoFailureLabel);
    }

    /// <summary>Returns whether the player has cleared the stage that <see cref="GoPazzle"/> would set.</summary>
    public static bool IsStageCleared(NovelLine command)
    {
        string stageId = GetStageId(command);
        return UserPrefs.Instance.User.StoryInfo.Exists(story => story.storyId == stageId && story.state == net.StoryState.Cleared);
    }

    /// <summary>A stage defined in the chapter's master data takes precedence over the one in the script.</summary>
    static string GetStageId(NovelLine command)
    {
        string? chapterStageId = ScenarioMain.SelectMasterChapter?.stage_id;
        return string.IsNullOrEmpty(chapterStageId) ? GetCell(command, 0, NoStage) : chapterStageId;
    }

    static string GetCell(NovelLine command, int index, string defaultText)
    {
        string text = command.Cell(index);
        return string.IsNullOrEmpty(text) ? defaultText : text;
    }
}
