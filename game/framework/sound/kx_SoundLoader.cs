namespace Velmira;

/// <summary>Adds the voices of the team and the puzzle pieces to the sound player on the same object.</summary>
public class kx_SoundLoader : Component
{
    /// <summary>
    /// Lines spoken by the team members. Their sound names end with the member's position, as in "VO_SKILL_MAX_0".
    /// </summary>
    public kx_SoundAssetData[] VoiceTeamArray = [];

    /// <summary>
    /// Lines spoken by the puzzle pieces. Their sound names end with the character ID, as in "VO_ERASE_3_1".
    /// </summary>
    public kx_SoundAssetData[] VoicePieceArray = [];

    /// <summary>ID of the character who speaks a line if a team member has no recording of it.</summary>
    public int VoiceCharaDef = 99;

    kx_SystemSound m_sound;

    /// <summary>Voices that are always available.</summary>
    AudioClipData[] m_voice_base;

    protected override void OnCreate()
    {
        m_sound = Get<kx_SystemSound>();
        m_voice_base = m_sound.ClipVoice;
    }

    /// <param name="team_num">Team number from 0 to 4. Any other number selects the main team.</param>
    /// <param name="chara_array">Character IDs of the puzzle pieces.</param>
    public void Load(int team_num, int[]? chara_array)
    {
        var cards = CharacterData.Instance;
        var team = cards.GetTeam(team_num) ?? cards.Team;
        LoadVoices(team.Deck.ConvertAll(static card => card.CharaId), chara_array);
    }

    internal void LoadVoices(List<int> team, int[]? chara_array)
    {
        var voices = new List<AudioClipData>(m_voice_base);
        for (int i = 0; i < team.Count; i++)
            AddVoices(voices, VoiceTeamArray, team[i], suffix: i, useDefault: true);
        foreach (int chara in chara_array ?? [])
            AddVoices(voices, VoicePieceArray, chara, suffix: chara, useDefault: false);
        m_sound.ClipVoice = [.. voices];
    }

    void AddVoices(List<AudioClipData> voices, kx_SoundAssetData[] lines, int chara, int suffix, bool useDefault)
    {
        foreach (var line in lines)
        {
            var clip = CommonResourceLoad.LoadVoiceChara(chara, line.Id);

            // Skill lines play while the idol's cut-in fills the screen, so another character's voice would be wrong.
            bool isSkillLine = line.Name.Contains("SKILL_PLAY");
            if (clip == null && useDefault && !isSkillLine)
                clip = CommonResourceLoad.LoadVoiceChara(VoiceCharaDef, line.Id);

            if (clip != null)
                voices.Add(new AudioClipData { clip = clip, name = $"{line.Name}_{suffix}" });
        }
    }
}
