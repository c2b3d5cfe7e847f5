using System.Collections;
using net;

namespace Velmira;

/// <summary>The part of the result screen that shows the prizes of the stage one after the other.</summary>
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

    // Whether to open the screen for new picture pieces or new music record pieces after the result.
    bool shouldOpenPictureScreen;
    bool shouldOpenMusicRecordScreen;

    IEnumerable<PazzleTelopBox> CollectedOrnaments => collectionItems.Where(static box => box.ItemNum > 0);

    IEnumerator ShowPrizes()
    {
        if (previousRank < currentRank)
            yield return ShowRankUp(previousRank, currentRank, GetMaxStamina(previousRank), GetMaxStamina(currentRank));

        bool isFirstClear = PazzleData.StoryState != StoryState.Cleared;
        if (isFirstClear && stageData is { first_gift_id.Length: > 0 } stage)
            yield return PanelDialog.Show(RootFirstGift, stage.first_gift_type, stage.first_gift_id, stage.first_gift_count);
        yield return ShowClearRankRewards();

        foreach (var box in CollectedOrnaments)
        {
            if (OrnamentMascot.Find(box.ItemId) is { } mascot)
                RootOrnament.Icon.SpriteName = mascot.PieceSprite;
            yield return PanelDialog.Show(RootOrnament, WebMasterData.Instance.GetItemName(box.ItemId), box.ItemNum);
        }

        if (pictureWithNewPiece != null)
            yield return ShowPicturePiece(pictureWithNewPiece.galleryId);
        if (musicRecordWithNewPiece != null)
            yield return ShowMusicRecordPiece(musicRecordWithNewPiece.soundCollectionId);

        PanelDialog.Close();
    }

    IEnumerator ShowClearRankRewards()
    {
        for (int i = 0; i < clearRankRewards.Count; i++)
        {
            // Some ranks have no reward.
            if (clearRankRewards[i] is not { itemId.Length: > 0 } reward)
                continue;

            // The rewards are in ascending order of rank, ending with the rank that was reached.
            int ranksBelowReached = clearRankRewards.Count - 1 - i;
            SetClearRank(reachedRank - ranksBelowReached);
            yield return PanelDialog.Show(RootClearRank, reward.itemType, reward.itemId, reward.count);
        }
    }

    IEnumerator ShowPicturePiece(string galleryId)
    {
        OpenPanelMain.GalleryID = galleryId;
        shouldOpenPictureScreen = true;
        string? icon = Master?.masterGalleryParts?.Find(row => row.gallery_id == galleryId)?.image_path;
        return ShowPicturePieceDialog(icon, WebMasterData.Instance.GetMessage(MessageId.GalleryPanelWon));
    }

    IEnumerator ShowMusicRecordPiece(string recordId)
    {
        OpenSoundPanelMain.GalleryID = recordId;
        for (int i = 0; i < OpenSoundPanelMain.PartsID.Length; i++)
            OpenSoundPanelMain.PartsID[i] = i < musicRecordPieceIds.Count ? musicRecordPieceIds[i] : "";
        shouldOpenMusicRecordScreen = true;

        string? icon = Master?.masterSoundCollectionParts?.Find(row => row.sound_collection_id == recordId)?.image_path;
        return ShowMusicRecordPieceDialog(icon, WebMasterData.Instance.GetMessage(MessageId.RecordPanelWon));
    }

    IEnumerator ShowRankUp(int oldRank, int newRank, int oldStamina, int newStamina)
    {
        LabelRankFrom.Text = $"{oldRank}";
        LabelRankTo.Text = $"{newRank}";
        LabelStaminaFrom.Text = $"{oldStamina}";
        LabelStaminaTo.Text = $"{newStamina}";
        return PanelDialog.Show(RootRankUp);
    }

    void SetClearRank(int rank)
    {
        string stamp = RankStamps.ElementAtOrDefault(rank) ?? "";
        SpriteClearRank.SpriteName = stamp.Replace("RST_", "RST_Result_");
    }

    IEnumerator ShowPicturePieceDialog(string? icon, string text)
    {
        Common.SetTexture(TexClearBonus, CommonResourceLoad.LoadTextureGalleryIcon(icon ?? ""));
        LabelClearBonus.Text = text;
        return PanelDialog.Show(RootClearBonus);
    }

    IEnumerator ShowMusicRecordPieceDialog(string? icon, string text)
    {
        Common.SetTexture(TexSoundCollection, CommonResourceLoad.LoadTextureSoundJacketIcon(icon ?? ""));
        LabelSoundCollection.Text = text;
        return PanelDialog.Show(RootSoundCollection);
    }

    static int GetMaxStamina(int rank) => Master?.masterUserRank?.Find(row => row.rank == rank)?.stamina ?? 0;
}
