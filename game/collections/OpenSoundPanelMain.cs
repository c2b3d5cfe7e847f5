using System.Collections;
using net;

namespace Velmira;

/// <summary>Screen shown after a stage to uncover newly won panels of a music record.</summary>
public class OpenSoundPanelMain : PanelOpening
{
    /// <summary>ID of the music record to show. Set this before opening the screen.</summary>
    public static string GalleryID = "";

    /// <summary>IDs of the panels won in the stage. Unused entries are "".</summary>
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

        yield return ReportNewPanels(record);
        if (!RequestSucceeded)
            yield break;

        foreach (var cover in ClosePanel)
            cover.SpriteName = SoundCollectionMain.GetCoverSprite(row);
        ShowOpenedPanels(row, CommonResourceLoad.LoadTextureSoundJacket(row.image_path), record);

        record.Confirm();
        yield return PlayOpening(GetNewPanels(row), row, record);
    }

    protected override IEnumerator ReportPanelsSeen() => Send<ResponseSoundCollectionReceive>(static callback => WebAPI.SoundCollectionReceive(callback, GalleryID));

    protected override IEnumerator ClaimReward() => Send<ResponseSoundCollectionReceiveReward>(
        static callback => WebAPI.SoundCollectionReceiveReward(callback, GalleryID),
        static response => UserPrefs.Instance.UpdatePresentCount(response.presentCount, newPresents: 1));

    /// <summary>Returns the indexes of the panels in <see cref="PartsID"/> that belong to the record.</summary>
    static List<int> GetNewPanels(MasterSoundCollection row)
    {
        List<int> panels = [];
        foreach (string id in PartsID)
        {
            var part = Master?.masterSoundCollectionParts?.Find(part => part.id == id);
            if (part != null && part.sound_collection_id == row.id)
                panels.Add(part.index);
        }

        return panels;
    }
}
