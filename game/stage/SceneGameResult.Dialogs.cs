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
    bool opensPicturePiece;

    bool opensRecordPiece;

    IEnumerable<PazzleTelopBox> CollectedOrnaments => collectionItems.Where(static box => box.ItemNum > 0);

    IEnumerator ShowPrizes()
    {
        if (previousRank < currentRank)
            yield return ShowRankUp(previousRank, currentRank, GetMaxStamina(previousRank), GetMaxStamina(currentRank));
        if (PazzleData.StoryState != StoryState.Cleared && stageData is { first_gift_id: { Length: > 0 } giftId } stage)
            yield return PanelDialog.Show(RootFirstGift, stage.first_gift_type, giftId, stage.first_gift_count);
        for (int i = 0; i < clearRankRewards.Count; i++)
        {
            // Some ranks have no gift.
            if (clearRankRewards[i] is not { itemId.Length: > 0 } reward)
                continue;
            // The last gift is for the rank just reached.
            SetClearRank(reachedRank - (clearRankRewards.Count - 1 - i));
            yield return PanelDialog.Show(RootClearRank, reward.itemType, reward.itemId, reward.count);
        }
        foreach (var box in CollectedOrnaments)
        {
            RootOrnament.Icon.SpriteName = OrnamentCollection.GetPieceSprite(box.ItemId) ?? RootOrnament.Icon.SpriteName;
            yield return PanelDialog.Show(RootOrnament, WebMasterData.Instance.GetItemName(box.ItemId), box.ItemNum);
        }
        if (pictureWithNewPiece is { galleryId: var galleryId })
        {
            OpenPanelMain.GalleryID = galleryId;
            opensPicturePiece = true;
            yield return ShowGalleryPart(
                Master?.masterGalleryParts?.Find(row => row.gallery_id == galleryId)?.image_path, WebMasterData.Instance.GetMessage(MessageId.GalleryPieceWon));
        }
        if (recordWithNewPiece is { soundCollectionId: var recordId })
        {
            OpenSoundPanelMain.GalleryID = recordId;
            for (int i = 0; i < OpenSoundPanelMain.PartsID.Length; i++)
                OpenSoundPanelMain.PartsID[i] = i < recordPieceIds.Count ? recordPieceIds[i] : "";
            opensRecordPiece = true;
            yield return ShowSoundPart(
                Master?.masterSoundCollectionParts?.Find(row => row.sound_collection_id == recordId)?.image_path, WebMasterData.Instance.GetMessage(MessageId.JacketPieceWon));
        }
        PanelDialog.Close();
    }

    IEnumerator ShowRankUp(int oldRank, int newRank, int oldStamina, int newStamina)
    {
        (LabelRankFrom.Text, LabelRankTo.Text) = ($"{oldRank}", $"{newRank}");
        (LabelStaminaFrom.Text, LabelStaminaTo.Text) = ($"{oldStamina}", $"{newStamina}");
        return PanelDialog.Show(RootRankUp);
    }

    void SetClearRank(int rank) => SpriteClearRank.SpriteName = RankStamps.ElementAtOrDefault(rank)?.Replace("RST_", "RST_Result_") ?? "";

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

    static int GetMaxStamina(int rank) => Master?.masterUserRank?.Find(row => row.rank == rank)?.stamina ?? 0;
}
