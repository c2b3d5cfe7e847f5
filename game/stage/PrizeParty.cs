using System.Collections;

namespace Velmira;

/// <summary>Shows prizes one at a time on a festive background. The previous ones are displayed on a shelf.</summary>
public sealed class PrizeParty : Component
{
    /// <summary>Delay in seconds before a new prize can be tapped. Keeps a double-click from taking two.</summary>
    const float MinTapInterval = 0.4f;

    /// <summary>Displays the prizes taken so far. Hidden while there are none.</summary>
    public SceneObject Shelf;

    /// <summary>The slots of the shelf. Empty ones are hidden.</summary>
    public Sprite[] Taken = [];

    bool isWaitingForTap;

    public IEnumerator Show(PrizeShow prize, int type, string id, int count)
    {
        prize.Icon.SpriteName = "";
        Common.SetIconAtlas(prize.Icon, type, id);
        return Show(prize, WebMasterData.Instance.GetRewardName(type, id), count);
    }

    public IEnumerator Show(PrizeShow prize, string name, int count)
    {
        prize.Name.Text = name == "" ? "" : $"{name}　×[emphasis]{count:N0}[-]";
        return Show(prize);
    }

    /// <summary>Shows a prize until the player takes it.</summary>
    public IEnumerator Show(PrizeShow prize)
    {
        bool isFirstPrize = !Self.Active;
        if (isFirstPrize)
            ClearShelf();

        Self.SetActive(true);
        prize.Self.SetActive(true);
        Common.PlaySe("RES_GIFT_GET");
        yield return Wait.Seconds(MinTapInterval);

        isWaitingForTap = true;
        while (isWaitingForTap)
            yield return null;

        prize.Self.SetActive(false);
        AddToShelf(prize.Icon);
    }

    public void PushOk()
    {
        if (!isWaitingForTap)
            return;
        isWaitingForTap = false;
        Common.PlaySe("SE_OK");
    }

    public void Close()
    {
        // Hide the shelf explicitly. Otherwise, a shelf that has just appeared would be visible during the fade-out.
        Shelf.SetActive(false);
        Self.SetActive(false);
    }

    void ClearShelf()
    {
        foreach (var slot in Taken)
            slot.Self.SetActive(false);
    }

    void AddToShelf(Sprite icon)
    {
        var freeSlot = Array.Find(Taken, static slot => !slot.Self.Active);
        if (icon.SpriteName == "" || freeSlot == null)
            return;

        freeSlot.Atlas = icon.Atlas;
        freeSlot.SpriteName = icon.SpriteName;
        freeSlot.Self.SetActive(true);
        Shelf.SetActive(true);
    }
}
