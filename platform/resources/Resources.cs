namespace Platform;

/// <summary>The pictures, sounds, texts, atlases and templates that come with the game.</summary>
public static class Resources
{
    /// <summary>Pictures of the whole screen: 20 seconds.</summary>
    const int UnusedFrames = 20 * 60;

    static AssetSet? assets;

    static AssetSet Assets => assets ??= Open();

    /// <summary>Pictures that will be drawn soon are still on their way to the window: until then motions may stutter.</summary>
    public static bool IsPreparing => Uploads.IsBusy;

    /// <summary>The asset at a path without extension, or null. The same path gives the same object.</summary>
    public static T Load<T>(string path) => path == null ? default! : Assets.Load<T>(path.TrimStart('/'));

    /// <summary>Frees everything that nothing refers to any more, and the device of pictures not seen for long.</summary>
    public static void Collect() => Collect(UnusedFrames);

    /// <summary>
    /// Also takes all pictures off the graphics device that are not on the screen right now. They are decoded again when
    /// they are shown: for a screen that needs much room itself.
    /// </summary>
    public static void FreeGraphicsMemory() => Collect(1);

    static void Collect(int unusedFrames)
    {
        assets?.Collect();
        Uploads.RemoveUnused(unusedFrames);
    }

    internal static void Unload() => assets = null;

    /// <summary>Templates are the only assets that code can change.</summary>
    internal static void UnloadTemplates() => assets?.Unload(typeof(SceneObject));

    static AssetSet Open()
    {
        var files = ContentFolder.GetFiles("Resources");
        return new AssetSet(files.Keys, name => File.ReadAllBytes(files[name]));
    }
}
