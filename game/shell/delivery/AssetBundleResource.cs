namespace Velmira;

/// <summary>Assets of downloaded bundles by their kind; null when there is none.</summary>
public static class AssetBundleResource
{
    /// <summary>Whether resources come from downloaded bundles rather than from the game itself.</summary>
    public static bool IsEnable() => AssetBundleLoader.GetInstance().IsFinish();

    public static TextAsset GetTextAsset(string bundle_name, string asset_name) => Get<TextAsset>(bundle_name, asset_name);

    public static Texture GetTexture(string bundle_name, string asset_name) => Get<Texture>(bundle_name, asset_name);

    public static AudioClip GetAudioClip(string bundle_name, string asset_name) => Get<AudioClip>(bundle_name, asset_name);

    static T Get<T>(string bundle_name, string asset_name)
        where T : class =>
        AssetBundleLoader.Instance == null ? null! : AssetBundleLoader.Instance.Load<T>(bundle_name, asset_name);
}
