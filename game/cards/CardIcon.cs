namespace Velmira;

/// <summary>Finds card icons and item icons in the delivered atlases.</summary>
public class CardIcon : Component
{
    public Atlas CardNoneAtlas;
    public string CardNoneSpriteName = "";

    static CardIcon? instance;

    readonly Dictionary<string, Atlas> iconAtlases = [];
    readonly Dictionary<string, Atlas> etcIconAtlases = [];

    public static CardIcon Instance
    {
        get
        {
            if (instance == null)
            {
                var template = Resources.Load<SceneObject>("CardIcon");
                if (template != null)
                {
                    var clone = template.Clone();
                    clone.Name = "CardIcon";
                    instance = clone.Get<CardIcon>();
                    instance.Init();
                }
            }
            return instance!;
        }
    }

    /// <summary>The next use loads the atlases anew.</summary>
    public static void DestroyInstance()
    {
        if (instance != null)
            instance.Self.End();
        instance = null;
    }

    /// <summary>The card lists that follow open without waiting for their pictures.</summary>
    public void Prepare()
    {
        foreach (var atlas in iconAtlases.Values.Distinct())
            atlas.Prepare();
    }

    /// <summary>Shows an icon; the blank one, and false, when no atlas has it.</summary>
    public bool SetIcon(Sprite sprite, string fileName) => SetIcon(sprite, fileName, iconAtlases);

    /// <summary>The same among the icons of other items than cards.</summary>
    public bool SetEtcIcon(Sprite sprite, string fileName) => SetIcon(sprite, fileName, etcIconAtlases);

    protected override void OnCreate() => Self.Keep();

    void Init()
    {
        for (int n = 1; LoadAtlas("CardIcon", $"CHA_card_icon_{n:00}") is { } atlas; n++)
            AddSprites(atlas, iconAtlases);
        if (LoadAtlas("EtcIcon", "EtcIcons") is { } etc)
        {
            AddSprites(etc, iconAtlases);
            AddSprites(etc, etcIconAtlases);
        }
    }

    static Atlas? LoadAtlas(string bundle, string name) => AssetBundleLoader.GetInstance().Load<Atlas>(bundle, name);

    /// <summary>Of two atlases with the same sprite the first one counts.</summary>
    static void AddSprites(Atlas atlas, Dictionary<string, Atlas> atlases)
    {
        foreach (var sprite in atlas.Sprites)
            atlases.TryAdd(sprite.Name, atlas);
    }

    bool SetIcon(Sprite sprite, string fileName, Dictionary<string, Atlas> atlases)
    {
        bool found = atlases.TryGetValue(fileName, out var atlas);
        SetSprite(sprite, found ? atlas! : CardNoneAtlas, found ? fileName : CardNoneSpriteName);
        return found;
    }

    /// <summary>A button would put its own sprite back when it is released.</summary>
    static void SetSprite(Sprite sprite, Atlas atlas, string name)
    {
        sprite.Atlas = atlas;
        sprite.SpriteName = name;
        var button = sprite.Get<Button>();
        if (button != null)
            button.NormalSprite = name;
    }
}
