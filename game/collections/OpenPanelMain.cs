using System.Collections;
using net;

namespace Velmira;

/// <summary>Screen shown after a stage to uncover newly won panels of a picture.</summary>
public class OpenPanelMain : PanelOpening
{
    /// <summary>ID of the picture to show. Set this before opening the screen.</summary>
    public static string GalleryID = "";

    bool missionClear;

    protected override void OnStart() => StartRoutine(StartScene());

    IEnumerator StartScene()
    {
        var row = Master?.masterGallery?.Find(static row => row.id == GalleryID);
        IPanels? picture = User.GalleryInfo.Find(static picture => picture.galleryId == GalleryID);
        if (row == null || picture == null)
        {
            OpenStorySelect();
            yield break;
        }

        yield return ReportNewPanels(picture);
        if (!RequestSucceeded)
            yield break;

        ShowOpenedPanels(row, CommonResourceLoad.LoadTextureGalleryArt(row.image_path), picture);

        var panels = Enumerable.Range(0, picture.Panels.Count);
        List<int> newPanels = [.. panels.Where(panel => picture.Panels[panel] == (int)PanelState.New)];
        // Every picture starts with one panel open, so uncover that panel without the animation.
        int initialPanel = row.open_index - 1;
        if (newPanels.Contains(initialPanel))
        {
            newPanels.Remove(initialPanel);
            ClosePanel[initialPanel].Self.SetActive(false);
        }

        picture.Confirm();
        yield return PlayOpening(newPanels, row, picture);
    }

    protected override IEnumerator ReportPanelsSeen() => Send<ResponseGalleryReceive>(static callback => WebAPI.GalleryReceive(callback, GalleryID));

    protected override IEnumerator ClaimReward() => Send<ResponseGalleryReceiveReward>(static callback => WebAPI.GalleryReceiveReward(callback, GalleryID), response =>
    {
        UserPrefs.Instance.UpdatePresentCount(response.presentCount, newPresents: 1);
        UserPrefs.Instance.WebModifyMissionInfo(response.missions);
        missionClear = UserPrefs.Instance.NewMissionClear;
    });

    protected override void Leave() => StartRoutine(MissionClearDialog());

    IEnumerator MissionClearDialog()
    {
        if (missionClear)
            yield return NoticeDialog.ShowMissionCleared();
        OpenStorySelect();
    }
}
