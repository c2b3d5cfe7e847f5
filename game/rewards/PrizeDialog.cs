namespace Velmira;

public sealed class PrizeDialog : Component
{
    public Sprite Icon;
    public Label Name;

    /// <summary>Optional description.</summary>
    public Label? Text;

    public void Show(int item_type, string item_id, int count, string description = "")
    {
        Common.SetIconAtlas(Icon, item_type, item_id);
        string name = WebMasterData.Instance.GetRewardName(item_type, item_id);
        string nameAndCount = CharacterCardData.GetCardNameCR(item_type, name, count);
        Name.Text = nameAndCount;
        if (Text != null)
            Text.Text = description;
        Self.SetActive(true);
    }
}
