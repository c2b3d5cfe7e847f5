namespace Velmira;

/// <summary>Loads assets from downloaded bundles. The methods return null if an asset doesn't exist.</summary>
public static class AssetBundleResource
{
    /// <summary>Returns whether assets come from downloaded bundles instead of built-in resources.</summary>
    public static bool IsEnable() => AssetBundleLoader.GetInstance().IsFinish();

    public static TextAsset GetTextAsset(string bundle_name, string asset_name) => Get<TextAsset>(bundle_name, asset_name);

    public static string GetStringAsset(string bundle_name, string asset_name) => GetTextAsset(bundle_name, asset_name)?.Text!;

    public static Texture GetTexture(string bundle_name, string asset_name) => Get<Texture>(bundle_name, asset_name);

    public static Texture GetTextureBin(string bundle_name, string asset_name) =>
        CreateTexture(GetTextAsset(bundle_name, asset_name));

    public static Texture CreateTexture(TextAsset asset) => asset == null ? null! : Texture.FromImage(asset.Bytes);

    public static AudioClip GetAudioClip(string bundle_name, string asset_name) => Get<AudioClip>(bundle_name, asset_name);

    static T Get<T>(string bundle_name, string asset_name)
        where T : class =>
        AssetBundleLoader.Instance == null ? null! : AssetBundleLoader.Instance.Load<T>(bundle_name, asset_name);
}
