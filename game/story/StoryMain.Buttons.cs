using System.Collections;
using net;

namespace Velmira;

public partial class StoryMain
{
    // Episodes and stages

    public void OnClickScenarioButton(SceneObject banner) => Press("SE_OK", () => ClickScenario(banner.Index));

    public void OnClickChapterButton(SceneObject banner) => Press("SE_OK", () => ClickChapter(banner.Index));

    public void OnClickEventDetailChallenge() => Press("SE_OK", () => ClickStages(ModeT.EventDifficulty));

    public void OnClickEventScoreAttackChallenge() => Press("SE_OK", () =>
        Episode.Chapter.Count > 1 ? ClickStages(ModeT.EventScoreAttackRankingDifficulty) : ClickChapter(0));

    public void OnClickEventRankingChallenge() => Press("SE_OK", () => ClickChapter(0));

    public void OnClickEventSndCollectionChallenge() => Press("SE_OK", () => ClickChapter(0));

    public void OnClickEventCollectionChallenge() => Press("SE_OK", () => ClickChapter(0));

    // What an event has beside its stages

    public void OnClickEventRankingDetail() => Press("SE_TAP", () => ClickPanel(ModeT.EventRankingDetail));

    public void OnClickEventScoreAttackRanking() => Press("SE_TAP", () => ClickPanel(ModeT.EventScoreAttackRanking));

    public void OnClickEventCollectionDetail() => Press("SE_TAP", () => ClickPanel(ModeT.EventCollectionDetail));

    public void OnClickScoreAttackRanking(SceneObject row) => PressRow(row, static (list, line) => list.DeckOn(line));

    public void OnClickScoreAttackRankingReward(SceneObject row) => PressRow(row, static (list, line) => list.RewardOn(line));

    public void OnClickEventSndCollectionDetail() => Press("SE_TAP", () => ClickPage(ModeT.SndCollectionDetail));

    public void OnClickEventSndCollectionRule() => Press("SE_TAP", () => ClickPage(ModeT.SndCollectionRule));

    public void OnClickEventScoreAttackReward() => Press("SE_TAP", () => ClickPage(ModeT.ScoreAttackReward));

    public void OnClickEventScoreAttackRule() => Press("SE_TAP", () => ClickPage(ModeT.ScoreAttackRule));

    public void OnClickEventCollectionRule() => Press("SE_TAP", () => ClickPage(ModeT.CollectionRule));

    public void OnClickEventDetailScenarioBanner() => Press("SE_OK", GoScenario);

    // Back

    public void OnClickBackButton() => Press("SE_CANCEL", ClickBack);

    public void OnClickRankingDetailCloseButton() => Press("SE_CANCEL", ClickBack);

    public void OnClickScoreAttackRankingCloseButton() => Press("SE_CANCEL", ClickBack);

    public void OnClickRankingDetailBackButton() => Press("SE_OK", ClickBack);

    public void OnClickScoreAttackRankingBackButton() => Press("SE_OK", ClickBack);

    public void OnClickEventCollectionDetailBackButton() => Press("SE_OK", ClickBack);

    public void ClosePage(string se) => Press(se, () => ClickPage(ParentOf(Mode)));

    /// <summary>Leaves a page that could not be shown.</summary>
    public void LeavePage() => Show(ParentOf(Mode));

    // More

    /// <summary>Silent: the note about the picture is its answer.</summary>
    public void OnClickPostButton() => Press("", SharePicture);

    public void OnClickRewardAd()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        Ads_Manager.ShowStaminaAd();
    }

    /// <summary>Runs one thing at a time.</summary>
    void Press(string se, Func<IEnumerator> action)
    {
        if (busy)
            return;
        busy = true;
        Common.PlaySe(se);
        StartRoutine(action());
    }

    void PressRow(SceneObject row, Action<StoryEventScoreAttackRanking, int> open)
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        open((StoryEventScoreAttackRanking)FindPanel(ModeT.EventScoreAttackRanking), row.Index);
    }

    IEnumerator ClickScenario(int no)
    {
        selectScenarioNo = no;
        yield return Wait.Seconds(0.15f);
        var panel = PanelOf(Episode);
        if (HasPlaces(panel))
            yield return FetchPlaces();
        yield return TellEnded(Episode.Chapter[0].Stage) ?? Turn(panel);
    }

    IEnumerator ClickPanel(ModeT panel)
    {
        yield return Wait.Seconds(0.2f);
        yield return Turn(panel);
    }

    /// <summary>Opens the list of the event's stages unless the event is over.</summary>
    IEnumerator ClickStages(ModeT panel)
    {
        yield return Wait.Seconds(0.2f);
        yield return IsEventOver ? TellEventEnded() : Turn(panel);
    }

    /// <summary>Pages open and close without the curtain.</summary>
    IEnumerator ClickPage(ModeT page)
    {
        yield return Wait.Seconds(0.2f);
        Show(page);
        busy = false;
    }

    /// <summary>Who came for one event goes home from it, and so does everybody once it is over.</summary>
    IEnumerator ClickBack()
    {
        var parent = ParentOf(Mode);
        bool leaves = Mode == ModeT.ScenarioSelect
            || (parent == ModeT.ScenarioSelect && Episode.Category == StageCategory.Event && (FromHomeEvent || IsEventOver))
            || (Mode == ModeT.EventScoreAttackRankingDifficulty && IsEventOver);
        if (leaves)
            Exit(static () => NullScene.MoveNextRootScene("Home"));
        else
            yield return ClickPanel(parent);
    }

    IEnumerator GoScenario()
    {
        yield return Wait.Seconds(0.15f);
        ScenarioMain.MoveFromStory = true;
        ScenarioMain.FromStoryScenarioId = masterScenario!.id;
        Exit(static () => NullScene.MoveNextScene("ScenarioSelect"));
    }

    IEnumerator SharePicture()
    {
        yield return Wait.Seconds(0.1f);
        var post = Get<PostMessage>();
        post.PostPicture(Text(MessageId.StoryPost));
        while (post.IsBusy)
            yield return null;
        busy = false;
    }
}
