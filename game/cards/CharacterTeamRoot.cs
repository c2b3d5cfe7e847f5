using System.Collections;
using net;

namespace Velmira;

/// <summary>
/// The team editor, used on the team screen and before a stage. Changes apply immediately and are sent to the server
/// when the player leaves the editor.
/// </summary>
public partial class CharacterTeamRoot : SaveOnExitScreen
{
    public TextInput InputTeamName;
    public Label LabelPage;
    public Label LabelLuck;
    public Label LabelIine;
    public Sprite MakingBg;
    public Label LabelMaking;
    public Label LabelMakingDesc;
    public SceneObject LimitRoot;
    public Label LimitTitle;
    public Label LimitDesc;
    public SceneObject SpriteMain;

    /// <summary>Button that makes the current team the main team.</summary>
    public Button ButtonMain;

    public SceneObject SpriteLuckUp;

    /// <summary>The three team slots. Their names end with the slot index, as in "b_slot_0".</summary>
    public Sprite[] SprCharaArray = [];

    public SceneObject[] CharaIconMask = [];

    /// <summary>Buttons that are disabled during the tutorial.</summary>
    public Button[] TutoDisableArray = [];

    public bool UseHeaderFooter = true;
    public bool CallSceneFinalize = true;
    public bool IsPazzle;
    public bool IsXmasCollection;
    public bool IsLimitPazzle;
    public PazzleEntranceTeam PazzleEntranceComp;

    /// <summary>Parent of the card window that opens when the player taps a slot.</summary>
    public SceneObject CameraFront;

    public SceneObject WindowRes;

    /// <summary>Dark background behind the card window.</summary>
    public SceneObject RootIdentify;

    public SceneObject Root;
    public SceneObject CharaListRoot;

    CharacterData m_chara_data;
    CharacterList m_chara_list;
    CharacterChange m_chara_change;
    CharacterWindow m_window;
    int m_team_num;
    int m_chara_num;
    long[] m_member_rec = [];
    int m_team_num_rec;
    string m_team_name_rec = "";
    bool m_member_change;
    bool m_tutorial_mode;
    Color m_color_luck;
    bool m_init;

    public int TeamNum => m_team_num;

    CharacterTeamData CurrentTeam => m_chara_data.GetTeam(m_team_num);

    protected override void OnCreate()
    {
        m_chara_data = CharacterData.Instance;
        m_chara_list = CharaListRoot.Get<CharacterList>();
        m_chara_change = SceneObject.Find<CharacterChange>();
        m_color_luck = LabelLuck.Color;

        var uiRoot = Get<UiRoot>();
        if (uiRoot != null)
            Common.ShrinkToScreen(uiRoot, Root);
    }

    protected override void OnStart()
    {
        if (UseHeaderFooter)
            OpenBars();
        kx_uo.FadeIn();
        if (CallSceneFinalize)
            NullScene.SetSceneEndCallback(FinalizeScene);
        m_tutorial_mode = PazzleData.TutorialNum > 0;

        m_window = CharacterChange.CreateWindow(WindowRes, WindowRes.Name, CameraFront);
        m_window.IsPazzle = IsPazzle;
        m_window.Self.SetActive(false);

        friendRootInitPos = RootFriends.Position;
        m_team_num = m_team_num_rec = m_chara_data.TeamNum;
        Setup(CurrentTeam, m_tutorial_mode);
        UpdateMemberRec(CurrentTeam);

        bool hasLimit = IsPazzle && IsLimitPazzle;
        if (!hasLimit && LimitRoot != null)
            LimitRoot.SetActive(false);
        m_init = true;
    }

    // Current team

    /// <summary>
    /// Refreshes the screen after the team has changed. Before a stage, also recalculates the special attacks.
    /// </summary>
    public void UpdateTeam()
    {
        if (PazzleData.SetupMaster)
        {
            PazzleData.SetupCardSpattack(CurrentTeam.Deck, PazzleEntrance.StoryId);
            PazzleData.SetupTeamUnit(CurrentTeam.Deck);
        }

        Setup(CurrentTeam, m_tutorial_mode);
    }

    public void Setup(CharacterTeamData data, bool is_tuto)
    {
        InputTeamName.Text = data.TeamName;
        LabelPage.Text = $"{data.TeamNum + 1}/{CharacterTeamData.TEAM_COUNT}";
        LabelIine.Text = $"{data.Power:N0}";
        ShowLuck(data);
        CharacterWindow.ShowSkill(data.Making, LabelMaking, LabelMakingDesc);

        for (int i = 0; i < SprCharaArray.Length; i++)
            ShowSlot(SprCharaArray[i], data.Deck[i], is_tuto);

        bool isMain = data.TeamNum == m_chara_data.TeamNum;
        SpriteMain.SetActive(isMain);
        ButtonStyle.SetEnabled(ButtonMain, !isMain && data.Deck[0].Id > 0);

        if (IsPazzle)
            SetFriendPieceInPazzle(data);
        else
            SetFriendPieceInTeam(data);

        if (is_tuto)
            DisableTutorialButtons();
        if (IsPazzle && PazzleEntranceComp != null)
            PazzleEntranceComp.SetCharaIconMaskLimitLive();
    }

    public void PushLeft() => ChangePage(-1);

    public void PushRight() => ChangePage(1);

    public void PushClear()
    {
        m_chara_data.ClearTeamChara(m_team_num);
        UpdateTeam();
        Common.PlaySe("SE_CANCEL");
    }

    /// <summary>Called when the player taps the button that fills the team automatically.</summary>
    public void PushOsusume()
    {
        m_chara_data.CoordinateTeam(m_team_num, IsLimitPazzle ? PazzleEntranceComp.IsCardAllowedInSlot : null);
        UpdateTeam();

        // Respond to the tap even if the team stays the same.
        foreach (var slot in SprCharaArray)
            slot.Get<AnimPlayer>().Play();

        Common.PlaySe("SE_TAP");
    }

    public void PushMain()
    {
        if (m_chara_data.ChangeTeam(m_team_num) == null)
            return;
        UpdateTeam();
        Common.PlaySe("SE_TAP");
    }

    public void UpdateTeamName() => CurrentTeam.TeamName = InputTeamName.Text;

    // Slots

    public void PushCharacter(SceneObject slot)
    {
        string[] parts = slot.Name.Split('_');
        if (parts.Length > 2 && int.TryParse(parts[2], out int slotIndex))
            OpenSlot(slotIndex);

        Common.PlaySe("SE_TAP");
    }

    /// <summary>Shows the card in a slot, or the list of all cards if the slot is empty.</summary>
    void OpenSlot(int slotIndex)
    {
        m_chara_num = slotIndex;
        var chara = CurrentTeam.Deck[slotIndex];
        if (chara.Id != 0)
            OpenCharaWindow(chara);
        else
            m_chara_list.OpenList(CurrentTeam, slotIndex, UpdateTeam);
    }

    public void OpenCharaWindow(CharacterCardData chara)
    {
        m_window.Self.SetActive(true);
        m_window.Setup(chara, CharacterData.CharaTexType.ICON);
        m_window.SetCharaCallback(OpenStatus);
        RootIdentify.SetActive(true);
    }

    public void CloseCharaWindow()
    {
        m_window.Self.SetActive(false);
        RootIdentify.SetActive(false);
    }

    public void PushWindowOk()
    {
        Common.PlaySe("SE_TAP");
        StartRoutine(OpenList());
    }

    public void PushWindowCancel()
    {
        CloseCharaWindow();
        UpdateTeam();
        Common.PlaySe("SE_CANCEL");
    }

    public void OpenStatus() => m_chara_change.OpenStatus(m_window.Chara);

    public void CloseStatus() => m_chara_change.CloseStatus();

    // Leaving and saving

    public void PushBack()
    {
        if (m_chara_list.IsOpen())
        {
            m_chara_list.CloseList();
            Common.PlaySe("SE_BACK");
        }
        else
        {
            RequestTeamUpdateBack();
        }
    }

    /// <summary>Leaves the screen, even if the card list is open.</summary>
    public void RequestTeamUpdateBack() => Leave(goBack: true);

    /// <summary>Sends the changes without leaving the screen.</summary>
    public void RequestTeamUpdate() => RequestTeamUpdate(check_mc: true, func: null);

    protected override void Save() => RequestTeamUpdate(check_mc: true, FinishLeaving);

    /// <param name="check_mc">Whether to check the current team for changes first.</param>
    /// <param name="func">Called after the changes have been saved, or immediately if there are none.</param>
    public void RequestTeamUpdate(bool check_mc, Action? func)
    {
        if (check_mc)
            CheckMemberChange();

        var lockedIds = m_chara_change.Status.GetWebFavoriteOn();
        var unlockedIds = m_chara_change.Status.GetWebFavoriteOff();
        bool hasNewMainTeam = m_chara_data.TeamNum != m_team_num_rec;
        bool hasChangedLocks = lockedIds.Count > 0 || unlockedIds.Count > 0;
        bool hasChanges = m_member_change || hasNewMainTeam || hasChangedLocks;
        if (!hasChanges || !Logined.Instance.IsLogined)
        {
            func?.Invoke();
            return;
        }

        WebAPI.CardModifyTeam((response, error) => ResponseTeamUpdate(response, error, func),
            m_chara_data.TeamNum + 1, m_chara_data.GetWebTeamList(), lockedIds, unlockedIds);
    }

    void ResponseTeamUpdate(ResponseCardModifyTeam response, int error, Action? onSaved)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(() => RequestTeamUpdate(check_mc: false, onSaved));
            return;
        }

        UserPrefs.Instance.WebModifyMissionInfo(response.missions);
        onSaved?.Invoke();
    }

    public void FinalizeScene()
    {
        if (m_init && UseHeaderFooter)
            Bars.Close();
    }

    /// <summary>Stores the members and the name, so that <see cref="CheckMemberChange"/> can detect changes.</summary>
    public void UpdateMemberRec(CharacterTeamData team)
    {
        m_member_rec = [.. team.Deck.Select(static chara => chara.Id)];
        m_team_name_rec = team.TeamName;
    }

    /// <summary>Marks the teams as changed if the current team's members or name have changed.</summary>
    public void CheckMemberChange()
    {
        var members = CurrentTeam.Deck.Select(static chara => chara.Id);
        if (!members.SequenceEqual(m_member_rec) || CurrentTeam.TeamName != m_team_name_rec)
            m_member_change = true;
    }

    void ChangePage(int add)
    {
        CheckMemberChange();
        m_team_num = kx_u.Repeat(m_team_num + add, 0, CharacterTeamData.TEAM_COUNT - 1);
        UpdateTeam();
        UpdateMemberRec(CurrentTeam);
        Common.PlaySe("SE_NEXT");
    }

    /// <summary>Opens the card list. This takes a moment, so the loading panel is shown in the meantime.</summary>
    IEnumerator OpenList()
    {
        CommonLoading.Instance.Open(CommonLoading.ScreenType.NORMAL_LOADING);
        yield return null;

        CloseCharaWindow();
        CharaListRoot.SetActive(true);
        m_chara_list.OpenList(CurrentTeam, m_chara_num, UpdateTeam);
        yield return null;

        m_chara_list.AfterOpen = true;
        CommonLoading.Instance.Close(CommonLoading.ScreenType.NORMAL_LOADING);
    }

    void ShowLuck(CharacterTeamData data)
    {
        int luck = 0;
        bool hasBoost = false;

        for (int i = 0; i < data.Deck.Count; i++)
        {
            var chara = data.Deck[i];
            float rate = PazzleData.SpattackLuckRate[i];
            bool isBoosted = chara.CharaId != 0 && rate > 1;

            luck += isBoosted ? CharacterCardData.ApplyMultiplier(chara.Luck, rate) : chara.Luck;
            hasBoost |= isBoosted;
        }

        LabelLuck.Text = luck.ToString();
        LabelLuck.Color = hasBoost ? new Color(1, 0, 0) : m_color_luck;
        SpriteLuckUp.SetActive(hasBoost);
    }

    void ShowSlot(Sprite sprite, CharacterCardData chara, bool is_tuto)
    {
        bool hasIcon = m_chara_data.SetIconAtlasInList(sprite, chara.CardId);
        // In the tutorial, the player can only fill empty slots.
        bool isFixed = is_tuto && hasIcon;
        sprite.Get<Button>().Enabled = !isFixed;

        bool isFilled = hasIcon && chara.Id > 0;
        var level = kx_uo.FindChildContains(sprite.Self, "_lv", reflexive: false);
        level.SetActive(isFilled);
        level.FindDeep("l_lv_num").Get<Label>().Text = chara.Level.ToString();
        kx_uo.FindChildContains(sprite.Self, "_lock", reflexive: false).SetActive(isFilled && chara.Favorite);
    }

    void DisableTutorialButtons()
    {
        foreach (var button in TutoDisableArray)
            ButtonStyle.SetEnabled(button, enabled: false);
    }
}
