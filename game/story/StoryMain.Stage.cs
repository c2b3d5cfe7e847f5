using System.Collections;
using net;

namespace Velmira;

public partial class StoryMain
{
    bool IsEventOver => HomeEvent.GetEventTimeRange(Episode.Event) > HomeEvent.TimeRangeT.Open;

    /// <summary>Leads to the entrance of a stage, or tells why it cannot be played.</summary>
    IEnumerator ClickChapter(int no)
    {
        yield return Wait.Seconds(0.15f);
        var stage = Episode.Chapter[no].Stage;
        if (Mode is ModeT.EventDifficulty or ModeT.EventRanking or ModeT.EventSndCollection or ModeT.EventScoreAttack && IsEventOver)
        {
            yield return ShowEventOver();
            yield break;
        }
        if (TellEnded(stage) is { } notice)
        {
            yield return notice;
            yield break;
        }
        yield return TellRank() ?? TellStamina(stage) ?? EnterStage(stage, no);
    }

    /// <summary>Without a login the entrance has stages of its own, by their places in the list.</summary>
    IEnumerator EnterStage(MasterStage stage, int no)
    {
        PazzleEntrance.FromNovel = false;
        (PazzleEntrance.StoryId, SelectCategory, SelectEpisodeId, SelectStageId) = Logined.Instance.IsLogined
            ? (stage.id, Episode.Category, Episode.EpisodeId, stage.id)
            : ($"stg_01_01{no + 1:d2}", 0, 0, "");
        Log.Line($"GoPazzle:stage={stage.id}");
        Exit(static () => NullScene.MoveNextScene("PazzleEntrance"));
        yield break;
    }

    // What is over leads away

    IEnumerator ShowEventOver() => ShowMessageAndExit(MessageId.EventEnded, "Title");

    /// <summary>Null when the quest's day or the side story's time has not passed.</summary>
    IEnumerator? TellEnded(MasterStage stage) => stage.category != StageCategory.Side ? null
        : HomeEvent.GetWeeklyQuest(stage) == HomeEvent.WeeklyQuestT.NoMatch ? ShowMessageAndExit(MessageId.QuestEnded, "Home")
        : HomeEvent.GetSubScenario(stage) == HomeEvent.SubScenarioT.Close ? ShowMessageAndExit(MessageId.SideStoryEnded, "Home")
        : null;

    IEnumerator ShowMessageAndExit(int message, string scene)
    {
        yield return NoticeDialog.Show(message, message + 1);
        Exit(() => NullScene.MoveNextRootScene(scene));
    }

    // What the player lacks

    /// <summary>Null when the player's rank is high enough.</summary>
    IEnumerator? TellRank()
    {
        int needed = Episode.Event.active_flag == EventKind.ScoreAttack ? GameConfig.GetInt("hiscoregp_condition", 0) : 0;
        return UserPrefs.Instance.User.Resource.rank >= needed ? null
            : ShowMessage(Text(MessageId.RankTooLow), Text(MessageId.RankTooLowBody).Replace("{0}", $"{needed}"));
    }

    /// <summary>Null when the player has stamina enough.</summary>
    IEnumerator? TellStamina(MasterStage stage) => StaminaDialog.HasEnoughStamina(stage) ? null : OfferStamina(stage);

    IEnumerator OfferStamina(MasterStage stage)
    {
        yield return StaminaDialog.Show(stage, Ads_Manager);
        busy = NullScene.IsMoving;
    }

    IEnumerator ShowMessage(string title, string text)
    {
        yield return NoticeDialog.Show(title, text);
        busy = false;
    }
}
