namespace Velmira;

/// <summary>A card on the gacha result screen.</summary>
public sealed class ResultCard : Component
{
    public Picture Picture;
    public Label Level, Rarity, Name;
    public SceneObject New;

    /// <summary>Text colors by rarity, lowest first.</summary>
    public Color[] RarityColors = [];

    public void Show(CharacterCardData card, bool isNew)
    {
        CharacterData.Instance.LoadCharaTexture(card, Picture, CharacterData.CharaTexType.CARD);
        Level.Self.SetActive(!card.SynthesisOnly);
        Level.Text = $"Lv{card.Level}";
        Rarity.Text = ((RarityT)card.Rare).ToString();
        Rarity.Color = RarityColors[Math.Clamp(card.Rare, 1, RarityColors.Length) - 1];

        // All material cards belong to the same character, so show the card's own name instead.
        string? idolName = card.SynthesisOnly ? null : FindIdolName(card);
        Name.Text = idolName ?? card.Name;
        New.SetActive(isNew);
    }

    static string? FindIdolName(CharacterCardData card) =>
        WebMasterData.Instance.Master.masterCharacter?.Find(row => row.id == card.GetCharaId())?.name;
}
