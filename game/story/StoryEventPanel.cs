using net;

namespace Velmira;

/// <summary>What the panels of all kinds of events have in common.</summary>
public abstract class StoryEventPanel : StoryPanel
{
    const int RewardIconWidth = 110;

    /// <summary>Of a full bar.</summary>
    int barWidth;

    protected MasterEvent Event => Episode.Event;

    protected HomeEvent.TimeRangeT Range { get; private set; }

    protected bool IsOpen => Range == HomeEvent.TimeRangeT.Open;

    protected bool IsOver => Range > HomeEvent.TimeRangeT.Open;

    /// <summary>The player's points in the event.</summary>
    protected int Score { get; private set; }

    public override void MakeHud()
    {
        Range = HomeEvent.GetEventTimeRange(Event);
        Score = UserPrefs.Instance.User.EventScoresInfo.Find(score => score.eventId == Event.id)?.score ?? 0;
        Log.Line($"EventId={Event.id} Score={Score}");
    }

    protected void SetBanner(SceneObject banner) => Common.SetTexture(banner.Get<Picture>(),
        CommonResourceLoad.LoadTextureBanner(HomeEvent.GetEventTimeRangeBannerPath(Event, HomeEvent.BannerTypeT.Detail)));

    /// <summary>The time until the event begins or ends, or that it is over; one of the three labels is shown.</summary>
    protected void SetTimes(SceneObject rest, SceneObject start, SceneObject over)
    {
        Set(rest, IsOpen, "あと" + StoryMain.GetLeftTime(Event.close_at));
        Set(start, !IsOpen && !IsOver, "スタートまであと" + StoryMain.GetLeftTime(Event.open_at));
        Set(over, IsOver, WebMasterData.Instance.GetMessage(199));
    }

    /// <summary>The same with one label for the times before and after the event.</summary>
    protected void SetTimes(SceneObject rest, SceneObject startOrOver)
    {
        Set(rest, IsOpen, "あと" + StoryMain.GetLeftTime(Event.close_at));
        Set(startOrOver, !IsOpen, IsOver ? WebMasterData.Instance.GetMessage(184)
            : WebMasterData.Instance.GetMessage(183) + StoryMain.GetLeftTime(Event.open_at));
    }

    /// <summary>What the first stage costs, beside the button that starts it.</summary>
    protected void SetStamina(SceneObject box, bool shown) => Set(box, shown, $"{Episode.Chapter[0].Stage.stamina}");

    /// <summary>How many pieces of the event's item the player has.</summary>
    protected void SetItemCount(SceneObject count) => Set(count, !string.IsNullOrEmpty(Event.banner_item_id),
        $"{UserPrefs.Instance.User.ItemInfo.Find(item => item.itemId == Event.banner_item_id)?.count ?? 0}");

    /// <summary>The event's rewards side by side, as many as there are icons.</summary>
    /// <returns>The icons shown.</returns>
    protected List<SceneObject> SetRewardIcons(SceneObject row)
    {
        List<SceneObject> icons = [.. row.Children.Take(Episode.EventReward.Count)];
        for (int i = 0; i < row.ChildCount; i++)
            row.Child(i).SetActive(i < icons.Count);
        for (int i = 0; i < icons.Count; i++)
        {
            var reward = Episode.EventReward[i];
            Common.SetIconAtlas(icons[i].Get<Sprite>(), reward.item_type, reward.item_id);
            Set(icons[i].Child(0), reward.item_type != ItemKind.Card, $"{reward.item_count}");
            icons[i].Position = icons[i].Position with { X = (i - (icons.Count - 1) / 2f) * RewardIconWidth };
        }
        return icons;
    }

    /// <summary>The reward that comes next, or the last one, and how much of the way to it is done.</summary>
    protected (MasterEventReward? Reward, float Part) GetProgress()
    {
        var rewards = Episode.EventReward;
        if (rewards.Count == 0)
            return (null, 0);
        int next = rewards.FindIndex(reward => reward.point >= Score);
        if (next < 0)
            next = rewards.Count - 1;
        int from = next == 0 ? 0 : rewards[next - 1].point;
        int way = rewards[next].point - from;
        return (rewards[next], way <= 0 ? 1 : Math.Clamp((float)(Score - from) / way, 0, 1));
    }

    protected void SetBar(SceneObject bar, float part)
    {
        var sprite = bar.Get<Sprite>();
        barWidth = barWidth == 0 ? sprite.Width : barWidth;
        sprite.Width = (int)(part * barWidth);
    }

    protected static string Percent(float part) => $"{(int)(part * 100 + 0.5f)}%";
}
