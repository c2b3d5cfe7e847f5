namespace Velmira;

/// <summary>The pictures of a screen that shows many of them in several places. Each is loaded once.</summary>
public sealed class TextureDic
{
    readonly Dictionary<string, Texture?> loaded = [];

    /// <param name="is_gallery">A small picture of the gallery, else a banner.</param>
    public Texture? TextureLoad(string file_name, bool is_gallery = false)
    {
        if (!loaded.TryGetValue(file_name, out var texture))
            loaded[file_name] = texture = is_gallery ? CommonResourceLoad.LoadTextureGalleryThumbnail(file_name) : CommonResourceLoad.LoadTextureBanner(file_name);
        return texture;
    }
}
