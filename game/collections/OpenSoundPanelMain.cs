using System.Collections;
using net;

namespace Velmira;

/// <summary>Opens the panels of a record that were won in a stage.</summary>
public class OpenSoundPanelMain : PanelOpening
{
    /// <summary>The record.</summary>
    public static string GalleryID = "";

    /// <summary>The panels that lay in the boxes; "" where there is none.</summary>
    public static string[] PartsID = ["", "", "", "", ""];

    public SceneObject ArtBoad;

    protected override void OnStart()
    {
        Common.ShrinkToScreen(UiRoot, ArtBoad);
        StartRoutine(StartScene());
    }

    IEnumerator StartScene()
    {
        yield return null;
        var row = Master?.masterSoundCollection?.Find(static row => row.id == GalleryID);
        IPanels? record = User.SoundCollectionInfo.Find(static record => record.soundCollectionId == GalleryID);
        if (PartsID.All(static part => part == "") || row == null || record == null)
        {
            OpenStorySelect();
            yield break;
        }
        yield return ConfirmPanels(record, Send<ResponseSoundCollectionReceive>(static answer => WebAPI.SoundCollectionReceive(answer, GalleryID)),
            Send<ResponseSoundCollectionReceiveReward>(
                static answer => WebAPI.SoundCollectionReceiveReward(answer, GalleryID),
                static response => UserPrefs.Instance.UpdatePresentCount(response.presentCount, newPresents: 1)));
        if (!RequestSucceeded)
            yield break;

        foreach (var cover in ClosePanel)
            cover.SpriteName = SoundCollectionMain.GetCoverSprite(row);
        ShowOpenedPanels(row, CommonResourceLoad.LoadTextureSoundJacket(row.image_path), record);
        record.Confirm();
        List<int> newPanels = [.. PartsID.Select(static id => Master?.masterSoundCollectionParts?.Find(part => part.id == id))
            .OfType<MasterSoundCollectionParts>().Where(part => part.sound_collection_id == row.id).Select(static part => part.index)];
        yield return PlayOpening(newPanels, row, record);
    }
}
