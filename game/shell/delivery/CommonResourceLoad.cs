using net;

namespace Velmira;

/// <summary>
/// Loads textures, templates and sounds from the downloaded bundles. Until the download is complete, uses the built-in
/// resources instead. The methods return null if an asset doesn't exist.
/// </summary>
public static class CommonResourceLoad
{
    /// <summary>Suffix of bundles with textures, templates and sounds. Also used by the content build.</summary>
    public const string NativeSuffix = "_native";

    const string EncryptedSuffix = "_crypto";
    const string UnencryptedSuffix = "_png";

    /// <summary>Song ID of the first entry in <see cref="GameMusicNames"/>. Downloaded songs take precedence.</summary>
    const int FirstGameMusicId = 4;

    static readonly string[] GameMusicNames = ["MENU", "PAZ_NORMAL", "GACHA", "PAZ_EXT_1", "PAZ_FEVER_EXT", "PAZ_FEVER", "TOWER"];

    /// <summary>Folders whose bundles are searched first, in this order.</summary>
    static List<string> AddFolders = [];

    static Bundle? bgmAssetBundle;

    /// <summary>Loads <see cref="AddFolders"/> from a downloaded bundle.</summary>
    public static void Init()
    {
        AddFolders = [];
        var reader = new CsvReader();
        if (!AssetBundleResource.IsEnable() || !reader.Open(AssetBundleResource.GetTextAsset("Config", "AssetBundleSearchOrder")))
            return;

        while (reader.NextLine())
            AddFolders.Add(reader.GetItemString());
    }

    public static Texture? LoadTextureWhole(string name, Picture? target = null, Texture.Cover? cover = null) =>
        LoadTextureBin(GetPath("Character/", "TextureBin/201702_crypto/", name), target, isEncrypted: true, cover);

    public static Texture? LoadTextureCard(string name, Picture? target = null) =>
        LoadTextureBin(GetPath("Card/", "TextureBin/Card/", name), target, isEncrypted: true);

    public static Texture? LoadTextureGalleryArt(string name, Picture? target = null) =>
        LoadTextureBin(GetPath("GalleryArt/", "TextureBin/GalleryArt/", name), target, isEncrypted: true);

    public static Texture? LoadTextureMakingBg(string name) =>
        LoadTextureBin(GetPath("Making/", "TextureBin/MakingBg/", name), target: null, isEncrypted: false);

    public static Texture? LoadTextureMakingName(string name) =>
        LoadTextureBin(GetPath("Making/", "TextureBin/MakingName/", name), target: null, isEncrypted: false);

    public static Texture? LoadTextureGalleryIcon(string name) => LoadUnencrypted("GalleryIcon/", name, target: null);

    public static Texture? LoadTextureRhythmBg(string name, Picture? target = null) => LoadUnencrypted("RhythmBg/", name, target);

    public static Texture? LoadTextureRhythmSoundTitle(string name, Picture? target = null) =>
        LoadUnencrypted("SoundTitle/", name, target);

    public static Texture? LoadTextureBanner(string name, Picture? target = null) => LoadUnencrypted("Banner/", name, target);

    public static Texture? LoadTextureGalleryThumbnail(string name, Picture? target = null) =>
        LoadUnencrypted("GalleryThumbnail/", name, target);

    public static Texture? LoadTextureLoginBonusBg(string name, Picture? target = null) =>
        LoadUnencrypted("LoginBonusBg/", name, target);

    public static Texture? LoadTextureSoundJacket(string name, Picture? target = null) =>
        LoadUnencrypted("SoundJacket/", name, target);

    public static Texture? LoadTextureSoundJacketThumbnail(string name, Picture? target = null) =>
        LoadUnencrypted("SoundJacketThumbnail/", name, target);

    public static Texture? LoadTextureSoundJacketIcon(string name, Picture? target = null) =>
        LoadUnencrypted("SoundJacketIcon/", name, target);

    public static Texture? LoadTextureTitle(string name, Picture? target = null) => LoadUnencrypted("TitleTexture/", name, target);

    public static Texture? LoadTextureAdvertiseBg(string name, Picture? target = null) =>
        LoadUnencrypted("AdvertiseBg/", name, target);

    public static Texture? LoadTextureMissionBg(string name, Picture? target = null) =>
        LoadTextureBin(GetPath("TitleTexture/", name), target, isEncrypted: false);

    public static Texture? LoadTextureIcon(string name, Picture? target = null) =>
        LoadTextureAsset(GetPath("CardIcon/", name), target);

    public static Texture? LoadTextureCardSmall(string name, Picture? target = null) =>
        LoadTextureAsset(GetPath("CardSmall/", name), target);

    public static Texture? LoadTextureIdolRank(string name) =>
        LoadTextureAsset(GetPath("IdolRank/", name), target: null);

    public static Texture? LoadTextureHeaderFooter(string name) =>
        LoadTextureAsset(GetPath("HeaderFooter/", builtInFolder: "HeaderFooter/_32", name), target: null);

    public static Texture? LoadTextureItemIcon(string id)
    {
        string name = id switch
        {
            ItemIds.Coins => "ageageCoin",
            ItemIds.FreeStones or ItemIds.Stones => "freeJewel",
            ItemIds.PaidStonesInGacha or ItemIds.PaidStones => "payJewel",
            _ => id,
        };

        return LoadTextureAsset(GetPath("EtcIcon/", name), target: null);
    }

    /// <summary>
    /// Loads a texture from encoded image data. If there is a target, queues the request, returns null and assigns the
    /// texture to the target later.
    /// </summary>
    public static Texture? LoadTextureBin(string path, Picture? target, bool isEncrypted, Texture.Cover? cover = null)
    {
        if (target == null)
            return LoadImage(path, isEncrypted, cover);
        CommonResourceLoadObj.Instance.LoadTextureQueue(path, target, isBinary: true, isEncrypted: isEncrypted);
        return null;
    }

    static Texture? LoadImage(string path, bool isEncrypted, Texture.Cover? cover)
    {
        var asset = LoadByPath<TextAsset>(path, isEncrypted ? EncryptedSuffix : UnencryptedSuffix);
        if (asset == null)
            return null;
        byte[] image = isEncrypted ? new kxpackage_CryptoHelper().Decrypt(asset.Bytes) : asset.Bytes;
        return Texture.FromImage(image, cover);
    }

    /// <summary>Loads a texture that needs no decoding. The target works as in <see cref="LoadTextureBin"/>.</summary>
    public static Texture? LoadTextureAsset(string path, Picture? target)
    {
        if (target == null)
            return LoadByPath<Texture>(path, NativeSuffix);
        CommonResourceLoadObj.Instance.LoadTextureQueue(path, target, isBinary: false, isEncrypted: false);
        return null;
    }

    /// <summary>Creates an object from a downloaded template.</summary>
    public static SceneObject? LoadTemplateAsset(string name)
    {
        var template = LoadFromFolders<SceneObject>(name, NativeSuffix);
        return template == null ? null : template.Clone();
    }

    public static SceneObject? LoadPrefabPazzleStory(string name) =>
        string.IsNullOrEmpty(name) ? null : LoadTemplateAsset(name);

    public static AudioClip? LoadEtcAudio(string name) => LoadFromFolders<AudioClip>(name, NativeSuffix);

    public static AudioClip? LoadVoice(string name)
    {
        if (string.IsNullOrEmpty(name))
            return null;
        return AssetBundleResource.IsEnable()
            ? AssetBundleResource.GetAudioClip("SoundVoice", name)
            : Resources.Load<AudioClip>("Sound/Voice/" + name);
    }

    public static AudioClip? LoadVoiceChara(int character, int line) => LoadVoice($"VO_{character:0000}_{line:00}");

    /// <summary>Loads a song for the rhythm game. Unloads the previous song's bundle first.</summary>
    public static AudioClip? LoadBgmRhythm(int songId)
    {
        if (LoadSong(songId) is { } song)
            return song;
        string? gameMusic = GameMusicNames.ElementAtOrDefault(songId - FirstGameMusicId);
        return gameMusic == null ? null : Resources.Load<AudioClip>("Sound/Bgm/" + gameMusic);
    }

    static AudioClip? LoadSong(int songId)
    {
        if (!AssetBundleResource.IsEnable())
            return Resources.Load<AudioClip>($"RhythmBgm/BGM_{songId}");

        UnloadBgmRhythm(includeSong: true);
        var asset = AssetBundleResource.GetTextAsset($"RhythmBgm{songId}", $"bgm_{songId}");
        if (asset == null)
            return null;

        bgmAssetBundle = Bundle.Open(new kxpackage_CryptoHelper().Decrypt(asset.Bytes));
        return bgmAssetBundle == null ? null : bgmAssetBundle.Load<AudioClip>(bgmAssetBundle.Names[0]);
    }

    /// <summary>
    /// Unloads the song's bundle. The song itself stays loaded unless <paramref name="includeSong"/> is true.
    /// </summary>
    public static void UnloadBgmRhythm(bool includeSong)
    {
        bgmAssetBundle?.Unload(includeAssets: includeSong);
        bgmAssetBundle = null;
    }

    public static TextAsset? LoadTextRhythmScore(int songId, string name)
    {
        if (string.IsNullOrEmpty(name))
            return null;
        return AssetBundleResource.IsEnable()
            ? AssetBundleResource.GetTextAsset("RhythmScore", name)
            : Resources.Load<TextAsset>($"RhythmScore/Music{songId:00}/{name}");
    }

    static Texture? LoadUnencrypted(string folder, string name, Picture? target) =>
        LoadTextureBin(GetPath(folder, "TextureBin/" + folder, name), target, isEncrypted: false);

    /// <summary>Returns the path of a texture whose bundle has the same name as its built-in folder.</summary>
    static string GetPath(string folder, string name) => GetPath(folder, folder, name);

    static string GetPath(string bundleFolder, string builtInFolder, string name)
    {
        if (string.IsNullOrEmpty(name))
            return "";
        string folder = AssetBundleResource.IsEnable() ? bundleFolder : builtInFolder;
        return folder + name;
    }

    /// <summary>
    /// Searches <see cref="AddFolders"/>, then the bundle named in the path, then the built-in resources.
    /// </summary>
    static T? LoadByPath<T>(string path, string suffix)
        where T : class
    {
        if (string.IsNullOrEmpty(path))
            return null;
        if (!AssetBundleResource.IsEnable())
            return Resources.Load<T>(path);

        string[] parts = path.Split('/');
        if (parts.Length < 2)
            return null;

        string bundle = parts[0], name = parts[1];
        return LoadFromFolders<T>(name, suffix)
            ?? AssetBundleLoader.GetInstance().Load<T>(bundle, name)
            ?? Resources.Load<T>("TextureBin/" + path);
    }

    static T? LoadFromFolders<T>(string name, string suffix)
        where T : class
    {
        if (!string.IsNullOrEmpty(name) && AssetBundleResource.IsEnable())
        {
            foreach (string folder in AddFolders)
            {
                var asset = AssetBundleLoader.GetInstance().Load<T>(folder + suffix, name);
                if (asset != null)
                    return asset;
            }
        }

        return null;
    }
}
