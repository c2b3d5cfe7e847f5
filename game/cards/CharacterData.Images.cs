namespace Velmira;

/// <summary>Loads card images, including those for a stage's special attack.</summary>
public partial class CharacterData
{
    /// <summary>Returns the image of any card in the master data, whether or not the player owns it.</summary>
    public static Texture LoadCharaTexture(string card_id, CharaTexType tex_type)
    {
        if (CharacterCardData.FindMasterCard(card_id) is not { } card)
            return Instance.CharaTexPadding;

        Texture? texture = tex_type switch
        {
            CharaTexType.ICON => CommonResourceLoad.LoadTextureIcon(card.iconimage_path),
            CharaTexType.WHOLE => CommonResourceLoad.LoadTextureWhole(card.fullimage_path),
            CharaTexType.CARD => CommonResourceLoad.LoadTextureCard(card.cardimage_path),
            _ => CommonResourceLoad.LoadTextureCardSmall(card.cardimage_path + "_S"),
        };
        return GetTextureOrPlaceholder(texture);
    }

    /// <summary>Shows the icon of any card in the master data, whether or not the player owns it.</summary>
    public static void SetIconAtlasInMaster(Sprite sprite, string card_id)
    {
        if (Master != null && CardIcon.Instance != null)
            CardIcon.Instance.SetIcon(sprite, CharacterCardData.FindMasterCard(card_id)?.iconimage_path ?? CharacterCardData.UnknownIcon);
    }

    public Texture GetCharaTexture(CharacterCardData? card, CharaTexType tex_type)
    {
        if (card == null)
            return CharaTexPadding;

        Texture? texture = tex_type switch
        {
            CharaTexType.ICON => card.LoadTexIcon(),
            CharaTexType.WHOLE => card.LoadTexWhole(),
            CharaTexType.CARD => card.LoadTexCard(),
            _ => card.PathTexCard == "" ? null : CommonResourceLoad.LoadTextureCardSmall(card.PathTexCard + "_S"),
        };
        return GetTextureOrPlaceholder(texture);
    }

    public Texture GetCharaTexture(string card_id, CharaTexType tex_type) => GetCharaTexture(FindByCardId(card_id), tex_type);

    public bool SetIconAtlasInList(Sprite sprite, string card_id)
    {
        if (FindByCardId(card_id) is { } ownedCard)
            return ownedCard.SetIconAtlas(sprite);
        ShowUnknownCardIcon(sprite);
        return false;
    }

    /// <summary>Queues an image for loading and shows it on the widget when it is ready.</summary>
    public void LoadCharaTexture(CharacterCardData? card, Picture widget, CharaTexType tex_type)
    {
        if (card == null)
            return;

        switch (tex_type)
        {
            case CharaTexType.ICON:
                CommonResourceLoad.LoadTextureIcon(GetImagePath(card.PathTexIconSp, card.PathTexIcon), widget);
                break;
            case CharaTexType.WHOLE:
                CommonResourceLoad.LoadTextureWhole(GetImagePath(card.PathTexWholeSp, card.PathTexWhole), widget);
                break;
            case CharaTexType.CARD:
                CommonResourceLoad.LoadTextureCard(GetImagePath(card.PathTexCardSp, card.PathTexCard), widget);
                break;
            default:
                CommonResourceLoad.LoadTextureCardSmall(card.PathTexCard + "_S", widget);
                break;
        }
    }

    /// <summary>Frees the texture, unless it is a placeholder or shared.</summary>
    public void UnloadTexture(Texture? tex)
    {
        bool isPlaceholder = tex == IconTexLoading || tex == CharaTexPadding;
        if (tex != null && !isPlaceholder && tex.Owned)
            tex.End();
    }

    /// <summary>Sets the images and bonus rates of all cards that have a special attack in the stage.</summary>
    public void SetupCharaSpTexture(string stage_id)
    {
        if (Master == null)
            return;

        foreach (var chara in m_chara_list)
            SetupSpecialAttack(chara, stage_id);

        if (Team is { } team)
        {
            PazzleData.SetupCardSpattack(team.Deck, stage_id);
            PazzleData.SetupTeamUnit(team.Deck);
        }
    }

    public void ResetCharaSpTexture()
    {
        foreach (var chara in m_chara_list)
        {
            chara.PathTexIconSp = chara.PathTexWholeSp = chara.PathTexCardSp = null;
            chara.SpAtkFriendRate = chara.SpAtkLuckRate = 1;
        }
    }

    /// <summary>Sets the card's images and bonus rates if it has a special attack in the stage.</summary>
    static void SetupSpecialAttack(CharacterCardData chara, string stageId)
    {
        var specialAttack = Master?.masterCardSpattack?.Find(row => row.card_id == chara.CardId && row.stage_id == stageId);
        if (specialAttack == null || CharacterCardData.FindMasterCard(chara.CardId) is not { } card)
            return;

        chara.PathTexIconSp = card.sp_iconimage_path;
        chara.PathTexWholeSp = card.sp_fullimage_path;
        chara.PathTexCardSp = card.sp_cardimage_path;

        chara.SpAtkFriendRate = specialAttack.friend_effect_ratio / 100f;
        chara.SpAtkLuckRate = specialAttack.luck_effect_ratio / 100f;
    }

    static void ShowUnknownCardIcon(Sprite sprite)
    {
        if (CardIcon.Instance != null)
            CardIcon.Instance.SetIcon(sprite, CharacterCardData.UnknownIcon);
    }

    static string GetImagePath(string? specialPath, string normalPath) => string.IsNullOrEmpty(specialPath) ? normalPath : specialPath;

    static Texture GetTextureOrPlaceholder(Texture? texture) => texture != null ? texture : Instance.CharaTexPadding;
}
