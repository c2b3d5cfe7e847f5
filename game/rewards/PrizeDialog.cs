namespace Velmira;

public sealed class PrizeDialog : Component
{
    public Sprite Icon;
    public Label Name;

    /// <summary>Optional description.</summary>
    public Label? Text;

    public void Show(int item_type, string item_id, int count, string text = "")
    {
        Common.SetIconAtlas(Icon, item_type, item_id);
        Name.Text = CharacterCardData.GetCardNameCR(item_type, WebMasterData.Instance.GetRewardName(item_type, item_id), count);
        if (Text != null)
            Text.Text = text;
        Self.SetActive(true);
    }
}
