namespace Velmira;

/// <summary>A plain event: points bring rewards.</summary>
public class StoryEventDetail : StoryEventPanel
{
    public SceneObject DetailObj;

    /// <summary>What comes next; it is shown below the list of stages.</summary>
    public SceneObject EventReward;

    public override void MakeHud()
    {
        base.MakeHud();
        SetBanner(DetailObj.Child(0));
        Set(DetailObj.Child(1), true, WebMasterData.Instance.GetMessage(182));
        SetRewardIcons(DetailObj.Child(2));
        DetailObj.Child(3).SetActive(IsOpen);
        SetTimes(DetailObj.Child(5), DetailObj.Child(4));
        SetItemCount(DetailObj.Child(6));
    }

    public void MakeReward()
    {
        base.MakeHud();
        var (reward, part) = GetProgress();
        EventReward.Child(0).Get<Label>().Text = reward == null ? "" : WebMasterData.Instance.GetRewardName(reward.item_type, reward.item_id)
            + (reward.item_type == ItemKind.Card && reward.item_count == 1 ? "" : $"×{reward.item_count}");
        EventReward.Child(1).Get<Label>().Text = Percent(part);
        SetBar(EventReward.Child(2), part);
        EventReward.Child(4).Child(0).SetActive(false);
        if (reward != null)
            Common.SetIconAtlas(EventReward.Child(4).Get<Sprite>(), reward.item_type, reward.item_id);
    }
}
