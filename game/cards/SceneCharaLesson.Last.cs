using System.Numerics;
using net;

namespace Velmira;

/// <summary>The last steps of a lesson: confirmation, request and result.</summary>
public partial class SceneCharaLesson
{
    public SceneObject RootIdentifyLast;
    public Sprite SpriteCharaLast;
    public SceneObject RootListChara;

    /// <summary>Warns players that the selected materials include ribbons, which evolutions need.</summary>
    public SceneObject RibbonWarning;

    public Label LabelNameLast;
    public Label LabelLevelFromLast;
    public Label LabelLevelToLast;
    public Label LabelLuckFromLast;
    public Label LabelLuckToLast;
    public Label LabelIineFromLast;
    public Label LabelIineToLast;
    public Label LabelExpLast;
    public Label LabelMoneyLast;
    public Label LabelExpNextLast;
    public kx_ManageValueGauge GaugeExpNext;
    public Button ButtonStartLast;

    public SceneObject RootIdentifyBondslip;

    /// <summary>
    /// First slot in the row with the card's current piece bonuses. The other slots are clones of it.
    /// </summary>
    public SceneObject BondslipBeforeBase;

    /// <summary>First slot in the row with the piece bonuses that the card has after the lesson.</summary>
    public SceneObject BondslipAfterBase;

    readonly List<CharacterFriendData> friendList = [];

    /// <summary>
    /// Copy of the card before the lesson, shown in the result. LuckMax contains the luck after the lesson, because the
    /// result doesn't show the maximum.
    /// </summary>
    CharacterCardData m_chara_rec;

    void SelectCharaListOk()
    {
        RootIdentifyList.SetActive(false);
        RootIdentifyBondslip.SetActive(false);
        m_chara_list.Show(false);
        RootIdentifyLast.SetActive(true);

        ShowInstructions(Step.Confirm);
        SetupIdentifyLast();
        CopyCharaBeforeLesson();
    }

    /// <summary>Returns from the confirmation to the material selection.</summary>
    void SelectLastCancel()
    {
        RootIdentifyLast.SetActive(false);
        RootIdentifyBondslip.SetActive(false);
        RootIdentifyList.SetActive(true);
        m_chara_list.Show(true);
        ShowInstructions(Step.ChooseMaterials);
    }

    void SetupIdentifyLast()
    {
        CharacterData.Instance.SetIconAtlasInList(SpriteCharaLast, m_chara.CardId);
        ChosenCard.ShowAll(RootListChara, Materials);
        RibbonWarning.SetActive(Materials.Exists(IsNeededForEvolution));
        LabelNameLast.Text = m_chara.Name;

        ShowStat(LabelLevelFromLast, m_chara.Level, m_chara.LevelMax);
        ShowStat(LabelLevelToLast, m_level, m_chara.LevelMax);
        ShowStat(LabelLuckFromLast, m_chara.Luck, m_chara.LuckMax);
        ShowStat(LabelLuckToLast, GetLuckAfterLesson(), m_chara.LuckMax);

        LabelExpLast.Text = $"{m_exp_add:N0}";
        LabelMoneyLast.Text = LabelMoney.Text;
        ShowNextLevel();

        bool gainsLevel = m_level > m_chara.Level;
        int powerAfterLesson = gainsLevel ? m_chara.GetPower(m_level) : m_chara.Power;
        LabelIineFromLast.Text = $"{m_chara.Power:N0}";
        LabelIineToLast.Text = $"{powerAfterLesson:N0}";
    }

    static bool IsNeededForEvolution(CharacterCardData card) =>
        WebMasterData.Instance.Master?.masterEvolution?.Exists(evolution => evolution.MaterialIds().Contains(card.CardId)) ?? false;

    int GetLuckAfterLesson() => m_chara.Luck + m_chara.GetAddLuckLesson([.. Materials]);

    /// <summary>Shows the experience still needed for the next level, or a full gauge at the maximum level.</summary>
    void ShowNextLevel()
    {
        if (m_chara.Level >= m_chara.LevelMax)
        {
            GaugeExpNext.Setup(max: 100, val: 100);
            LabelExpNextLast.Text = "0";
            return;
        }

        int levelExp = CharacterCardData.GetNeedExp(m_chara.Level + 1, m_chara.GrowthType, m_chara.ExpBase);

        GaugeExpNext.Setup(max: levelExp, val: m_chara.Exp);
        LabelExpNextLast.Text = $"{m_exp_next:N0}";
    }

    void CopyCharaBeforeLesson() => m_chara_rec = new CharacterCardData
    {
        CardId = m_chara.CardId,
        CharaId = m_chara.CharaId,
        Name = m_chara.Name,
        Rare = m_chara.Rare,
        RarePlus = m_chara.RarePlus,
        GrowthType = m_chara.GrowthType,
        Level = m_chara.Level,
        LevelMax = m_chara.LevelMax,
        Exp = m_chara.Exp,
        ExpBase = m_chara.ExpBase,
        Power = m_chara.Power,
        PowerMin = m_chara.PowerMin,
        PowerMax = m_chara.PowerMax,
        Luck = m_chara.Luck,
        LuckMax = GetLuckAfterLesson(),
        PathTexCard = m_chara.PathTexCard,
        PathTexIcon = m_chara.PathTexIcon,
        PathTexWhole = m_chara.PathTexWhole,
    };

    public void PushStart()
    {
        if (!m_lesson_permit || IsBusy)
            return;

        Common.PlaySe("SE_OK");
        if (m_chara_list.CheckSelectRare(CardDialog.MinRarityToConfirm))
            CardDialog.ConfirmRareCards(height: 400, CloseDialogRare);
        else
            BondslipConfirm();
    }

    void CloseDialogRare(CommonDialog.ButtonId push)
    {
        if (push == CommonDialog.ButtonId.YES)
            BondslipConfirm();
        CommonDialog.Instance.Close();
    }

    // Friend ticket

    /// <summary>Starts the lesson. If it includes a friend ticket, first shows how the piece bonuses change.</summary>
    void BondslipConfirm()
    {
        if (m_chara_list.GetSelectBondslipCnt() == 0)
        {
            StartLessonAnime();
            return;
        }

        RootIdentifyLast.SetActive(false);
        RootIdentifyBondslip.SetActive(true);
        ShowInstructions(Step.UseTicket);

        ShowPieceBonuses(m_chara, BondslipBeforeBase);
        ShowPieceBonuses(CreateCardWithTicket(), BondslipAfterBase);
    }

    /// <summary>Creates a copy of the card with the selected friend ticket and the level after the lesson.</summary>
    CharacterCardData CreateCardWithTicket()
    {
        string ticketId = m_chara_list.GetSelectBondslipCardId();
        var card = new CharacterCardData { Id = m_chara.Id, Level = m_level, Luck = m_chara.Luck, AttachCardId = ticketId };
        card.SetCardId(m_chara.CardId);
        CharacterData.RecvCharaMaster(card);
        return card;
    }

    public void PushBondslipOk()
    {
        if (IsBusy)
            return;
        Common.PlaySe("SE_OK");
        StartLessonAnime();
    }

    public void PushBondslipNo()
    {
        if (IsBusy)
            return;
        ReturnToConfirmation();
        Common.PlaySe("SE_CANCEL");
    }

    void ReturnToConfirmation() => SelectCharaListOk();

    static void CreateBonusSlots(SceneObject first)
    {
        const int SlotWidth = 70;
        for (int i = 1; i < BonusSlotCount; i++)
        {
            var slot = first.Clone();
            slot.SetParent(first.Parent);
            slot.Position = new Vector3(SlotWidth * i, 0, 0);
        }
    }

    void ShowPieceBonuses(CharacterCardData chara, SceneObject first)
    {
        CharacterCardData.CalcFriendPoint(chara, friendList, CharacterWindow.OwnPieceBonus, sp_atk_rate: 1);
        FriendPieceSlot.ShowAll(first.Parent.GetAll<FriendPieceSlot>(includeHidden: true), friendList,
            static (slot, friend) => slot.Percent.FontSize = friend.IsBondslip ? 24 : 16);
    }

    // Lesson

    public void StartLessonAnime()
    {
        if (!IsBusy)
            Request();
    }

    protected override void SendRequest() => WebAPI.CardComposite(OnLessonResponse, m_chara.Id, m_chara_list.GetSelectUidList());

    void OnLessonResponse(ResponseCardComposite response, int error)
    {
        if (HandleResponse(error, response.missions))
            m_net_resp = response;
    }

    protected override void StartResult()
    {
        RootIdentifyLast.SetActive(false);
        RootIdentifyBondslip.SetActive(false);

        CharacterCardData[] materials = [.. Materials];
        if (m_net_resp != null)
            ApplyResponse(m_net_resp, materials);
        else
            TrainOffline(materials);

        m_net_resp = null;
        resultAnimation!.SetEndCallback(StartFade);
    }

    void ApplyResponse(ResponseCardComposite response, CharacterCardData[] materials)
    {
        CharacterData.Instance.OverrideCard(m_chara, response.card);
        CharacterData.Instance.RemoveUid([.. response.lostUids ?? []]);
        UserPrefs.Instance.WebSetResourceInfo(response.resource);
        resultAnimation!.Setup(m_chara_rec, materials, m_exp_add, response.state);
    }

    void TrainOffline(CharacterCardData[] materials)
    {
        int grade = kx_u.Rand(1, 3);
        // The result screen adds the bonus for the grade.
        m_exp_add = resultAnimation!.Setup(m_chara_rec, materials, m_exp_add, grade);

        m_chara.AddExp(m_exp_add);
        m_chara.AddLuckLesson(materials);
        CharacterData.Instance.UpdateTeamParam(m_chara);
        Header.Instance.AddGameMoney(-m_price);
        CharacterData.Instance.RemoveChara(materials);
    }

    protected override void OnResultClosed()
    {
        SelectLastCancel();
        ReturnToCardSelection();
        m_chara_list.UpdateList();

        ScrollViewGrid.MoveView(m_chara_list.Grid, m_chara_list.GridCamera, m_camera_base_pos.Y);
        m_chara_list.ScrollToAvailableCard();
    }
}
