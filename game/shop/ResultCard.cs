namespace Velmira;

/// <summary>A card that was drawn.</summary>
public sealed class ResultCard : Component
{
    public Picture Picture;
    public Label Level, Rarity, Name;
    public SceneObject New;

    /// <summary>By class, from N on.</summary>
    public Color[] RarityColors = [];

    public void Show(CharacterCardData card, bool isNew)
    {
        CharacterData.Instance.LoadCharaTexture(card, Picture, CharacterData.CharaTexType.CARD);
        Level.Self.SetActive(!card.SynthesisOnly);
        Level.Text = $"Lv{card.Level}";
        Rarity.Text = ((RarityT)card.Rare).ToString();
        Rarity.Color = RarityColors[Math.Clamp(card.Rare, 1, RarityColors.Length) - 1];
        // An idol's costume can be seen; a note is the shopkeeper's, but not called like him.
        string? idol = card.SynthesisOnly ? null : WebMasterData.Instance.Master.masterCharacter?.Find(row => row.id == card.GetCharaId())?.name;
        Name.Text = idol ?? card.Name;
        New.SetActive(isNew);
    }
}
