namespace Velmira;

/// <summary>The puzzle pieces of the characters: their sprites and the characters' names.</summary>
public class CharacterPiece : Component
{
    /// <summary>Stands for every character without pieces.</summary>
    const int FallbackCharaId = 1002;

    static readonly string[] defaultNames =
    [
        "ほのみ", "よるね", "ゆずは", "みなも", "すみか", "このは", "ゆきは",
        "とわね", "ひよの", "あずみ", "くれは", "よつは", "ちとせ", "まひる",
    ];

    public Atlas AtlasPiece;
    public string Nameless = "いいね";

    static CharacterPiece? s_inst;

    readonly Dictionary<int, string> m_name_dict = [];

    /// <summary>A falling board changes its faces all the time.</summary>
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
        foreach (var sprite in AtlasPiece == null ? [] : AtlasPiece.Sprites)
        {
            int id = CharacterCardData.GetCharaId(sprite.Name);
            if (id != 0 && !m_name_dict.ContainsKey(id))
                m_name_dict.Add(id, FindName(id));
        }
    }

    public string GetPieceCharaName(int id) => m_name_dict.GetValueOrDefault(id, Nameless);

    public bool HasPieceCharaName(int id) => m_name_dict.ContainsKey(id);

    public int[] GetPieceCharaArray() => [.. m_name_dict.Keys];

    /// <param name="face">1 to 5; any other is shown as 1.</param>
    public string GetSpriteName(int id, int face) =>
        $"PZL_chara_{(HasPieceCharaName(id) ? id : FallbackCharaId):0000}_{(face is >= 1 and <= 5 ? face : 1):00}";

    /// <param name="ext">The stage's own look of the piece, or "".</param>
    public void SetupSprite(Sprite sprite, int id, int face, string ext)
    {
        if (!spriteNames.TryGetValue((id, face, ext), out string? name))
            spriteNames[(id, face, ext)] = name = GetSpriteName(id, face) + ext;
        sprite.Atlas = AtlasPiece;
        sprite.SpriteName = name;
    }

    protected override void OnCreate() => Self.Keep();

    protected override void OnEnd() => m_name_dict.Clear();

    string FindName(int id)
    {
        var master = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;
        if (master?.masterCharacter == null)
            return id <= defaultNames.Length ? defaultNames[Math.Max(id - 1, 0)] : Nameless;
        string key = $"chr_{id:0000}";
        return master.masterCharacter.Find(row => row.id == key)?.name ?? Nameless;
    }
}
