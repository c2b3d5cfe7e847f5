namespace Velmira;

/// <summary>Loads and caches the textures of a screen.</summary>
public sealed class ScreenTextureCache
{
    readonly Dictionary<string, Texture> textures = [];

    /// <param name="isGalleryThumbnail">Whether to load a gallery thumbnail instead of a banner.</param>
    public Texture? Load(string? name, bool isGalleryThumbnail = false)
    {
        if (string.IsNullOrEmpty(name))
            return null;

        if (!textures.TryGetValue(name, out var texture))
        {
            texture = isGalleryThumbnail ? CommonResourceLoad.LoadTextureGalleryThumbnail(name) : CommonResourceLoad.LoadTextureBanner(name);
            if (texture != null)
                textures[name] = texture;
        }

        return texture;
    }

    /// <summary>Unloads the textures. Must be called when the screen is closed.</summary>
    public void Clear()
    {
        foreach (var texture in textures.Values)
            texture.End();
        textures.Clear();
    }
}
