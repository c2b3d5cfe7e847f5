namespace Velmira;

/// <summary>A card from the team that achieved a score in the ranking.</summary>
public sealed class DeckCard : Component
{
    public Sprite Icon;
    public Label Name, Level;

    public void Show(string id, int level)
    {
        Common.SetIconAtlas(Icon, ItemKind.Card, id);
        Name.Text = CharacterCardData.GetCardNameCR(ItemKind.Card, WebMasterData.Instance.GetCardName(id), value: 1);
        Level.Text = "Lv" + level;
    }
}
