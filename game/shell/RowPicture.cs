namespace Velmira;

/// <summary>The banner of a row in a long list: it is loaded while the row is shown, and freed with it.</summary>
public class RowPicture : Component
{
    string shownPath = "";

    /// <summary>The banner's name.</summary>
    public string Path { get; set; } = "";

    protected override void OnFrame()
    {
        if (shownPath == Path)
            return;
        Unload();
        shownPath = Path;
        CommonResourceLoad.LoadTextureBanner(Path, Get<Picture>());
    }

    protected override void OnDisable()
    {
        Unload();
        shownPath = "";
    }

    /// <summary>A copied row has the picture of the first one, which must stay.</summary>
    void Unload()
    {
        var picture = Get<Picture>();
        CommonResourceLoadObj.Instance.Cancel(picture);
        if (shownPath != "" && picture.Texture != null)
            picture.Texture.End();
        picture.Texture = null;
    }
}
