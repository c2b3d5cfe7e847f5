using System.Collections;

namespace Velmira;

/// <summary>The rewards that get a dialog of their own, one after the other.</summary>
public partial class SceneGameResult
{
    /// <summary>A double tap must not take two rewards at once.</summary>
    const float DialogSeconds = 0.3f;

    /// <summary>The state of a stage that the player had cleared before.</summary>
    const int Cleared = 3;

    public SceneObject PanelDialog;

    public SceneObject RootRankUp;
    public Label LabelRankFrom;
    public Label LabelRankTo;
    public Label LabelStaminaFrom;
    public Label LabelStaminaTo;

    public SceneObject RootFirstGift;
    public Label LabelGift;
    public Label LabelGiftNum;
    public Sprite SpriteGift;

    public SceneObject RootClearRank;
    public Label LabelClearRank;
    public Label LabelClearRankNum;
    public Sprite IconClearRank;
    public Sprite SpriteClearRank;

    public SceneObject RootOrnament;
    public Label LabelOrnament;
    public Label LabelOrnamentNum;
    public Sprite TexOrnament;

    public SceneObject RootClearBonus;
    public Label LabelClearBonus;
    public Picture TexClearBonus;

    public SceneObject RootSoundCollection;
    public Label LabelSoundCollection;
    public Picture TexSoundCollection;

    bool m_dialog_open;

    /// <summary>The way out leads over the opening of the pieces that were won.</summary>
    bool m_go_gallery;

    bool m_go_soundcollection;

    IEnumerable<PazzleTelopBox> Ornaments => m_collection_item_get.Where(static box => box.ItemNum > 0);

    public void PushOkReward()
    {
        if (!m_dialog_open)
            return;
        m_dialog_open = false;
        Common.PlaySe("SE_OK");
    }

    IEnumerator ShowDialogs()
    {
        if (m_rank_from < m_rank_to)
            yield return ShowRankUp(m_rank_from, m_rank_to, StaminaOf(m_rank_from), StaminaOf(m_rank_to));
        if (PazzleData.StoryState != Cleared && m_master_stage is { first_gift_id: { Length: > 0 } gift } stage)
        {
            Common.SetIconAtlas(SpriteGift, stage.first_gift_type, gift);
            yield return ShowGift(NameOf(stage.first_gift_type, gift), stage.first_gift_count);
        }
        for (int i = 0; i < m_get_rankup_reward.Count; i++)
        {
            // The last gift is for the rank just reached.
            int rank = m_clearRank - (m_get_rankup_reward.Count - 1 - i);
            var reward = m_get_rankup_reward[i];
            Common.SetIconAtlas(IconClearRank, reward.itemType, reward.itemId);
            yield return ShowClearRank(rank, NameOf(reward.itemType, reward.itemId), reward.count);
        }
        foreach (var box in Ornaments)
        {
            TexOrnament.SpriteName = box.ItemId.Replace("omt_", "piece_");
            yield return ShowOrnament(WebMasterData.Instance.GetItemName(box.ItemId), box.ItemNum);
        }
        if (m_get_gallery is { galleryId: var gallery })
        {
            OpenPanelMain.GalleryID = gallery;
            m_go_gallery = true;
            yield return ShowGalleryPart(
                Master?.masterGalleryParts?.Find(row => row.gallery_id == gallery)?.image_path, WebMasterData.Instance.GetMessage(80));
        }
        if (m_get_sound is { soundCollectionId: var record })
        {
            OpenSoundPanelMain.GalleryID = record;
            for (int i = 0; i < OpenSoundPanelMain.PartsID.Length; i++)
                OpenSoundPanelMain.PartsID[i] = i < m_present_sound_collection_parts.Count ? m_present_sound_collection_parts[i] : "";
            m_go_soundcollection = true;
            yield return ShowSoundPart(
                Master?.masterSoundCollectionParts?.Find(row => row.sound_collection_id == record)?.image_path, WebMasterData.Instance.GetMessage(88));
        }
        PanelDialog.SetActive(false);
    }

    IEnumerator ShowRankUp(int from, int to, int staminaFrom, int staminaTo)
    {
        (LabelRankFrom.Text, LabelRankTo.Text) = ($"{from}", $"{to}");
        (LabelStaminaFrom.Text, LabelStaminaTo.Text) = ($"{staminaFrom}", $"{staminaTo}");
        return ShowReward(RootRankUp);
    }

    IEnumerator ShowGift(string name, int count)
    {
        (LabelGift.Text, LabelGiftNum.Text) = (name + "　×", $"{count}");
        return ShowReward(RootFirstGift);
    }

    IEnumerator ShowClearRank(int rank, string name, int count)
    {
        SpriteClearRank.SpriteName = Stamps[rank].Replace("RST_", "RST_Result_");
        (LabelClearRank.Text, LabelClearRankNum.Text) = (name + "　×", $"{count}");
        return ShowReward(RootClearRank);
    }

    IEnumerator ShowOrnament(string name, int count)
    {
        (LabelOrnament.Text, LabelOrnamentNum.Text) = (name + "　×", $"{count}");
        return ShowReward(RootOrnament);
    }

    IEnumerator ShowGalleryPart(string? icon, string text)
    {
        Common.SetTexture(TexClearBonus, CommonResourceLoad.LoadTextureGalleryIcon(icon ?? ""));
        LabelClearBonus.Text = text;
        return ShowReward(RootClearBonus);
    }

    IEnumerator ShowSoundPart(string? icon, string text)
    {
        Common.SetTexture(TexSoundCollection, CommonResourceLoad.LoadTextureSoundJacketIcon(icon ?? ""));
        LabelSoundCollection.Text = text;
        return ShowReward(RootSoundCollection);
    }

    /// <summary>Until the player has taken the reward.</summary>
    IEnumerator ShowReward(SceneObject content)
    {
        PanelDialog.SetActive(true);
        content.SetActive(true);
        Common.PlaySe("RES_GIFT_GET");
        yield return Wait.Seconds(DialogSeconds);
        m_dialog_open = true;
        while (m_dialog_open)
            yield return null;
        content.SetActive(false);
    }

    static string NameOf(int type, string id) =>
        type == ItemKind.Card ? WebMasterData.Instance.GetCardName(id) : WebMasterData.Instance.GetItemName(id);

    static int StaminaOf(int rank) => Master?.masterUserRank?.Find(row => row.rank == rank)?.stamina ?? 0;
}
