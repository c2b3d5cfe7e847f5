using System.Collections;
using net;

namespace Velmira;

/// <summary>The prizes of the play, one after the other.</summary>
public partial class SceneGameResult
{
    public PrizeParty PanelDialog;

    public PrizeShow RootRankUp;
    public Label LabelRankFrom;
    public Label LabelRankTo;
    public Label LabelStaminaFrom;
    public Label LabelStaminaTo;

    public PrizeShow RootFirstGift;

    public PrizeShow RootClearRank;
    public Sprite SpriteClearRank;

    public PrizeShow RootOrnament;

    public PrizeShow RootClearBonus;
    public Label LabelClearBonus;
    public Picture TexClearBonus;

    public PrizeShow RootSoundCollection;
    public Label LabelSoundCollection;
    public Picture TexSoundCollection;

    /// <summary>The way out leads over the opening of the pieces that were won.</summary>
    bool m_go_gallery;

    bool m_go_soundcollection;

    IEnumerable<PazzleTelopBox> Ornaments => m_collection_item_get.Where(static box => box.ItemNum > 0);

    IEnumerator ShowDialogs()
    {
        if (m_rank_from < m_rank_to)
            yield return ShowRankUp(m_rank_from, m_rank_to, StaminaOf(m_rank_from), StaminaOf(m_rank_to));
        if (PazzleData.StoryState != StoryState.Cleared && m_master_stage is { first_gift_id: { Length: > 0 } gift } stage)
            yield return PanelDialog.Show(RootFirstGift, stage.first_gift_type, gift, stage.first_gift_count);
        for (int i = 0; i < m_get_rankup_reward.Count; i++)
        {
            // Some ranks have no gift.
            if (m_get_rankup_reward[i] is not { itemId.Length: > 0 } reward)
                continue;
            // The last gift is for the rank just reached.
            SetClearRank(m_clearRank - (m_get_rankup_reward.Count - 1 - i));
            yield return PanelDialog.Show(RootClearRank, reward.itemType, reward.itemId, reward.count);
        }
        foreach (var box in Ornaments)
        {
            RootOrnament.Icon.SpriteName = OrnamentCollection.PieceOf(box.ItemId) ?? RootOrnament.Icon.SpriteName;
            yield return PanelDialog.Show(RootOrnament, WebMasterData.Instance.GetItemName(box.ItemId), box.ItemNum);
        }
        if (m_get_gallery is { galleryId: var gallery })
        {
            OpenPanelMain.GalleryID = gallery;
            m_go_gallery = true;
            yield return ShowGalleryPart(
                Master?.masterGalleryParts?.Find(row => row.gallery_id == gallery)?.image_path, WebMasterData.Instance.GetMessage(MessageId.PicturePieceWon));
        }
        if (m_get_sound is { soundCollectionId: var record })
        {
            OpenSoundPanelMain.GalleryID = record;
            for (int i = 0; i < OpenSoundPanelMain.PartsID.Length; i++)
                OpenSoundPanelMain.PartsID[i] = i < m_present_sound_collection_parts.Count ? m_present_sound_collection_parts[i] : "";
            m_go_soundcollection = true;
            yield return ShowSoundPart(
                Master?.masterSoundCollectionParts?.Find(row => row.sound_collection_id == record)?.image_path, WebMasterData.Instance.GetMessage(MessageId.RecordPieceWon));
        }
        PanelDialog.Close();
    }

    IEnumerator ShowRankUp(int from, int to, int staminaFrom, int staminaTo)
    {
        (LabelRankFrom.Text, LabelRankTo.Text) = ($"{from}", $"{to}");
        (LabelStaminaFrom.Text, LabelStaminaTo.Text) = ($"{staminaFrom}", $"{staminaTo}");
        return PanelDialog.Show(RootRankUp);
    }

    void SetClearRank(int rank) => SpriteClearRank.SpriteName = Stamps.ElementAtOrDefault(rank)?.Replace("RST_", "RST_Result_") ?? "";

    IEnumerator ShowGalleryPart(string? icon, string text)
    {
        Common.SetTexture(TexClearBonus, CommonResourceLoad.LoadTextureGalleryIcon(icon ?? ""));
        LabelClearBonus.Text = text;
        return PanelDialog.Show(RootClearBonus);
    }

    IEnumerator ShowSoundPart(string? icon, string text)
    {
        Common.SetTexture(TexSoundCollection, CommonResourceLoad.LoadTextureSoundJacketIcon(icon ?? ""));
        LabelSoundCollection.Text = text;
        return PanelDialog.Show(RootSoundCollection);
    }

    static int StaminaOf(int rank) => Master?.masterUserRank?.Find(row => row.rank == rank)?.stamina ?? 0;
}
