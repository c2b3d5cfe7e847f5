using System.Collections;
using net;

namespace Velmira;

/// <summary>Opens the panels of a picture that were won in a stage.</summary>
public class OpenPanelMain : PanelOpening
{
    /// <summary>The picture.</summary>
    public static string GalleryID = "";

    bool missionClear;

    protected override void OnStart() => StartRoutine(StartScene());

    IEnumerator StartScene()
    {
        var row = Master?.masterGallery?.Find(static row => row.id == GalleryID);
        IPanels? picture = User.GalleryInfo.Find(static picture => picture.galleryId == GalleryID);
        if (row == null || picture == null)
        {
            GoOn();
            yield break;
        }
        yield return Report(picture, Ask<ResponseGalleryReceive>(static answer => WebAPI.GalleryReceive(answer, GalleryID)), ReceiveReward());
        if (!Granted)
            yield break;

        ShowOpened(row, CommonResourceLoad.LoadTextureGalleryArt(row.image_path), picture);
        List<int> opening = [.. Enumerable.Range(0, picture.Panels.Count).Where(panel => picture.Panels[panel] == (int)PanelState.New)];
        // A picture comes with one panel that was never covered.
        if (opening.Remove(row.open_index - 1))
            ClosePanel[row.open_index - 1].Self.SetActive(false);
        picture.Confirm();
        yield return Open(opening, row, picture);
    }

    IEnumerator ReceiveReward() => Ask<ResponseGalleryReceiveReward>(static answer => WebAPI.GalleryReceiveReward(answer, GalleryID), response =>
    {
        UserPrefs.Instance.TakePresentCount(response.presentCount, granted: 1);
        UserPrefs.Instance.WebModifyMissionInfo(response.missions);
        missionClear = UserPrefs.Instance.NewMissionClear;
    });

    protected override void Leave() => StartRoutine(MissionClearDialog());

    IEnumerator MissionClearDialog()
    {
        if (missionClear)
            yield return NoticeDialog.ShowMissionClear();
        GoOn();
    }
}
