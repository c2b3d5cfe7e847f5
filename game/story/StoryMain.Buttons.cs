using System.Collections;
using net;

namespace Velmira;

public partial class StoryMain
{
    // Episodes and stages

    public void OnClickScenarioButton(SceneObject banner) => HandleClick("SE_OK", () => ClickScenario(banner.Index));

    public void OnClickChapterButton(SceneObject banner) => HandleClick("SE_OK", () => ClickChapter(banner.Index));

    public void OnClickEventDetailChallenge() => HandleClick("SE_OK", () => OpenStageList(ModeT.EventDifficulty));

    public void OnClickEventScoreAttackChallenge() => HandleClick("SE_OK", () =>
        Episode.HasSeveralUnlockedStages ? OpenStageList(ModeT.EventScoreAttackRankingDifficulty) : ClickChapter(0));

    public void OnClickEventRankingChallenge() => HandleClick("SE_OK", () => ClickChapter(0));

    public void OnClickEventSndCollectionChallenge() => HandleClick("SE_OK", () => ClickChapter(0));

    public void OnClickEventCollectionChallenge() => HandleClick("SE_OK", () => ClickChapter(0));

    // Event details

    public void OnClickEventRankingDetail() => HandleClick("SE_TAP", () => OpenPanel(ModeT.EventRankingDetail));

    public void OnClickEventScoreAttackRanking() => HandleClick("SE_TAP", () => OpenPanel(ModeT.EventScoreAttackRanking));

    public void OnClickEventCollectionDetail() => HandleClick("SE_TAP", () => OpenPanel(ModeT.EventCollectionDetail));

    public void OnClickScoreAttackRanking(SceneObject row) => OpenRankingDialog(row, static (ranking, index) => ranking.DeckOn(index));

    public void OnClickScoreAttackRankingReward(SceneObject row) => OpenRankingDialog(row, static (ranking, index) => ranking.RewardOn(index));

    public void OnClickEventSndCollectionDetail() => HandleClick("SE_TAP", () => OpenPanelWithoutTransition(ModeT.SndCollectionDetail));

    public void OnClickEventSndCollectionRule() => HandleClick("SE_TAP", () => OpenPanelWithoutTransition(ModeT.SndCollectionRule));

    public void OnClickEventScoreAttackReward() => HandleClick("SE_TAP", () => OpenPanelWithoutTransition(ModeT.ScoreAttackReward));

    public void OnClickEventScoreAttackRule() => HandleClick("SE_TAP", () => OpenPanelWithoutTransition(ModeT.ScoreAttackRule));

    public void OnClickEventCollectionRule() => HandleClick("SE_TAP", () => OpenPanelWithoutTransition(ModeT.CollectionRule));

    public void OnClickEventDetailScenarioBanner() => HandleClick("SE_OK", GoScenario);

    // Back

    public void OnClickBackButton() => HandleClick("SE_CANCEL", ClickBack);

    public void OnClickRankingDetailCloseButton() => HandleClick("SE_CANCEL", ClickBack);

    public void OnClickScoreAttackRankingCloseButton() => HandleClick("SE_CANCEL", ClickBack);

    public void OnClickRankingDetailBackButton() => HandleClick("SE_OK", ClickBack);

    public void OnClickScoreAttackRankingBackButton() => HandleClick("SE_OK", ClickBack);

    public void OnClickEventCollectionDetailBackButton() => HandleClick("SE_OK", ClickBack);

    public void ClosePanel(string sound) => HandleClick(sound, () => OpenPanelWithoutTransition(GetParentMode(Mode)));

    /// <summary>Closes a web page that failed to load.</summary>
    public void CloseFailedPage() => ShowPanel(GetParentMode(Mode));

    // Other buttons

    /// <summary>Shares a screenshot. Plays no sound.</summary>
    public void OnClickPostButton() => HandleClick("", ShareScreenshot);

    public void OnClickRewardAd()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        Ads_Manager.ShowStaminaAd();
    }

    /// <summary>Plays a sound and runs an action. Ignores taps until the action sets <c>busy</c> to false.</summary>
    void HandleClick(string sound, Func<IEnumerator> action)
    {
        if (busy)
            return;
        busy = true;
        Common.PlaySe(sound);
        StartRoutine(action());
    }

    void OpenRankingDialog(SceneObject row, Action<StoryEventScoreAttackRanking, int> open)
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        open((StoryEventScoreAttackRanking)GetPanel(ModeT.EventScoreAttackRanking), row.Index);
    }

    IEnumerator ClickScenario(int no)
    {
        selectScenarioNo = no;
        yield return Wait.Seconds(TapDelay.Normal);

        var panel = GetPanelMode(Episode);
        if (HasRanking(panel))
            yield return FetchRanking();

        if (GetEndMessageId(Episode.Chapter[0].Stage) is { } messageId)
            yield return ShowMessageAndExit(messageId, "Home");
        else
            yield return SwitchPanel(panel);
    }

    IEnumerator OpenPanel(ModeT panel)
    {
        yield return Wait.Seconds(TapDelay.Long);
        yield return SwitchPanel(panel);
    }

    /// <summary>Opens the stage list of an event, or shows a message if the event is over.</summary>
    IEnumerator OpenStageList(ModeT panel)
    {
        yield return Wait.Seconds(TapDelay.Long);
        yield return IsEventOver ? ShowEventOver() : SwitchPanel(panel);
    }

    IEnumerator OpenPanelWithoutTransition(ModeT panel)
    {
        yield return Wait.Seconds(TapDelay.Long);
        ShowPanel(panel);
        busy = false;
    }

    IEnumerator ClickBack()
    {
        if (DoesBackButtonOpenHome())
            Exit(static () => NullScene.MoveNextRootScene("Home"));
        else
            yield return OpenPanel(GetParentMode(Mode));
    }

    /// <summary>
    /// Returns whether the back button opens the home screen. It does so in the episode list, and in events that are
    /// over or were opened from the home screen.
    /// </summary>
    bool DoesBackButtonOpenHome()
    {
        if (Mode == ModeT.ScenarioSelect)
            return true;
        if (Mode == ModeT.EventScoreAttackRankingDifficulty)
            return IsEventOver;

        bool isEventPanel = Episode.Category == StageCategory.Event && GetParentMode(Mode) == ModeT.ScenarioSelect;
        return isEventPanel && (FromHomeEvent || IsEventOver);
    }

    IEnumerator GoScenario()
    {
        yield return Wait.Seconds(TapDelay.Normal);
        ScenarioMain.MoveFromStory = true;
        ScenarioMain.FromStoryScenarioId = masterScenario!.id;
        Exit(static () => NullScene.MoveNextScene("ScenarioSelect"));
    }

    IEnumerator ShareScreenshot()
    {
        yield return Wait.Seconds(TapDelay.Short);
        var post = Get<PostMessage>();
        post.PostPicture(Text(MessageId.StoryPost));
        while (post.IsBusy)
            yield return null;
        busy = false;
    }
}
