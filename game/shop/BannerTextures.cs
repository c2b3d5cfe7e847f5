namespace Velmira;

/// <summary>The banners that a screen has shown so far; a picture that is missing is looked for again.</summary>
public sealed class BannerTextures
{
    readonly Dictionary<string, Texture> loaded = [];

    public Texture? Load(string name)
    {
        if (!loaded.TryGetValue(name, out var texture))
        {
            texture = CommonResourceLoad.LoadTextureBanner(name);
            if (texture != null)
                loaded[name] = texture;
        }
        return texture;
    }

    /// <summary>When the screen ends.</summary>
    public void Free()
    {
        foreach (var texture in loaded.Values)
            texture.End();
        loaded.Clear();
    }
}
