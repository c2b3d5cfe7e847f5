using System.Collections;
using net;

namespace Velmira;

public partial class StoryMain
{
    bool IsEventOver => HomeEvent.GetEventTimeRange(Episode.Event) is HomeEvent.TimeRangeT.Close or HomeEvent.TimeRangeT.End;

    /// <summary>Minimum player rank for the stages of the selected episode.</summary>
    int RequiredRank => Episode.Event.active_flag == EventKind.ScoreAttack ? GameConfig.GetInt("hiscoregp_condition", 0) : 0;

    /// <summary>Opens the entrance of a stage, or explains why it can't be played.</summary>
    IEnumerator ClickChapter(int no)
    {
        yield return Wait.Seconds(TapDelay.Normal);

        var stage = Episode.Chapter[no].Stage;
        bool isEventPanel = Mode is ModeT.EventDifficulty or ModeT.EventRanking or ModeT.EventSndCollection or ModeT.EventScoreAttack;

        if (isEventPanel && IsEventOver)
            yield return ShowEventOver();
        else if (GetEndMessageId(stage) is { } messageId)
            yield return ShowMessageAndExit(messageId, "Home");
        else if (UserPrefs.Instance.User.Resource.rank < RequiredRank)
            yield return ShowRankTooLow();
        else if (!StaminaDialog.HasEnoughStamina(stage))
            yield return OfferStamina(stage);
        else
            EnterStage(stage, no);
    }

    void EnterStage(MasterStage stage, int no)
    {
        PazzleEntrance.FromNovel = false;
        if (Logined.Instance.IsLogined)
        {
            PazzleEntrance.StoryId = SelectStageId = stage.id;
            SelectCategory = Episode.Category;
            SelectEpisodeId = Episode.EpisodeId;
        }
        else
        {
            // Without a login, there is no master data, so the entrance shows the same sample stage for every chapter.
            int chapterNumber = no + 1;
            PazzleEntrance.StoryId = $"stg_01_01{chapterNumber:d2}";
            SelectStageId = "";
            SelectCategory = SelectEpisodeId = 0;
        }

        Log.Line($"GoPazzle:stage={stage.id}");
        Exit(static () => NullScene.MoveNextScene("PazzleEntrance"));
    }

    IEnumerator ShowEventOver() => ShowMessageAndExit(MessageId.EventEnded, "Title");

    /// <summary>Returns the message for a quest or side story that is over, or null if the stage is open.</summary>
    static int? GetEndMessageId(MasterStage stage)
    {
        if (stage.category != StageCategory.Side)
            return null;
        if (HomeEvent.GetWeeklyQuest(stage) == HomeEvent.WeeklyQuestT.NoMatch)
            return MessageId.QuestEnded;
        if (HomeEvent.GetSubScenario(stage) == HomeEvent.SubScenarioT.Close)
            return MessageId.SideStoryEnded;
        return null;
    }

    IEnumerator ShowMessageAndExit(int titleId, string scene)
    {
        // In the master data, each of these titles is followed by the dialog's text.
        yield return NoticeDialog.Show(titleId, titleId + 1);
        Exit(() => NullScene.MoveNextRootScene(scene));
    }

    IEnumerator ShowRankTooLow()
    {
        yield return NoticeDialog.Show(Text(MessageId.RankTooLow), Text(MessageId.RankTooLowBody).Replace("{0}", $"{RequiredRank}"));
        busy = false;
    }

    IEnumerator OfferStamina(MasterStage stage)
    {
        yield return StaminaDialog.Show(stage, Ads_Manager);
        busy = NullScene.IsMoving;
    }
}
