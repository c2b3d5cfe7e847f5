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
        Episode.Chapter.Count > 1 ? OpenStageList(ModeT.EventScoreAttackRankingDifficulty) : ClickChapter(0));

    public void OnClickEventRankingChallenge() => HandleClick("SE_OK", () => ClickChapter(0));

    public void OnClickEventSndCollectionChallenge() => HandleClick("SE_OK", () => ClickChapter(0));

    public void OnClickEventCollectionChallenge() => HandleClick("SE_OK", () => ClickChapter(0));

    // What an event has beside its stages

    public void OnClickEventRankingDetail() => HandleClick("SE_TAP", () => OpenPanel(ModeT.EventRankingDetail));

    public void OnClickEventScoreAttackRanking() => HandleClick("SE_TAP", () => OpenPanel(ModeT.EventScoreAttackRanking));

    public void OnClickEventCollectionDetail() => HandleClick("SE_TAP", () => OpenPanel(ModeT.EventCollectionDetail));

    public void OnClickScoreAttackRanking(SceneObject row) => OpenRankingDialog(row, static (list, line) => list.DeckOn(line));

    public void OnClickScoreAttackRankingReward(SceneObject row) => OpenRankingDialog(row, static (list, line) => list.RewardOn(line));

    public void OnClickEventSndCollectionDetail() => HandleClick("SE_TAP", () => OpenPanelInstantly(ModeT.SndCollectionDetail));

    public void OnClickEventSndCollectionRule() => HandleClick("SE_TAP", () => OpenPanelInstantly(ModeT.SndCollectionRule));

    public void OnClickEventScoreAttackReward() => HandleClick("SE_TAP", () => OpenPanelInstantly(ModeT.ScoreAttackReward));

    public void OnClickEventScoreAttackRule() => HandleClick("SE_TAP", () => OpenPanelInstantly(ModeT.ScoreAttackRule));

    public void OnClickEventCollectionRule() => HandleClick("SE_TAP", () => OpenPanelInstantly(ModeT.CollectionRule));

    public void OnClickEventDetailScenarioBanner() => HandleClick("SE_OK", GoScenario);

    // Back

    public void OnClickBackButton() => HandleClick("SE_CANCEL", ClickBack);

    public void OnClickRankingDetailCloseButton() => HandleClick("SE_CANCEL", ClickBack);

    public void OnClickScoreAttackRankingCloseButton() => HandleClick("SE_CANCEL", ClickBack);

    public void OnClickRankingDetailBackButton() => HandleClick("SE_OK", ClickBack);

    public void OnClickScoreAttackRankingBackButton() => HandleClick("SE_OK", ClickBack);

    public void OnClickEventCollectionDetailBackButton() => HandleClick("SE_OK", ClickBack);

    public void ClosePanel(string se) => HandleClick(se, () => OpenPanelInstantly(GetParentMode(Mode)));

    /// <summary>Leaves a page that could not be shown.</summary>
    public void CloseFailedPage() => ShowPanel(GetParentMode(Mode));

    // More

    /// <summary>Silent: the note about the picture is its answer.</summary>
    public void OnClickPostButton() => HandleClick("", ShareScreenshot);

    public void OnClickRewardAd()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        Ads_Manager.ShowStaminaAd();
    }

    /// <summary>Runs one thing at a time.</summary>
    void HandleClick(string se, Func<IEnumerator> action)
    {
        if (busy)
            return;
        busy = true;
        Common.PlaySe(se);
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
        yield return Wait.Seconds(0.15f);
        var panel = GetPanelMode(Episode);
        if (HasRanking(panel))
            yield return FetchRanking();
        yield return TellEnded(Episode.Chapter[0].Stage) ?? SwitchPanel(panel);
    }

    IEnumerator OpenPanel(ModeT panel)
    {
        yield return Wait.Seconds(0.2f);
        yield return SwitchPanel(panel);
    }

    /// <summary>Opens the list of the event's stages unless the event is over.</summary>
    IEnumerator OpenStageList(ModeT panel)
    {
        yield return Wait.Seconds(0.2f);
        yield return IsEventOver ? ShowEventOver() : SwitchPanel(panel);
    }

    /// <summary>Pages open and close without the curtain.</summary>
    IEnumerator OpenPanelInstantly(ModeT panel)
    {
        yield return Wait.Seconds(0.2f);
        ShowPanel(panel);
        busy = false;
    }

    /// <summary>Who came for one event goes home from it, and so does everybody once it is over.</summary>
    IEnumerator ClickBack()
    {
        var parent = GetParentMode(Mode);
        bool leaves = Mode == ModeT.ScenarioSelect
            || (parent == ModeT.ScenarioSelect && Episode.Category == StageCategory.Event && (FromHomeEvent || IsEventOver))
            || (Mode == ModeT.EventScoreAttackRankingDifficulty && IsEventOver);
        if (leaves)
            Exit(static () => NullScene.MoveNextRootScene("Home"));
        else
            yield return OpenPanel(parent);
    }

    IEnumerator GoScenario()
    {
        yield return Wait.Seconds(0.15f);
        ScenarioMain.MoveFromStory = true;
        ScenarioMain.FromStoryScenarioId = masterScenario!.id;
        Exit(static () => NullScene.MoveNextScene("ScenarioSelect"));
    }

    IEnumerator ShareScreenshot()
    {
        yield return Wait.Seconds(0.1f);
        var post = Get<PostMessage>();
        post.PostPicture(Text(MessageId.StoryPost));
        while (post.IsBusy)
            yield return null;
        busy = false;
    }
}
