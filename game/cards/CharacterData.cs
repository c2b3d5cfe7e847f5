using net;

namespace Velmira;

/// <summary>The player's cards and teams, as the server last told them.</summary>
public partial class CharacterData : Component
{
    public enum CharaTexType
    {
        ICON, WHOLE, CARD, CARD_S,
    }

    /// <summary>Sample cards for play without login.</summary>
    public CharacterCardData[] DebugCharaList = [];

    public int DebugCharaEntry = 20;

    /// <summary>Stands for a card picture that cannot be loaded.</summary>
    public Texture CharaTexPadding;

    public Texture IconTexLoading;

    static CharacterData s_inst;

    readonly List<CharacterCardData> m_chara_list = [];

    /// <summary>Fills every empty team slot.</summary>
    readonly CharacterCardData m_chara_null = new();

    readonly List<CharacterTeamData> m_team_list = [];
    readonly List<CharacterCharmData> m_charm_list = [];
    List<string> m_card_history = [];
    int m_team_num;
    int m_team_select = -1;

    public static CharacterData Instance =>
        s_inst == null ? s_inst = kx_uo.GetInstance<CharacterData>("Pazzle/CharacterData") : s_inst;

    /// <summary>The main team.</summary>
    public CharacterTeamData Team => GetTeam(m_team_num);

    public int TeamNum => m_team_num;

    /// <summary>The team chosen for the next stage; −1 until one is chosen.</summary>
    public int TeamSelectNum => m_team_select;

    /// <summary>Ids of all cards that the player ever owned.</summary>
    public List<string> CardHistory => m_card_history;

    static ResponseMasterGetList? Master => WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;

    static bool IsLogined => Logined.Instance != null && Logined.Instance.IsLogined;

    // Loading and adding

    /// <summary>Rebuilds everything from the profile; without one, from the sample cards.</summary>
    public void RecvServer(ResponseUserProfile? response)
    {
        m_chara_list.Clear();
        m_team_list.Clear();
        if (response == null)
        {
            SetupOffline();
            return;
        }
        m_card_history = response.cardHistory ?? [];
        m_charm_list.Clear();
        foreach (var row in Master?.masterCharacter ?? [])
            m_charm_list.Add(new CharacterCharmData(row.id, row.charm));
        foreach (var card in response.cards ?? [])
        {
            var chara = new CharacterCardData();
            if (RecvChara(chara, card))
                AddToList(chara);
        }
        RecvCharaMaster();
        for (int n = 0; n < CharacterTeamData.TEAM_COUNT; n++)
            m_team_list.Add(CreateTeam(n, response.teams != null && n < response.teams.Count ? response.teams[n] : null));
        m_team_num = response.mainTeamId is >= 1 and <= CharacterTeamData.TEAM_COUNT ? response.mainTeamId - 1 : 0;
    }

    public void AddCardInfo(List<CardInfo> list)
    {
        foreach (var card in list ?? [])
            AddCardInfo(card);
    }

    public void AddCardInfo(CardInfo card)
    {
        var chara = new CharacterCardData();
        if (!OverrideCard(chara, card))
            return;
        AddToList(chara);
        AddCardHistory(card);
    }

    /// <summary>Rewrites a record as the server tells it now; false, and no change, when no such card exists.</summary>
    public bool OverrideCard(CharacterCardData chara, CardInfo card)
    {
        if (!RecvChara(chara, card))
            return false;
        RecvCharaMaster(chara);
        UpdateTeamParam(chara);
        return true;
    }

    public void AddCardHistory(CardInfo card)
    {
        if (!m_card_history.Contains(card.cardId))
            m_card_history.Add(card.cardId);
    }

    public void RecvCharaMaster()
    {
        foreach (var chara in m_chara_list)
            RecvCharaMaster(chara);
    }

    /// <summary>Counts every team anew in which the card sits.</summary>
    public void UpdateTeamParam(CharacterCardData chara)
    {
        foreach (var team in m_team_list)
        {
            if (chara.IsEntryTeam(team.TeamNum))
                team.UpdateTeamParam();
        }
    }

    // Reading cards

    public CharacterCardData? GetChara(int num) => num >= 0 && num < m_chara_list.Count ? m_chara_list[num] : null;

    public int GetCharaCount() => m_chara_list.Count;

    public int GetIdolCount() => m_chara_list.Count(static chara => !chara.SynthesisOnly);

    public int GetSynthesisCount() => m_chara_list.Count(static chara => chara.SynthesisOnly);

    public CharacterCardData? GetCharaGot(int num) => num >= 0 && num < DebugCharaList.Length ? DebugCharaList[num] : null;

    public int GetCharaGotCount() => DebugCharaList.Length;

    /// <summary>The block colour of a character's pieces.</summary>
    public PazzleBlock.BlockType GetCharaBlockType(int chara)
    {
        var charm = m_charm_list.Find(entry => entry.CharaType == chara);
        return charm == null || charm.Charm <= 0
            ? PazzleBlock.BlockType.NOUGHT
            : (PazzleBlock.BlockType)kx_u.Clampi(charm.Charm - 1, 0, (int)PazzleBlock.BlockType.NOUGHT);
    }

    // Removing cards

    /// <summary>Takes a card out of the list and out of every team in which it sits.</summary>
    public bool RemoveChara(CharacterCardData data, bool update_list)
    {
        if (!m_chara_list.Remove(data))
            return false;
        foreach (var team in m_team_list)
        {
            for (int slot = 0; slot < team.Deck.Count; slot++)
            {
                if (team.Deck[slot] == data)
                {
                    team.ChangeTeamChara(m_chara_null, slot, -1);
                    team.UpdateMakingSkill();
                }
            }
        }
        if (update_list)
            UpdateListNum();
        return true;
    }

    /// <returns>The price of the cards that were removed.</returns>
    public int RemoveChara(CharacterCardData[] array)
    {
        int price = array.Where(chara => RemoveChara(chara, false)).Sum(static chara => chara.Price);
        UpdateListNum();
        return price;
    }

    /// <summary>Removes the first card of each id.</summary>
    /// <returns>The price of the cards that were removed.</returns>
    public int RemoveCardId(string[] array)
    {
        int price = 0;
        foreach (string id in array)
        {
            if (FindByCardId(id) is { } chara && RemoveChara(chara, true))
                price += chara.Price;
        }
        return price;
    }

    public void RemoveUid(long[] array)
    {
        foreach (long uid in array)
        {
            if (m_chara_list.Find(chara => chara.Id == uid) is { } chara)
                RemoveChara(chara, true);
        }
    }

    public void UpdateListNum()
    {
        for (int i = 0; i < m_chara_list.Count; i++)
            m_chara_list[i].ListNum = i;
    }

    // Teams

    public CharacterTeamData GetTeam(int num) => num >= 0 && num < m_team_list.Count ? m_team_list[num] : null!;

    /// <summary>Makes a team the main one; null, and no change, when it has no leader.</summary>
    public CharacterTeamData? ChangeTeam(int num)
    {
        var team = GetTeam(num);
        if (team == null || team.Deck[0].Id <= 0)
            return null;
        m_team_num = num;
        return team;
    }

    public CharacterTeamData GetSelectTeam() => m_team_select >= 0 ? GetTeam(m_team_select) : Team;

    /// <summary>Chooses the team for the next stage; null, and no change, when it is not full.</summary>
    public CharacterTeamData? SetSelectTeamNum(int num)
    {
        var team = GetTeam(num);
        if (team == null || team.GetMemberCount() < CharacterTeamData.MEMBER_COUNT)
            return null;
        m_team_select = num;
        return team;
    }

    public void ClearSelectTeamNum() => m_team_select = -1;

    /// <param name="chara">Number of the card in the store's list.</param>
    public void ChangeTeamChara(int team, int chara_slot, int chara)
    {
        if (GetTeam(team) is { } data && GetChara(chara) is { } card)
        {
            data.ChangeTeamChara(card, chara_slot, data.Deck.IndexOf(card));
            data.UpdateMakingSkill();
        }
    }

    public void ClearTeamChara(int team, int chara_slot)
    {
        if (GetTeam(team) is { } data)
            data.ChangeTeamChara(m_chara_null, chara_slot, -1);
    }

    /// <summary>Empties a team; the main team keeps its leader.</summary>
    public void ClearTeamChara(int team)
    {
        for (int slot = team == m_team_num ? 1 : 0; slot < CharacterTeamData.MEMBER_COUNT; slot++)
            ClearTeamChara(team, slot);
        GetTeam(team)?.UpdateMakingSkill();
    }

    /// <summary>Fills a team with the three different idols that have the most like points.</summary>
    /// <param name="isAllowed">Which card a stage admits to which slot; null without a stage.</param>
    public void CoordinateTeam(int team, Func<CharacterCardData, int, bool>? isAllowed = null)
    {
        if (GetTeam(team) is not { } data)
            return;
        for (int slot = 0; slot < CharacterTeamData.MEMBER_COUNT; slot++)
            ClearTeamChara(team, slot);
        var members =
            from first in GetCandidates(0, isAllowed)
            from second in GetCandidates(1, isAllowed)
            where second.CharaId != first.CharaId || second.Id == 0
            from third in GetCandidates(2, isAllowed)
            where (third.CharaId != first.CharaId && third.CharaId != second.CharaId) || third.Id == 0
            select new[] { first, second, third };
        var best = members.MaxBy(static cards => (cards.Count(static card => card.Id != 0), cards.Sum(static card => card.Power)))!;
        if (best[0].Id == 0 && isAllowed != null)
        {
            // Nobody here may lead on this stage, but the server keeps no main team without a leader.
            CoordinateTeam(team);
            return;
        }
        for (int slot = 0; slot < best.Length; slot++)
            data.ChangeTeamChara(best[slot], slot, -1);
        data.UpdateMakingSkill();
    }

    /// <summary>The best cards of three idols: the other two slots can take two of them. The last one leaves the slot empty.</summary>
    IEnumerable<CharacterCardData> GetCandidates(int slot, Func<CharacterCardData, int, bool>? isAllowed) => m_chara_list
        .Where(chara => !chara.SynthesisOnly && (isAllowed == null || isAllowed(chara, slot)))
        .OrderByDescending(static chara => chara.Power).DistinctBy(static chara => chara.CharaId)
        .Take(CharacterTeamData.MEMBER_COUNT).Append(m_chara_null);

    public List<TeamInfo> GetWebTeamList() => m_team_list.ConvertAll(static team => team.GetWebTeamInfo());

    protected override void OnCreate()
    {
        Self.Keep();
        if (PazzleSkill.Instance != null)
            PazzleSkill.Instance.Setup();
        if (!IsLogined)
            RecvServer(null);
    }

    protected override void OnStart()
    {
        var sound = kx_uo.GetSound();
        if (IsLogined || sound == null || CharacterPiece.Instance == null)
            return;
        var loader = sound.Get<kx_SoundLoader>();
        if (loader != null)
            loader.Load(m_team_num, CharacterPiece.Instance.GetPieceCharaArray());
    }

    protected override void OnEnd()
    {
        m_chara_list.Clear();
        m_team_list.Clear();
        m_charm_list.Clear();
        m_card_history = [];
    }

    void AddToList(CharacterCardData chara)
    {
        chara.ListNum = m_chara_list.Count;
        m_chara_list.Add(chara);
    }

    CharacterCardData? FindByCardId(string card_id) => m_chara_list.Find(chara => chara.CardId == card_id);

    CharacterTeamData CreateTeam(int num, TeamInfo? info)
    {
        var team = new CharacterTeamData { TeamNum = num };
        for (int slot = 0; slot < CharacterTeamData.MEMBER_COUNT; slot++)
        {
            long uid = info?.memberUids != null && slot < info.memberUids.Count ? info.memberUids[slot] : 0;
            team.EntryTeamChara(m_chara_list.Find(chara => chara.Id == uid) ?? m_chara_null);
        }
        if (string.IsNullOrEmpty(info?.name))
            team.SetTeamNameAuto();
        else
            team.TeamName = info.name;
        team.UpdateMakingSkill();
        return team;
    }

    void SetupOffline()
    {
        m_card_history = [.. DebugCharaList.Select(static chara => chara.CardId)];
        for (int i = 0; i < DebugCharaEntry && DebugCharaList.Length > 0; i++)
            AddToList(CreateOfflineCard(DebugCharaList[i % DebugCharaList.Length], i));
        for (int n = 0; n < CharacterTeamData.TEAM_COUNT; n++)
        {
            var team = new CharacterTeamData { TeamNum = n, TeamName = "チーム " + (n + 1) };
            for (int slot = 0; slot < CharacterTeamData.MEMBER_COUNT; slot++)
                team.EntryTeamChara(n == 0 ? GetChara(slot) ?? m_chara_null : m_chara_null);
            team.UpdateMakingSkill();
            m_team_list.Add(team);
        }
        m_team_num = 0;
    }

    CharacterCardData CreateOfflineCard(CharacterCardData sample, int index)
    {
        var chara = new CharacterCardData
        {
            CardId = sample.CardId,
            CharaId = sample.CharaId,
            PathTexIcon = sample.PathTexIcon,
            PathTexWhole = sample.PathTexWhole,
            PathTexCard = sample.PathTexCard,
        };
        if (sample.SynthesisOnly)
        {
            chara.Name = "素材 " + sample.CharaId;
            (chara.Id, chara.Price, chara.ExpLesson) = (sample.Id, sample.Price, sample.ExpLesson);
            (chara.Level, chara.LevelMax, chara.SynthesisOnly) = (1, 1, true);
            return chara;
        }
        int rare = kx_u.Repeat(sample.Rare + index / DebugCharaList.Length, (int)RarityT.N, (int)RarityT.PPR);
        chara.Rare = rare;
        chara.Name = $"{sample.Name} {(RarityT)rare}";
        chara.Id = sample.Id + rare * 1000;
        (chara.Charm, chara.Making, chara.Costume, chara.Profile) = (sample.Charm, sample.Making, sample.Costume, sample.Profile);
        (chara.Friends, chara.EvolCards, chara.EvolutionOk) = (sample.Friends, sample.EvolCards, sample.EvolCards is { Length: > 0 });
        (chara.Level, chara.LevelMax, chara.PowerMin, chara.PowerMax) = (99 - index / 10, 99, 10, 1000);
        chara.Power = chara.GetPower();
        (chara.Luck, chara.LuckMax) = (chara.Level, 99);
        chara.Price = rare * chara.Level * 100 + 10 * (1 << rare);
        chara.ExpBase = chara.ExpLesson = rare * 10;
        chara.Skill = sample.Skill;
        if (rare > (int)RarityT.R && PazzleSkill.Instance != null)
        {
            var type = (PazzleSkill.SkillType)kx_u.Repeat(sample.Rare + sample.Luck - 1, 1, PazzleSkill.PERSONAL_SKILL_TAIL);
            chara.Skill = PazzleSkill.Instance.GetData(type)?.DataId ?? sample.Skill;
        }
        return chara;
    }
}
