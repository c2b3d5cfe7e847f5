namespace Velmira;

/// <summary>A collection event: its stages hold ornaments for a tree, and points bring rewards too.</summary>
public class StoryEventCollection : StoryEventPanel
{
    public SceneObject DetailObj;
    public SceneObject EventReward;

    /// <summary>Tints the rewards that are still to be reached.</summary>
    public Color GrayColor = new(1, 1, 1);

    public override void MakeHud()
    {
        base.MakeHud();
        SetBanner(DetailObj.Child(0));
        Set(DetailObj.Child(1), true, WebMasterData.Instance.GetMessage(182));
        SetStamina(DetailObj.Child(3), IsOpen);
        DetailObj.Child(4).SetActive(Range < HomeEvent.TimeRangeT.End);
        DetailObj.Child(5).SetActive(!IsOver);
        DetailObj.Child(6).SetActive(IsOpen);
        SetTimes(DetailObj.Child(8), DetailObj.Child(7));
        SetItemCount(DetailObj.Child(10));
        MakeReward();
    }

    void MakeReward()
    {
        var icons = SetRewardIcons(DetailObj.Child(2));
        for (int i = 0; i < icons.Count; i++)
            icons[i].Get<Sprite>().Color = Episode.EventReward[i].point <= Score ? new Color(1, 1, 1) : GrayColor;
        var (_, part) = GetProgress();
        EventReward.Child(0).Get<Label>().Text = "進捗度 " + Percent(part);
        SetBar(EventReward.Child(1), part);
    }
}
