namespace Velmira;

/// <summary>Shows card and item icons from the downloaded atlases.</summary>
public class CardIcon : Component
{
    public Atlas CardNoneAtlas;
    public string CardNoneSpriteName = "";

    static CardIcon? instance;

    readonly Dictionary<string, Atlas> iconAtlases = [];
    readonly Dictionary<string, Atlas> itemIconAtlases = [];

    public static CardIcon Instance
    {
        get
        {
            if (instance == null)
                CreateInstance();
            return instance!;
        }
    }

    /// <summary>Creates the shared instance and loads the atlases.</summary>
    public static void CreateInstance()
    {
        var template = Resources.Load<SceneObject>("CardIcon");
        if (template == null)
            return;

        var clone = template.Clone();
        clone.Name = "CardIcon";
        instance = clone.Get<CardIcon>();
        instance.Init();
    }

    /// <summary>Destroys the shared instance. The next access to <see cref="Instance"/> reloads the atlases.</summary>
    public static void DestroyInstance()
    {
        if (instance != null)
            instance.Self.End();
        instance = null;
    }

    /// <summary>Prepares the icon textures so that card lists open without a delay.</summary>
    public void Prepare()
    {
        foreach (var atlas in iconAtlases.Values.Distinct())
            atlas.Prepare();
    }

    /// <summary>Shows a card or item icon. Shows a blank icon and returns false if it doesn't exist.</summary>
    public bool SetIcon(Sprite sprite, string fileName) => SetIcon(sprite, fileName, iconAtlases);

    /// <summary>Shows an item icon. Shows a blank icon and returns false if it doesn't exist.</summary>
    public bool SetEtcIcon(Sprite sprite, string fileName) => SetIcon(sprite, fileName, itemIconAtlases);

    protected override void OnCreate() => Self.Keep();

    void Init()
    {
        for (int n = 1; LoadAtlas("CardIcon", $"CHA_card_icon_{n:00}") is { } atlas; n++)
            AddSprites(atlas, iconAtlases);
        if (LoadAtlas("EtcIcon", "EtcIcons") is { } etc)
        {
            AddSprites(etc, iconAtlases);
            AddSprites(etc, itemIconAtlases);
        }
    }

    static Atlas? LoadAtlas(string bundle, string name) => AssetBundleLoader.GetInstance().Load<Atlas>(bundle, name);

    /// <summary>Maps the atlas's sprite names to the atlas. Skips names that are already mapped.</summary>
    static void AddSprites(Atlas atlas, Dictionary<string, Atlas> atlases)
    {
        foreach (var sprite in atlas.Sprites)
            atlases.TryAdd(sprite.Name, atlas);
    }

    bool SetIcon(Sprite sprite, string fileName, Dictionary<string, Atlas> atlases)
    {
        if (atlases.TryGetValue(fileName, out var atlas))
        {
            SetSprite(sprite, atlas, fileName);
            return true;
        }

        SetSprite(sprite, CardNoneAtlas, CardNoneSpriteName);
        return false;
    }

    static void SetSprite(Sprite sprite, Atlas atlas, string name)
    {
        sprite.Atlas = atlas;
        sprite.SpriteName = name;

        var button = sprite.Get<Button>();
        // If the button is initialized later, it replaces the sprite with its normal sprite, so change that, too.
        if (button != null)
            button.NormalSprite = name;
    }
}
