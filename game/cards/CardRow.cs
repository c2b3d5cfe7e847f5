using System.Globalization;

namespace Velmira;

/// <summary>
/// A row of chosen cards on a confirmation page. The places are named "…_0", "…_1" and so on; the first child of each is the
/// level badge.
/// </summary>
public static class CardRow
{
    public static void Setup(SceneObject row, List<CharacterCardData> cards, int places)
    {
        for (int i = 0; i < places; i++)
        {
            var place = kx_uo.FindChildContains(row, "_" + i.ToString(CultureInfo.InvariantCulture), false);
            place.SetActive(i < cards.Count);
            if (i >= cards.Count)
                continue;
            CharacterData.Instance.SetIconAtlasInList(place.Get<Sprite>(), cards[i].CardId);
            var level = place.Child(0);
            level.SetActive(!cards[i].SynthesisOnly);
            level.Child(0).Get<Label>().Text = cards[i].Level.ToString(CultureInfo.InvariantCulture);
        }
    }

    /// <summary>The card of a tapped place, or null.</summary>
    public static CharacterCardData? Find(SceneObject place, List<CharacterCardData> cards)
    {
        string[] parts = place.Name.Split('_');
        return parts.Length > 2 && int.TryParse(parts[2], CultureInfo.InvariantCulture, out int index) ? cards.ElementAtOrDefault(index) : null;
    }
}
