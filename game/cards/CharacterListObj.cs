namespace Velmira;

/// <summary>A cell in the card list.</summary>
public class CharacterListObj : Component
{
    public Picture TexChara;
    public Sprite SpriteChara;

    /// <summary>
    /// Mark shown on members of the current team and on the card being trained in a lesson. Its child "s_mask" darkens
    /// the cell.
    /// </summary>
    public SceneObject ObjTeamMember;

    /// <summary>Mark shown on members of any team that can't be chosen.</summary>
    public SceneObject ObjTeamMemberSub;

    /// <summary>Mark shown on members of any team while they can be chosen for a lesson or an evolution.</summary>
    public SceneObject TeamMark;

    public SceneObject ObjSelect;
    public Label LabelSelectNum;
    public SceneObject LevelRoot;
    public Label LabelLevelNum;
    public Sprite SpriteLock;
    public CharacterData.CharaTexType TexType;

    SceneObject? mask;
    CharacterCardData m_chara;
    string m_card_id = "";
    bool m_force_select;

    /// <summary>Whether this card is already in the team and can move to the slot being edited.</summary>
    bool m_team_select_permit;

    bool m_tex_loaded;

    public CharacterCardData Chara => m_chara;

    SceneObject Mask => mask ??= ObjTeamMember.FindDeep("s_mask");

    /// <param name="team">The team being edited, or null.</param>
    public void Setup(CharacterCardData chara, CharacterTeamData? team, int chara_slot)
    {
        m_chara = chara;
        if (chara.CardId != m_card_id)
        {
            m_card_id = chara.CardId;
            UnloadTexture();
            m_tex_loaded = m_force_select = false;
        }

        if (team != null)
            SetupTeam(team, chara_slot);
        else if (ObjSelect != null)
            ShowSelection();

        if (LabelLevelNum != null)
            LabelLevelNum.Text = chara.Level.ToString();
        if (SpriteLock != null)
            SpriteLock.Self.SetActive(chara.Favorite);
        SetActiveTexture(true);
    }

    public bool IsSelect()
    {
        if (ObjTeamMember.Active)
            return !m_team_select_permit;
        return ObjSelect != null && ObjSelect.Active;
    }

    /// <summary>
    /// Disables the cell if <paramref name="select"/> is true. Otherwise, enables it and ignores the other parameters.
    /// </summary>
    /// <param name="mask_only">
    /// Whether to darken the cell without showing a mark. Ignored if <paramref name="team_sub"/> is true.
    /// </param>
    /// <param name="team_sub">
    /// Whether to show <see cref="ObjTeamMemberSub"/> instead of <see cref="ObjTeamMember"/>.
    /// </param>
    public void SetForceSelect(bool select, bool mask_only, bool team_sub)
    {
        m_force_select = select;
        ObjTeamMember.SetActive(select && !team_sub);
        ObjTeamMemberSub.SetActive(select && team_sub);
        TeamMark.SetActive(!select && m_chara.DeckFlag > 0);
        if (select && !team_sub)
            ShowTeamMark(showMark: !mask_only, showMask: true);
    }

    /// <summary>Enables the cell, or darkens and disables it.</summary>
    public void SetSelectable(bool selectable) => SetForceSelect(!selectable, mask_only: true, team_sub: false);

    /// <summary>Disables the cell and marks it as the card being trained in a lesson.</summary>
    public void ShowAsTrainedCard() => SetForceSelect(select: true, mask_only: false, team_sub: false);

    /// <summary>Disables the cell and marks it as a member of a team.</summary>
    public void ShowAsTeamMember() => SetForceSelect(select: true, mask_only: false, team_sub: true);

    public bool IsForceSelect() => m_force_select;

    /// <summary>Returns whether a tap on the cell has an effect. Selected cards can be deselected.</summary>
    public bool CanBeTapped()
    {
        bool isDisabledInTeam = ObjTeamMember.Active && !m_team_select_permit;
        return !m_force_select && !isDisabledInTeam;
    }

    public void SetActiveTexture(bool active)
    {
        if (TexChara != null)
            TexChara.Enabled = active;
        if (SpriteChara != null)
            SpriteChara.Enabled = active;
        if (SpriteLock != null)
            SpriteLock.Enabled = active;
        if (LevelRoot != null)
            LevelRoot.SetActive(active && !m_chara.SynthesisOnly);
    }

    public void UnloadTexture()
    {
        if (TexChara == null)
            return;
        CharacterData.Instance.UnloadTexture(TexChara.Texture);
        TexChara.Texture = CharacterData.Instance.IconTexLoading;
    }

    // Load images here because OnFrame is only called for cells near the visible area.
    protected override void OnFrame()
    {
        if (m_tex_loaded || m_chara == null)
            return;

        m_tex_loaded = true;
        switch (TexType)
        {
            case CharacterData.CharaTexType.ICON when SpriteChara != null:
                m_chara.SetIconAtlas(SpriteChara);
                break;
            case CharacterData.CharaTexType.CARD_S when TexChara != null:
                TexChara.Texture = CharacterData.Instance.GetCharaTexture(m_chara, TexType);
                break;
            case CharacterData.CharaTexType.WHOLE or CharacterData.CharaTexType.CARD when TexChara != null:
                CharacterData.Instance.LoadCharaTexture(m_chara, TexChara, TexType);
                break;
        }

        SetActiveTexture(true);
    }

    void ShowSelection()
    {
        ObjSelect.SetActive(m_chara.SelectNum > 0);
        LabelSelectNum.Text = m_chara.SelectNum.ToString();
    }

    void SetupTeam(CharacterTeamData team, int chara_slot)
    {
        bool isMember = m_chara.IsEntryTeam(team.TeamNum);
        bool canMove = isMember && CanMoveTo(team, chara_slot);
        bool canJoin = !isMember && CanJoin(team, chara_slot);

        bool isDisabled = !canMove && !canJoin;
        ObjTeamMember.SetActive(isMember || isDisabled);
        ShowTeamMark(showMark: isMember, showMask: isDisabled);

        // Only cells with a mark need permission, and cards that can join have no mark.
        m_team_select_permit = canMove;
    }

    /// <summary>Returns whether the card, which is already in the team, can move to the given slot.</summary>
    bool CanMoveTo(CharacterTeamData team, int chara_slot)
    {
        if (team.Deck[chara_slot] == m_chara)
            return false;

        // The leader of the main team can't move to an empty slot, because the server requires a leader.
        bool isMainLeader = team == CharacterData.Instance.Team && team.Deck[0] == m_chara;
        bool isSlotEmpty = team.Deck[chara_slot].Id == 0;
        return !(isMainLeader && isSlotEmpty);
    }

    /// <summary>
    /// Returns whether the card can join the team in the given slot. All members must be different characters.
    /// </summary>
    bool CanJoin(CharacterTeamData team, int chara_slot)
    {
        if (m_chara.SynthesisOnly)
            return false;

        for (int slot = 0; slot < team.Deck.Count; slot++)
        {
            var member = team.Deck[slot];
            bool staysInTeam = slot != chara_slot && member.Id != 0;
            if (staysInTeam && member.CharaId == m_chara.CharaId)
                return false;
        }

        return true;
    }

    void ShowTeamMark(bool showMark, bool showMask)
    {
        ObjTeamMember.Get<Sprite>().Enabled = showMark;
        Mask.SetActive(showMask);
    }
}
