namespace Velmira;

/// <summary>One of the cards that a player used for a ranked score.</summary>
public sealed class DeckCard : Component
{
    public Sprite Icon;
    public Label Name, Level;

    public void Show(string id, int level)
    {
        Common.SetIconAtlas(Icon, ItemKind.Card, id);
        Name.Text = CharacterCardData.GetCardNameCR(ItemKind.Card, WebMasterData.Instance.GetCardName(id), 0);
        Level.Text = "Lv" + level;
    }
}
