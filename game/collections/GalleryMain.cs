using System.Collections;
using net;

namespace Velmira;

/// <summary>The gallery: pictures that the player uncovers by playing, panel by panel.</summary>
public class GalleryMain : PanelAlbum
{
    public enum Mode
    {
        Thumbnail,
        Art,
        Horizontal,
    }

    /// <summary>Panels that tell a picture's name, and that lift its curtain in the list.</summary>
    const int EnoughToKnow = 2, EnoughToSee = 5;

    public Grid ThumbnailGrid;

    /// <summary>The list as a whole.</summary>
    public SceneObject GridObj;

    public SceneObject ArtBoad;
    public Picture Art;
    public Label Title_Label;
    public Label ID_Label;
    public SceneObject[] ClosePanel = [];

    /// <summary>The picture over the whole screen, with the button that opens it.</summary>
    public SceneObject HoriRoot;
    public SceneObject HoriButton;
    public Picture Hori_Art;
    public Label Hori_ID;
    public Label Hori_Title;

    Mode mode;

    protected override bool IsListShown => mode == Mode.Thumbnail;

    protected override int NaviLine => 17;

    protected override IEnumerable<IPanels> Collections =>
        User.GalleryInfo.Where(static picture => NumberOf(picture.galleryId) != null && FindRow(picture.galleryId) != null)
            .OrderBy(static picture => picture.galleryId, StringComparer.Ordinal);

    /// <summary>"gal_1_04" is number 104 on the screen.</summary>
    internal static string? NumberOf(string id) => id.Split('_') is [_, var first, var second] ? first + second : null;

    protected override IEnumerator Receive(string id) => Ask<ResponseGalleryReceive>(answer => WebAPI.GalleryReceive(answer, id));

    protected override IEnumerator ReceiveReward(string id) => Ask<ResponseGalleryReceiveReward>(
        answer => WebAPI.GalleryReceiveReward(answer, id), static response => UserPrefs.Instance.WebModifyMissionInfo(response.missions));

    protected override void SetScreen()
    {
        MasterGallery[] rows = [.. (Master?.masterGallery ?? []).Where(static row => row.data_type == 1).OrderBy(static row => row.id, StringComparer.Ordinal)];
        ScrollViewGrid.Fill(ThumbnailGrid, ViewCamera, rows, static (frame, row) =>
        {
            string? number = NumberOf(row.id);
            frame.FindChild("ID").Get<Label>().Text = number ?? "xxx";
            if (number == null)
                return;
            Common.SetTexture(frame.FindChild("Art").Get<Picture>(), CommonResourceLoad.LoadTextureGalleryThumbnail(row.image_path + "_S"));
            SetProgress(frame, FindHeld(row.id), EnoughToKnow, EnoughToSee);
        });
    }

    protected override void ShowRewardOf(string id)
    {
        if (FindRow(id) is { } row)
            ShowReward(row.item_type, row.item_id, row.item_count);
    }

    public void PushThumbnail(SceneObject thumbObj)
    {
        string number = thumbObj.FindChild("ID").Get<Label>().Text;
        if (busy || (Master?.masterGallery ?? []).Find(row => NumberOf(row.id) == number) is not { } row)
            return;
        Common.PlaySe("SE_TAP");
        ArtBoad.SetActive(true);
        Title_Label.Text = "？？？";
        ID_Label.Text = number;
        if (FindHeld(row.id) is { Held.Count: > 0 } picture)
            ShowArt(row, picture, number);
        GridObj.SetActive(false);
        mode = Mode.Art;
    }

    void ShowArt(MasterGallery row, IPanels picture, string number)
    {
        Common.SetTexture(Art, CommonResourceLoad.LoadTextureGalleryArt(row.image_path));
        Hori_Art.Texture = Art.Texture;
        foreach (int panel in picture.Held)
            ClosePanel[panel].SetActive(false);
        if (picture.Held.Count >= EnoughToKnow)
            Title_Label.Text = row.name;
        if (!picture.IsFull)
            return;
        Hori_Title.Text = row.name;
        Hori_ID.Text = number;
        HoriButton.SetActive(true);
        Art.Get<Collider>().Enabled = true;
    }

    protected override void ShowList()
    {
        if (mode == Mode.Horizontal)
            return;
        foreach (var cover in ClosePanel)
            cover.SetActive(true);
        GridObj.SetActive(true);
        ArtBoad.SetActive(false);
        HoriButton.SetActive(false);
        Art.Get<Collider>().Enabled = false;
        mode = Mode.Thumbnail;
    }

    public void PushHorizontal()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        HoriRoot.SetActive(true);
        mode = Mode.Horizontal;
    }

    protected override void OnFrame()
    {
        if (mode != Mode.Horizontal || !IsTouchBegan)
            return;
        Common.PlaySe("SE_TAP");
        mode = Mode.Art;
        HoriRoot.SetActive(false);
    }

    static MasterGallery? FindRow(string id) => Master?.masterGallery?.Find(row => row.id == id && row.data_type == 1);

    static IPanels? FindHeld(string id) => User.GalleryInfo.Find(picture => picture.galleryId == id);
}
