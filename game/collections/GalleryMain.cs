using System.Collections;
using net;

namespace Velmira;

/// <summary>The picture gallery. The player uncovers each picture panel by panel by playing stages.</summary>
public class GalleryMain : PanelAlbum
{
    // Full-screen view of a picture, and the button that opens this view.
    public SceneObject HoriRoot;
    public SceneObject HoriButton;
    public Picture Hori_Art;
    public Label Hori_ID;
    public Label Hori_Title;

    protected override int GreetingLineId => 17;

    protected override IEnumerable<IPanelArt> Artworks => (Master?.masterGallery ?? []).Where(static row => row.IsInUse);

    protected override IEnumerable<IPanels> OwnedPanels => User.GalleryInfo;

    protected override Texture? LoadArt(string image) => CommonResourceLoad.LoadTextureGalleryArt(image);

    protected override Texture? LoadThumbnail(string image) => CommonResourceLoad.LoadTextureGalleryThumbnail(image);

    protected override IEnumerator ReportPanelsSeen(string id) => Send<ResponseGalleryReceive>(callback => WebAPI.GalleryReceive(callback, id));

    protected override IEnumerator ClaimReward(string id) => Send<ResponseGalleryReceiveReward>(
        callback => WebAPI.GalleryReceiveReward(callback, id), static response =>
        {
            UserPrefs.Instance.UpdatePresentCount(response.presentCount, newPresents: 1);
            UserPrefs.Instance.WebModifyMissionInfo(response.missions);
        });

    protected override void ShowArt(IPanelArt artwork)
    {
        base.ShowArt(artwork);
        HoriButton.SetActive(IsComplete(artwork));
        Hori_Art.Texture = Art.Texture;
        Hori_Title.Text = artwork.Name;
        Hori_ID.Text = artwork.Number;
    }

    protected override void ShowList()
    {
        if (!HoriRoot.Active)
            base.ShowList();
    }

    public void PushHorizontal()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        HoriRoot.SetActive(true);
    }

    protected override void OnFrame()
    {
        if (!HoriRoot.Active || !HasTouchBegun)
            return;
        Common.PlaySe("SE_TAP");
        HoriRoot.SetActive(false);
    }
}
