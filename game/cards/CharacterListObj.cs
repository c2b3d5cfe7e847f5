namespace Velmira;

/// <summary>One cell of the card grid.</summary>
public class CharacterListObj : Component
{
    public Picture TexChara;
    public Sprite SpriteChara;

    /// <summary>The team mark; a child "s_mask" darkens the cell.</summary>
    public SceneObject ObjTeamMember;

    /// <summary>The mark of cards that sit in any team.</summary>
    public SceneObject ObjTeamMemberSub;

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

    /// <summary>While a team is edited: a member that may be chosen.</summary>
    bool m_team_select_permit;

    bool m_tex_loaded;

    public CharacterCardData Chara => m_chara;

    SceneObject Mask => mask ??= ObjTeamMember.FindDeep("s_mask");

    /// <param name="team">The team that is edited, or null.</param>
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
            SetupSelect();
        if (LabelLevelNum != null)
            LabelLevelNum.Text = chara.Level.ToString();
        if (SpriteLock != null)
            SpriteLock.Self.SetActive(chara.Favorite);
        SetActiveTexture(true);
    }

    public bool IsSelect() => ObjTeamMember.Active ? !m_team_select_permit : ObjSelect != null && ObjSelect.Active;

    /// <summary>Masks a cell that may not be chosen, or frees it.</summary>
    /// <param name="mask_only">Darkens the cell without the team mark.</param>
    /// <param name="team_sub">Shows the mark of cards in any team instead.</param>
    public void SetForceSelect(bool select, bool mask_only, bool team_sub)
    {
        m_force_select = select;
        ObjTeamMember.SetActive(select && !team_sub);
        ObjTeamMemberSub.SetActive(select && team_sub);
        if (select && !team_sub)
            ShowTeamMark(!mask_only, true);
    }

    public bool IsForceSelect() => m_force_select;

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

    // Only cells near the visible part are shown, so only they load their pictures.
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

    void SetupSelect()
    {
        ObjSelect.SetActive(m_chara.SelectNum > 0);
        LabelSelectNum.Text = m_chara.SelectNum.ToString();
    }

    void SetupTeam(CharacterTeamData team, int chara_slot)
    {
        bool isMember = m_chara.IsEntryTeam(team.TeamNum);
        bool isBlocked = isMember ? team.Deck[chara_slot] == m_chara || WouldRemoveLeader(team, chara_slot) : IsBlocked(team, chara_slot);
        m_team_select_permit = isMember && !isBlocked;
        ObjTeamMember.SetActive(isMember || isBlocked);
        ShowTeamMark(isMember, isBlocked);
    }

    /// <summary>The main team's leader would leave an empty place, and the server keeps no main team without one.</summary>
    bool WouldRemoveLeader(CharacterTeamData team, int chara_slot) =>
        team == CharacterData.Instance.Team && team.Deck[0] == m_chara && team.Deck[chara_slot].Id == 0;

    /// <summary>Material cards never join a team, and no character joins one twice.</summary>
    bool IsBlocked(CharacterTeamData team, int chara_slot)
    {
        if (m_chara.SynthesisOnly)
            return true;
        for (int slot = 0; slot < team.Deck.Count; slot++)
        {
            if (slot != chara_slot && team.Deck[slot].Id != 0 && team.Deck[slot].CharaId == m_chara.CharaId)
                return true;
        }
        return false;
    }

    void ShowTeamMark(bool showMark, bool showMask)
    {
        ObjTeamMember.Get<Sprite>().Enabled = showMark;
        Mask.SetActive(showMask);
    }
}
