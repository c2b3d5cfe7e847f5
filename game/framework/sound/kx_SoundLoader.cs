namespace Velmira;

/// <summary>Gives the sound player of the same object the voices of the idols that are about to perform.</summary>
public class kx_SoundLoader : Component
{
    /// <summary>Lines of the team members. The game asks for them by the member's place: "VO_SKILL_MAX_0".</summary>
    public kx_SoundAssetData[] VoiceTeamArray = [];

    /// <summary>Lines of the puzzle pieces. The game asks for them by the character: "VO_ERASE_3_1".</summary>
    public kx_SoundAssetData[] VoicePieceArray = [];

    /// <summary>The character that speaks for team members without a line of their own.</summary>
    public int VoiceCharaDef = 99;

    kx_SystemSound m_sound;

    /// <summary>The voices that are always there.</summary>
    AudioClipData[] m_voice_base;

    protected override void OnCreate()
    {
        m_sound = Get<kx_SystemSound>();
        m_voice_base = m_sound.ClipVoice;
    }

    /// <param name="team_num">0 to 4; any other number is the main team.</param>
    /// <param name="chara_array">Characters of the puzzle pieces.</param>
    public void Load(int team_num, int[]? chara_array)
    {
        var cards = CharacterData.Instance;
        LoadVoices((cards.GetTeam(team_num) ?? cards.Team).Deck.ConvertAll(static card => card.CharaId), chara_array);
    }

    internal void LoadVoices(List<int> team, int[]? chara_array)
    {
        var voices = new List<AudioClipData>(m_voice_base);
        for (int i = 0; i < team.Count; i++)
            AddVoices(voices, VoiceTeamArray, team[i], i, true);
        foreach (int chara in chara_array ?? [])
            AddVoices(voices, VoicePieceArray, chara, chara, false);
        m_sound.ClipVoice = [.. voices];
    }

    void AddVoices(List<AudioClipData> voices, kx_SoundAssetData[] lines, int chara, int suffix, bool useDefault)
    {
        foreach (var line in lines)
        {
            var clip = CommonResourceLoad.LoadVoiceChara(chara, line.Id);

            // Nobody else can speak for an idol while her own picture fills the screen.
            if (clip == null && useDefault && !line.Name.Contains("SKILL_PLAY"))
                clip = CommonResourceLoad.LoadVoiceChara(VoiceCharaDef, line.Id);
            if (clip != null)
                voices.Add(new AudioClipData { clip = clip, name = $"{line.Name}_{suffix}" });
        }
    }
}
