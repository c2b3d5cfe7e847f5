using net;

namespace Velmira;

/// <summary>A day of the stamp card, or a birthday present.</summary>
public sealed class DayBox : Component
{
    public Sprite Item;
    public Label Count;
    public AnimPlayer Stamp;

    /// <summary>Light behind what the player gets now, and the word over what comes tomorrow.</summary>
    public SceneObject Today, Next;

    public void Show(MasterLoginBonusReward reward, bool today, bool next)
    {
        Common.SetIconAtlas(Item, reward.item_type, reward.item_id);
        Count.Text = $"{reward.item_count:N0}";
        Today.SetActive(today);
        Next.SetActive(next);
        Stamp.Self.SetActive(false);
    }

    public void ShowStamp(bool animated)
    {
        Stamp.Enabled = animated;
        Stamp.Self.SetActive(true);
    }
}
