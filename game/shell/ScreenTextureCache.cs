namespace Velmira;

/// <summary>The pictures that a screen has shown so far, each loaded once; one that is missing is looked for again.</summary>
public sealed class ScreenTextureCache
{
    readonly Dictionary<string, Texture> textures = [];

    /// <param name="isGallery">A small picture of the gallery, else a banner.</param>
    public Texture? Load(string? name, bool isGallery = false)
    {
        if (string.IsNullOrEmpty(name))
            return null;
        if (!textures.TryGetValue(name, out var texture))
        {
            texture = isGallery ? CommonResourceLoad.LoadTextureGalleryThumbnail(name) : CommonResourceLoad.LoadTextureBanner(name);
            if (texture != null)
                textures[name] = texture;
        }
        return texture;
    }

    /// <summary>When the screen ends.</summary>
    public void Clear()
    {
        foreach (var texture in textures.Values)
            texture.End();
        textures.Clear();
    }
}
