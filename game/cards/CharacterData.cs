using net;

namespace Velmira;

/// <summary>The player's cards and teams. Updated from the server's responses.</summary>
public partial class CharacterData : Component
{
    public enum CharaTexType
    {
        ICON, WHOLE, CARD, CARD_S,
    }

    /// <summary>Sample cards, used if the player isn't logged in.</summary>
    public CharacterCardData[] DebugCharaList = [];

    /// <summary>Number of cards to create from the samples if the player isn't logged in.</summary>
    public int DebugCharaEntry = 20;

    /// <summary>Placeholder for images that can't be loaded.</summary>
    public Texture CharaTexPadding;

    public Texture IconTexLoading;

    /// <summary>Slot index for a card that isn't in the team yet.</summary>
    const int NotInTeam = -1;

    static CharacterData s_inst;

    readonly List<CharacterCardData> m_chara_list = [];

    /// <summary>Placeholder for empty team slots.</summary>
    readonly CharacterCardData m_chara_null = new();

    readonly List<CharacterTeamData> m_team_list = [];
    readonly List<CharacterCharmData> m_charm_list = [];
    List<string> m_card_history = [];
    int m_team_num;
    int m_team_select = -1;

    public static CharacterData Instance =>
        s_inst == null ? s_inst = kx_uo.GetInstance<CharacterData>("Pazzle/CharacterData") : s_inst;

    public CharacterTeamData Team => GetTeam(m_team_num);

    /// <summary>Index of the main team.</summary>
    public int TeamNum => m_team_num;

    /// <summary>Index of the team selected for the next stage, or −1 if none is selected.</summary>
    public int TeamSelectNum => m_team_select;

    /// <summary>IDs of all cards that the player has ever owned.</summary>
    public List<string> CardHistory => m_card_history;

    static ResponseMasterGetList? Master => WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;

    static bool IsLogined => Logined.Instance != null && Logined.Instance.IsLogined;

    // Loading and adding

    /// <summary>Creates the shared instance if it doesn't exist yet.</summary>
    public static void CreateInstance() => _ = Instance;

    /// <summary>
    /// Replaces all cards and teams with those in the response, or with samples if the response is null.
    /// </summary>
    public void RecvServer(ResponseUserProfile? response)
    {
        if (response == null)
        {
            LoadSamples();
            return;
        }

        m_chara_list.Clear();
        m_team_list.Clear();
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
            m_team_list.Add(CreateTeam(n, response.teams?.ElementAtOrDefault(n)));

        bool hasMainTeam = response.mainTeamId is >= 1 and <= CharacterTeamData.TEAM_COUNT;
        m_team_num = hasMainTeam ? response.mainTeamId - 1 : 0;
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

    /// <summary>
    /// Updates a card from the server's data. Returns false and changes nothing if the card isn't in the master data.
    /// Don't use an old response. It would undo locks that the player has changed since then, because the card list and
    /// the team editor send them to the server only when the player leaves.
    /// </summary>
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

    /// <summary>Recalculates all teams that contain the card.</summary>
    public void UpdateTeamParam(CharacterCardData chara)
    {
        foreach (var team in m_team_list)
        {
            if (chara.IsEntryTeam(team.TeamNum))
                team.UpdateTeamParam();
        }
    }

    // Getting cards

    public CharacterCardData? GetChara(int num) => num >= 0 && num < m_chara_list.Count ? m_chara_list[num] : null;

    public int GetCharaCount() => m_chara_list.Count;

    public int GetIdolCount() => m_chara_list.Count(static chara => !chara.SynthesisOnly);

    public int GetSynthesisCount() => m_chara_list.Count(static chara => chara.SynthesisOnly);

    /// <summary>Returns the sample card with the given index, or null if there is none.</summary>
    public CharacterCardData? GetCharaGot(int num) => num >= 0 && num < DebugCharaList.Length ? DebugCharaList[num] : null;

    public int GetCharaGotCount() => DebugCharaList.Length;

    /// <summary>Returns the color of the character's pieces.</summary>
    public PazzleBlock.BlockType GetCharaBlockType(int chara)
    {
        int charm = m_charm_list.Find(entry => entry.CharaType == chara)?.Charm ?? 0;
        if (charm <= 0)
            return PazzleBlock.BlockType.NOUGHT;
        return (PazzleBlock.BlockType)kx_u.Clampi(charm - 1, 0, (int)PazzleBlock.BlockType.NOUGHT);
    }

    // Removing cards

    /// <summary>Removes a card from the list and from all teams. Returns false if it isn't in the list.</summary>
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
                    team.ChangeTeamChara(m_chara_null, slot, NotInTeam);
                    team.UpdateMakingSkill();
                }
            }
        }

        if (update_list)
            UpdateListNum();
        return true;
    }

    /// <returns>The total price of the removed cards.</returns>
    public int RemoveChara(CharacterCardData[] array)
    {
        int totalPrice = 0;
        foreach (var chara in array)
        {
            if (RemoveChara(chara, update_list: false))
                totalPrice += chara.Price;
        }

        UpdateListNum();
        return totalPrice;
    }

    /// <summary>Removes one card for each ID.</summary>
    /// <returns>The total price of the removed cards.</returns>
    public int RemoveCardId(string[] array)
    {
        int totalPrice = 0;
        foreach (string id in array)
        {
            if (FindByCardId(id) is { } chara && RemoveChara(chara, update_list: true))
                totalPrice += chara.Price;
        }

        return totalPrice;
    }

    public void RemoveUid(long[] array)
    {
        foreach (long uid in array)
        {
            if (m_chara_list.Find(chara => chara.Id == uid) is { } chara)
                RemoveChara(chara, update_list: true);
        }
    }

    public void UpdateListNum()
    {
        for (int i = 0; i < m_chara_list.Count; i++)
            m_chara_list[i].ListNum = i;
    }

    // Teams

    public CharacterTeamData GetTeam(int num) => num >= 0 && num < m_team_list.Count ? m_team_list[num] : null!;

    /// <summary>Sets the main team. Returns null and changes nothing if the team has no leader.</summary>
    public CharacterTeamData? ChangeTeam(int num)
    {
        var team = GetTeam(num);
        if (team == null || team.Deck[0].Id <= 0)
            return null;
        m_team_num = num;
        return team;
    }

    public CharacterTeamData GetSelectTeam() => m_team_select >= 0 ? GetTeam(m_team_select) : Team;

    /// <summary>Selects the team for the next stage. Returns null and changes nothing if the team isn't full.</summary>
    public CharacterTeamData? SetSelectTeamNum(int num)
    {
        var team = GetTeam(num);
        bool isFull = team != null && team.GetMemberCount() == CharacterTeamData.MEMBER_COUNT;
        if (!isFull)
            return null;

        m_team_select = num;
        return team;
    }

    public void ClearSelectTeamNum() => m_team_select = -1;

    /// <param name="chara">Index of the card in the list.</param>
    public void ChangeTeamChara(int team, int chara_slot, int chara)
    {
        if (GetTeam(team) is { } teamData && GetChara(chara) is { } card)
        {
            int currentSlot = teamData.Deck.IndexOf(card);
            teamData.ChangeTeamChara(card, chara_slot, currentSlot);
            teamData.UpdateMakingSkill();
        }
    }

    public void ClearTeamChara(int team, int chara_slot)
    {
        if (GetTeam(team) is { } teamData)
            teamData.ChangeTeamChara(m_chara_null, chara_slot, NotInTeam);
    }

    /// <summary>Removes all members from a team, except for the leader of the main team.</summary>
    public void ClearTeamChara(int team)
    {
        bool keepsLeader = team == m_team_num;
        int firstSlot = keepsLeader ? 1 : 0;
        for (int slot = firstSlot; slot < CharacterTeamData.MEMBER_COUNT; slot++)
            ClearTeamChara(team, slot);
        GetTeam(team)?.UpdateMakingSkill();
    }

    /// <summary>Fills a team with the best cards of three different idols.</summary>
    /// <param name="isAllowed">Returns whether the stage allows a card in a slot. Null allows all cards.</param>
    public void CoordinateTeam(int team, Func<CharacterCardData, int, bool>? isAllowed = null)
    {
        if (GetTeam(team) is not { } teamData)
            return;

        for (int slot = 0; slot < CharacterTeamData.MEMBER_COUNT; slot++)
            ClearTeamChara(team, slot);

        CharacterCardData[] best = FindBestMembers(isAllowed);
        bool hasLeader = best[0].Id != 0;
        if (!hasLeader && isAllowed != null)
        {
            // The stage allows none of the player's cards. Ignore its limits, because the server requires a leader.
            CoordinateTeam(team);
            return;
        }

        for (int slot = 0; slot < best.Length; slot++)
            teamData.ChangeTeamChara(best[slot], slot, NotInTeam);
        teamData.UpdateMakingSkill();
    }

    /// <summary>Returns the combination of cards with the most members. Likes (♥) break ties.</summary>
    CharacterCardData[] FindBestMembers(Func<CharacterCardData, int, bool>? isAllowed)
    {
        static bool IsSameIdol(CharacterCardData card, CharacterCardData other) => card.Id != 0 && card.CharaId == other.CharaId;

        var firstCandidates = GetCandidates(0, isAllowed);
        var secondCandidates = GetCandidates(1, isAllowed);
        var thirdCandidates = GetCandidates(2, isAllowed);

        var teams =
            from first in firstCandidates
            from second in secondCandidates
            where !IsSameIdol(second, first)
            from third in thirdCandidates
            where !IsSameIdol(third, first) && !IsSameIdol(third, second)
            select new[] { first, second, third };

        return teams.MaxBy(static cards => (
            MemberCount: cards.Count(static card => card.Id != 0),
            LikePoints: cards.Sum(static card => card.Power)))!;
    }

    /// <summary>
    /// Returns the three best cards of different characters for a slot, followed by the placeholder for an empty slot.
    /// Three are enough because the other two slots can take at most two of these characters.
    /// </summary>
    CharacterCardData[] GetCandidates(int slot, Func<CharacterCardData, int, bool>? isAllowed)
    {
        var allowed = m_chara_list.Where(chara => !chara.SynthesisOnly && (isAllowed == null || isAllowed(chara, slot)));
        var bestOfEachIdol = allowed.OrderByDescending(static chara => chara.Power).DistinctBy(static chara => chara.CharaId);
        return [.. bestOfEachIdol.Take(CharacterTeamData.MEMBER_COUNT), m_chara_null];
    }

    public List<TeamInfo> GetWebTeamList() => m_team_list.ConvertAll(static team => team.GetWebTeamInfo());

    protected override void OnCreate()
    {
        Self.Keep();
        if (PazzleSkill.Instance != null)
            PazzleSkill.Instance.Setup();
        if (!IsLogined)
            LoadSamples();
    }

    protected override void OnStart()
    {
        var sound = kx_uo.GetSound();
        // If a developer opened a scene without a login, the screens that usually load the voices were skipped.
        if (!IsLogined && sound != null)
            LoadVoices(sound);
    }

    protected override void OnEnd()
    {
        m_chara_list.Clear();
        m_team_list.Clear();
        m_charm_list.Clear();
        m_card_history = [];
    }

    void LoadVoices(kx_SystemSound sound)
    {
        if (CharacterPiece.Instance == null)
            return;
        var loader = sound.Get<kx_SoundLoader>();
        if (loader != null)
            loader.Load(m_team_num, CharacterPiece.Instance.GetPieceCharaArray());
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
            long uid = info?.memberUids?.ElementAtOrDefault(slot) ?? 0;
            var member = m_chara_list.Find(chara => chara.Id == uid);
            team.EntryTeamChara(member ?? m_chara_null);
        }

        if (string.IsNullOrEmpty(info?.name))
            team.SetTeamNameAuto();
        else
            team.TeamName = info.name;

        team.UpdateMakingSkill();
        return team;
    }

    /// <summary>Replaces all cards and teams with samples.</summary>
    void LoadSamples()
    {
        m_chara_list.Clear();
        m_team_list.Clear();
        m_card_history = [.. DebugCharaList.Select(static chara => chara.CardId)];

        for (int i = 0; i < DebugCharaEntry && DebugCharaList.Length > 0; i++)
            AddToList(CreateOfflineCard(DebugCharaList[i % DebugCharaList.Length], i));

        for (int n = 0; n < CharacterTeamData.TEAM_COUNT; n++)
        {
            var team = new CharacterTeamData { TeamNum = n, TeamName = "チーム " + (n + 1) };
            for (int slot = 0; slot < CharacterTeamData.MEMBER_COUNT; slot++)
            {
                var chara = n == 0 ? GetChara(slot) : null;
                team.EntryTeamChara(chara ?? m_chara_null);
            }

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
            SetupOfflineMaterial(chara, sample);
        else
            SetupOfflineIdol(chara, sample, index);

        return chara;
    }

    static void SetupOfflineMaterial(CharacterCardData chara, CharacterCardData sample)
    {
        chara.Name = "素材 " + sample.CharaId;
        chara.Id = sample.Id;
        chara.Price = sample.Price;
        chara.ExpLesson = sample.ExpLesson;
        chara.Level = chara.LevelMax = 1;
        chara.SynthesisOnly = true;
    }

    /// <summary>
    /// Copies a sample card. Each time the samples repeat, the copies get a higher rarity. The level, price and other
    /// values are arbitrary.
    /// </summary>
    void SetupOfflineIdol(CharacterCardData chara, CharacterCardData sample, int index)
    {
        const int MaxLevel = 99;
        int repetition = index / DebugCharaList.Length;
        int rare = kx_u.Repeat(sample.Rare + repetition, (int)RarityT.N, (int)RarityT.PPR);

        chara.Rare = rare;
        chara.Name = $"{sample.Name} {(RarityT)rare}";
        chara.Id = sample.Id + rare * 1000;

        chara.Charm = sample.Charm;
        chara.Making = sample.Making;
        chara.Costume = sample.Costume;
        chara.Profile = sample.Profile;
        chara.Friends = sample.Friends;
        chara.EvolCards = sample.EvolCards;
        chara.EvolutionOk = sample.EvolCards is { Length: > 0 };

        chara.Level = chara.Luck = MaxLevel - index / 10;
        chara.LevelMax = chara.LuckMax = MaxLevel;
        chara.PowerMin = 10;
        chara.PowerMax = 1000;
        chara.Power = chara.GetPower();

        chara.Price = rare * chara.Level * 100 + 10 * (1 << rare);
        chara.ExpBase = chara.ExpLesson = rare * 10;

        chara.Skill = sample.Skill;

        if (rare > (int)RarityT.R && PazzleSkill.Instance != null)
        {
            // Any skill will do, but different samples should have different ones.
            int arbitrarySkill = kx_u.Repeat(sample.Rare + sample.Luck - 1, 1, PazzleSkill.PERSONAL_SKILL_TAIL);
            chara.Skill = PazzleSkill.Instance.GetData((PazzleSkill.SkillType)arbitrarySkill)?.DataId ?? sample.Skill;
        }
    }
}
