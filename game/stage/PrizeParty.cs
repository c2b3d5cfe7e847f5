using System.Collections;

namespace Velmira;

/// <summary>The festive ground on which the result hands over prizes, one at a time. On its shelf stands what was taken.</summary>
public sealed class PrizeParty : Component
{
    /// <summary>Seconds between the clicks of a slow double click, which must not take two prizes at once.</summary>
    const float MinTapInterval = 0.4f;

    /// <summary>Comes with the first thing that stands on it: an empty one would tell of prizes that nobody got.</summary>
    public SceneObject Shelf;

    /// <summary>The places of the shelf; hidden while they are empty.</summary>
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

    /// <summary>Until the player has taken the prize.</summary>
    public IEnumerator Show(PrizeShow prize)
    {
        // Each party begins with an empty shelf.
        if (!Self.Active)
            Array.ForEach(Taken, static slot => slot.Self.SetActive(false));
        Self.SetActive(true);
        prize.Self.SetActive(true);
        Common.PlaySe("RES_GIFT_GET");
        yield return Wait.Seconds(MinTapInterval);
        isWaitingForTap = true;
        while (isWaitingForTap)
            yield return null;
        prize.Self.SetActive(false);
        if (prize.Icon.SpriteName != "" && Array.Find(Taken, static slot => !slot.Self.Active) is { } freeSlot)
        {
            (freeSlot.Atlas, freeSlot.SpriteName) = (prize.Icon.Atlas, prize.Icon.SpriteName);
            freeSlot.Self.SetActive(true);
            Shelf.SetActive(true);
        }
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
        // The shelf first: one that came just now is not seen in what fades.
        Shelf.SetActive(false);
        Self.SetActive(false);
    }
}
