namespace Velmira;

/// <summary>Banner in a row of a long list. Its texture is only loaded while the row is shown.</summary>
public class RowPicture : Component
{
    string shownPath = "";

    /// <summary>Name of the banner texture.</summary>
    public string Path { get; set; } = "";

    protected override void OnFrame()
    {
        if (shownPath == Path)
            return;
        Unload();
        shownPath = Path;
        CommonResourceLoad.LoadTextureBanner(Path, Get<Picture>());
    }

    protected override void OnDisable() => Unload();

    /// <summary>
    /// Removes the texture, and unloads it if this row has loaded it. A cloned row starts with the original row's
    /// texture, which must stay loaded.
    /// </summary>
    void Unload()
    {
        var picture = Get<Picture>();
        CommonResourceLoadObj.Instance.Cancel(picture);
        bool ownsTexture = shownPath != "";
        if (ownsTexture && picture.Texture != null)
            picture.Texture.End();
        picture.Texture = null;
        shownPath = "";
    }
}
