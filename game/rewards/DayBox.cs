using net;

namespace Velmira;

/// <summary>A reward on the login bonus page: a day on the stamp card, or a birthday present.</summary>
public sealed class DayBox : Component
{
    public Sprite Item;
    public Label Count;
    public AnimPlayer Stamp;

    // The light behind today's reward, and the label that marks tomorrow's reward.
    public SceneObject Today, Next;

    public void Show(MasterLoginBonusReward reward, bool isToday, bool isNext)
    {
        Common.SetIconAtlas(Item, reward.item_type, reward.item_id);
        Count.Text = $"{reward.item_count:N0}";
        Today.SetActive(isToday);
        Next.SetActive(isNext);
        Stamp.Self.SetActive(false);
    }

    public void ShowStamp(bool animated)
    {
        Stamp.Enabled = animated;
        Stamp.Self.SetActive(true);
    }
}
