namespace Velmira;

/// <summary>Sprites and character names of the puzzle pieces.</summary>
public class CharacterPiece : Component
{
    /// <summary>Character whose sprites are shown for characters without sprites.</summary>
    const int FallbackCharaId = 1002;

    static readonly string[] DefaultNames =
    [
        "ほのみ", "よるね", "ゆずは", "みなも", "すみか", "このは", "ゆきは",
        "とわね", "ひよの", "あずみ", "くれは", "よつは", "ちとせ", "まひる",
    ];

    public Atlas AtlasPiece;
    public string Nameless = "いいね";

    static CharacterPiece? s_inst;

    readonly Dictionary<int, string> m_name_dict = [];

    /// <summary>Cached sprite names. Pieces change their faces too often to build a new string each time.</summary>
    readonly Dictionary<(int Id, int Face, string Ext), string> spriteNames = [];

    bool m_setup;

    public static CharacterPiece Instance
    {
        get
        {
            if (s_inst == null)
                s_inst = kx_uo.GetInstance<CharacterPiece>("BundlePrefab/CharacterPiece");
            if (s_inst != null)
                s_inst.Init();
            return s_inst!;
        }
    }

    public static void DestroyInstance()
    {
        if (s_inst != null)
            s_inst.Self.End();
        s_inst = null;
    }

    public void Init()
    {
        if (m_setup)
            return;

        m_setup = true;
        if (AtlasPiece == null)
            return;

        foreach (var sprite in AtlasPiece.Sprites)
        {
            int id = CharacterCardData.GetCharaId(sprite.Name);
            if (id != 0 && !m_name_dict.ContainsKey(id))
                m_name_dict.Add(id, FindName(id));
        }
    }

    public string GetPieceCharaName(int id) => m_name_dict.GetValueOrDefault(id, Nameless);

    public bool HasPieceCharaName(int id) => m_name_dict.ContainsKey(id);

    public int[] GetPieceCharaArray() => [.. m_name_dict.Keys];

    /// <param name="face">The facial expression, from 1 to 5. Other values are treated as 1.</param>
    public string GetSpriteName(int id, int face)
    {
        if (!HasPieceCharaName(id))
            id = FallbackCharaId;
        if (face is < 1 or > 5)
            face = 1;
        return $"PZL_chara_{id:0000}_{face:00}";
    }

    /// <param name="ext">Suffix of the sprite name on special stages, or "".</param>
    public void SetupSprite(Sprite sprite, int id, int face, string ext)
    {
        if (!spriteNames.TryGetValue((id, face, ext), out string? name))
        {
            name = GetSpriteName(id, face) + ext;
            spriteNames.Add((id, face, ext), name);
        }

        sprite.Atlas = AtlasPiece;
        sprite.SpriteName = name;
    }

    protected override void OnCreate() => Self.Keep();

    protected override void OnEnd() => m_name_dict.Clear();

    string FindName(int id)
    {
        var master = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;
        if (master?.masterCharacter == null)
            return DefaultNames.ElementAtOrDefault(Math.Max(id - 1, 0)) ?? Nameless;
        string key = $"chr_{id:0000}";
        return master.masterCharacter.Find(row => row.id == key)?.name ?? Nameless;
    }
}
