namespace Velmira;

/// <summary>A card with which a player reached a place.</summary>
public sealed class DeckCard : Component
{
    public Sprite Icon;
    public Label Name, Level;

    public void Show(string id, int level)
    {
        Common.SetIconAtlas(Icon, ItemKind.Card, id);
        Name.Text = CharacterCardData.GetCardNameCR(3, WebMasterData.Instance.GetCardName(id), 0);
        Level.Text = "Lv" + level;
    }
}
