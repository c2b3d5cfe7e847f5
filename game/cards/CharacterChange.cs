namespace Velmira;

/// <summary>Asks for confirmation before a card in a team is replaced. Shows the current and the new card.</summary>
public class CharacterChange : Component
{
    public SceneObject TopRoot;
    public SceneObject RootCharaFrom;
    public SceneObject RootCharaTo;

    /// <summary>Template for the two card windows.</summary>
    public SceneObject CharaWindowRes;

    /// <summary>Template for the full-screen view of a card.</summary>
    public SceneObject CharaStatusRes;

    /// <summary>Whether the screen has a header and footer, which must close for the full-screen view.</summary>
    public bool UseHeaderFooter = true;

    CharacterTeamData m_team;
    int m_chara_slot;
    CharacterWindow m_window_from;
    CharacterWindow m_window_to;
    CharacterStatus m_status;
    CharacterList m_chara_list;
    Action? m_callback;
    Action? m_callback_cancel;

    public CharacterStatus Status => m_status;

    public void SetupFrom(CharacterTeamData team, int chara_slot)
    {
        m_team = team;
        m_chara_slot = chara_slot;
        m_window_from.Setup(team.Deck[chara_slot], CharacterData.CharaTexType.ICON);
    }

    public void SetupTo(CharacterCardData chara, Action callback, Action callback_cancel)
    {
        m_window_to.Setup(chara, CharacterData.CharaTexType.ICON);
        m_callback = callback;
        m_callback_cancel = callback_cancel;
        TopRoot.SetActive(true);
    }

    public void OpenStatusFrom() => OpenWindowStatus(m_window_from);

    public void OpenStatusTo() => OpenWindowStatus(m_window_to);

    public void OpenStatus(CharacterCardData chara)
    {
        if (UseHeaderFooter)
            Bars.Close();
        m_status.Window.SetBackCallback(CloseStatus);
        m_status.Self.SetActive(true);
        m_status.Setup(chara);
    }

    public void CloseStatus()
    {
        m_status.CheckFavorite();
        foreach (var chara in m_status.ListFavorite)
            m_chara_list.UpdateListState(chara);

        m_status.Self.SetActive(false);
        if (UseHeaderFooter)
            Bars.Open();
        Common.PlaySe("SE_CANCEL");
    }

    public void PushOk()
    {
        var chara = m_window_to.Chara;
        int currentSlot = m_team.Deck.LastIndexOf(chara);

        m_team.ChangeTeamChara(chara, m_chara_slot, currentSlot);
        m_team.UpdateMakingSkill();
        m_team.SetTeamNameAuto();

        TopRoot.SetActive(false);
        m_callback?.Invoke();
        Common.PlaySe("SE_OK");
    }

    public void PushCancel()
    {
        TopRoot.SetActive(false);
        m_callback_cancel?.Invoke();
        Common.PlaySe("SE_CANCEL");
    }

    /// <summary>Sets whether the card windows include the bonuses from the stage's special attack.</summary>
    public void SetInPazzleForWindow(bool is_pazzle)
    {
        m_window_from.IsPazzle = is_pazzle;
        m_window_to.IsPazzle = is_pazzle;
    }

    protected override void OnCreate()
    {
        m_chara_list = SceneObject.Find<CharacterList>();
        m_window_from = CreateWindow(CharaWindowRes, "CharaFrom", RootCharaFrom);
        m_window_from.SpriteBefore.SetActive(true);
        m_window_from.SetCharaCallback(OpenStatusFrom);

        m_window_to = CreateWindow(CharaWindowRes, "CharaTo", RootCharaTo);
        m_window_to.SpriteAfter.SetActive(true);
        m_window_to.SetCharaCallback(OpenStatusTo);

        var status = CharaStatusRes.Clone();
        status.Name = "StatusRoot";
        status.SetParent(TopRoot.Parent);
        status.SetActive(false);

        m_status = status.Get<CharacterStatus>();
        m_status.ButtonLockEnable = true;
        m_status.Init();
    }

    internal static CharacterWindow CreateWindow(SceneObject template, string name, SceneObject parent)
    {
        var window = template.Clone();
        window.Name = name;
        window.SetParent(parent);
        window.SetActive(true);
        return window.Get<CharacterWindow>();
    }

    void OpenWindowStatus(CharacterWindow window)
    {
        if (window.Chara.Id != 0)
            OpenStatus(window.Chara);
    }
}
