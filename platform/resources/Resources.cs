namespace Platform;

/// <summary>Loads the textures, sounds, text files, atlases and templates that come with the game.</summary>
public static class Resources
{
    /// <summary>
    /// <see cref="Collect()"/> unloads textures that haven't been drawn for this many frames (20 seconds).
    /// </summary>
    const int MaxUnusedFrames = 20 * 60;

    static AssetSet? assets;

    static AssetSet Assets => assets ??= Open();

    /// <summary>Whether textures are still waiting to be uploaded, which can make animations stutter.</summary>
    public static bool IsPreparing => TextureUploader.IsBusy;

    /// <summary>
    /// Loads an asset by its path without extension, or returns null if it doesn't exist. Assets are cached and shared.
    /// </summary>
    public static T Load<T>(string path) => path == null ? default! : Assets.Load<T>(path.TrimStart('/'));

    /// <summary>
    /// Frees all assets that nothing refers to, and removes textures from the graphics device that haven't been drawn
    /// for a while.
    /// </summary>
    public static void Collect() => Collect(MaxUnusedFrames);

    /// <summary>
    /// Like <see cref="Collect()"/>, but keeps only the textures that are on the screen right now. For screens that
    /// need a lot of memory.
    /// </summary>
    public static void FreeGraphicsMemory() => Collect(unusedFrames: 1);

    static void Collect(int unusedFrames)
    {
        assets?.Collect();
        TextureUploader.UnloadUnused(unusedFrames);
    }

    internal static void Unload() => assets = null;

    /// <summary>Discards all templates, because code may have changed them. Other assets can't change.</summary>
    internal static void UnloadTemplates() => assets?.Unload(typeof(SceneObject));

    static AssetSet Open()
    {
        var files = ContentFolder.GetFiles("Resources");
        return new AssetSet(files.Keys, name => File.ReadAllBytes(files[name]));
    }
}
