namespace Velmira;

/// <summary>Slot for a selected card on a confirmation page.</summary>
public class ChosenCard : Component
{
    /// <summary>Badge with the level.</summary>
    public SceneObject Level;

    public Label LevelNumber;

    public CharacterCardData? Card { get; private set; }

    /// <summary>Shows the cards in the slots of a page and hides the other slots.</summary>
    public static void ShowAll(SceneObject page, List<CharacterCardData> cards)
    {
        var slots = page.GetAll<ChosenCard>(includeHidden: true);
        for (int i = 0; i < slots.Length; i++)
            slots[i].Show(cards.ElementAtOrDefault(i));
    }

    void Show(CharacterCardData? card)
    {
        Card = card;
        Self.SetActive(card != null);
        if (card == null)
            return;

        CharacterData.Instance.SetIconAtlasInList(Get<Sprite>(), card.CardId);
        Level.SetActive(!card.SynthesisOnly);
        LevelNumber.Text = card.Level.ToString();
    }
}
