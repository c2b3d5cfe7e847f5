using net;

namespace Velmira;

/// <summary>A ranking event: all points are added up, and they bring titles.</summary>
public class StoryEventRanking : StoryEventPanel
{
    const string Unit = "いいね♥";

    public SceneObject EventObj;
    public SceneObject RankingObj;

    public override void MakeHud()
    {
        base.MakeHud();
        SetBanner(EventObj.Child(0));
        EventObj.Child(1).SetActive(IsOpen);
        EventObj.Child(2).SetActive(!IsOver);
        SetStamina(EventObj.Child(3), IsOpen);
        var over = EventObj.Child(6);
        SetTimes(EventObj.Child(4), EventObj.Child(5), over);
        Set(over.Child(1), true, WebMasterData.Instance.GetMessage(200));
        Set(over.Child(2), true, WebMasterData.Instance.GetMessage(201));
        SetItemCount(EventObj.Child(7));
        SetScore();
    }

    void SetScore()
    {
        var (title, reward, score, next) = (RankingObj.Child(0), RankingObj.Child(1), RankingObj.Child(2), RankingObj.Child(3));
        title.Child(0).SetActive(!IsOver);
        title.Child(1).SetActive(IsOver);
        if (IsOver)
        {
            string counting = WebMasterData.Instance.GetMessage(202);
            foreach (var label in (SceneObject[])[title.Child(1), reward, score, next])
                label.Get<Label>().Text = counting;
            return;
        }
        var rewards = Episode.EventReward;
        int reached = rewards.TakeWhile(row => row.point <= Score).Count() - 1;
        SetTitlePicture(title.Child(0), reached < 0 ? null : rewards[reached]);
        reward.Get<Label>().Text = RewardText(reached < 0 ? null : rewards[reached]);
        score.Get<Label>().Text = Score + Unit;
        next.Get<Label>().Text = reached < rewards.Count - 1 ? rewards[reached + 1].point - Score + Unit : "MAX!";
    }

    /// <param name="reward">Null for the player who has not reached any.</param>
    internal static void SetTitlePicture(SceneObject picture, MasterEventReward? reward)
    {
        var title = WebMasterData.Instance.Master?.masterTitle?.Find(row => row.id == reward?.title_id);
        if (reward != null && title == null)
            Log.Line($"MasterTitle: id=[{reward.title_id}] NotFind!");
        else
            Common.SetTexture(picture.Get<Picture>(), CommonResourceLoad.LoadTextureIdolRank(title?.image_path ?? "Idolrank_00"));
    }

    internal static string RewardText(MasterEventReward? reward) =>
        reward == null ? "なし" : $"{WebMasterData.Instance.GetRewardName(reward.item_type, reward.item_id)}×{reward.item_count}";
}
