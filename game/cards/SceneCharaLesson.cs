using System.Numerics;
using net;

namespace Velmira;

/// <summary>
/// Trains a card by consuming other cards. The player chooses the card, then up to ten materials, and sees a preview
/// before confirming.
/// </summary>
public partial class SceneCharaLesson() : CardResultScreen<SceneCharaLessonAnime>("Chara_anime_lesson")
{
    const int BonusSlotCount = 6;

    /// <summary>Steps of a lesson, in the order of <see cref="DescMessage"/>.</summary>
    enum Step
    {
        ChooseCard,
        ChooseMaterials,
        Confirm,
        UseTicket,
    }

    static readonly Color NormalColor = new(0, 0, 0);
    static readonly Color MaxStatColor = new(0, 0.5f, 0);

    public int CharaSelectMax = 10;

    /// <summary>Distance by which the bottom of the list moves up to make room for the preview.</summary>
    public int BottonPosAdd = 100;

    /// <summary>Instructions for each step: choose a card, choose materials, confirm, use a friend ticket.</summary>
    public string[] DescMessage = [];

    public CharacterStatus Status;
    public SceneObject CameraFront;
    public SceneObject WindowRes;
    public Label LabelDesc;

    public SceneObject RootIdentify;

    /// <summary>Never shown, because the result is a separate scene.</summary>
    public SceneObject RootResult;

    public SceneObject RootIdentifyList;
    public SceneObject TransParamWindow;
    public Button ListOkButton;
    public Label LabelLevelFrom;
    public Label LabelLevelTo;
    public Label LabelExp;
    public Label LabelMoney;

    /// <summary>Messages shown if the player can't afford the lesson.</summary>
    public SceneObject[] CoinWarnings = [];

    bool m_lesson_permit;
    CharacterCardData m_chara;
    CharacterWindow m_window;
    int m_level;
    int m_price;
    int m_exp_add;
    int m_exp_next;
    float m_bottom_pos;
    Vector3 m_camera_base_pos;
    ResponseCardComposite? m_net_resp;

    List<CharacterCardData> Materials => m_chara_list.ListSelect;

    protected override void OnStart()
    {
        base.OnStart();
        m_window = CharacterChange.CreateWindow(WindowRes, WindowRes.Name, CameraFront);
        m_window.Self.SetActive(false);

        m_chara_list.SetCharaSelectCallback(SelectChara);
        m_chara_list.SetListStateCallback(UpdateTrainableCell, call_update: true);
        Status.Get<CharacterWindow>().SetBackCallback(CloseStatus);
        Common.BringAnchorPosY(m_chara_list.Root, TransParamWindow);

        ShowInstructions(Step.ChooseCard);
        CreateBonusSlots(BondslipBeforeBase);
        CreateBonusSlots(BondslipAfterBase);

        RootIdentifyBondslip.SetActive(false);
        CharacterCardData.UpdateMasterConfig();
    }

    /// <summary>Stores the initial camera position, which is restored after a lesson.</summary>
    protected override void OnLateFrame()
    {
        if (m_camera_base_pos.Y == 0)
            m_camera_base_pos = m_chara_list.GridCamera.Self.Position;
    }

    // Choosing a card

    void UpdateTrainableCell(CharacterListObj obj) => obj.SetSelectable(!obj.Chara.SynthesisOnly);

    void SelectChara(CharacterListObj obj)
    {
        if (obj.IsForceSelect() || IsBusy)
            return;

        m_chara = obj.Chara;
        obj.ShowAsTrainedCard();

        m_window.Self.SetActive(true);
        m_window.Setup(m_chara, CharacterData.CharaTexType.ICON);
        m_window.SetCharaCallback(OpenStatus);

        m_chara_list.AnchorTop.SetActive(false);
        RootIdentify.SetActive(true);
        m_bottom_pos = m_chara_list.GridViewport.BottomRight.Position.Y;
        Common.PlaySe("SE_OK");
    }

    public void PushCharaOk()
    {
        m_window.Self.SetActive(false);
        RootIdentify.SetActive(false);
        RootIdentifyList.SetActive(true);

        m_chara_list.SetCharaSelectCallback(UpdatePreview);
        m_chara_list.SetListStateCallback(UpdateMaterialCell, call_update: true);
        m_chara_list.SetSelectMode(true, CharaSelectMax);
        m_chara_list.AnchorTop.SetActive(true);

        UpdatePreview(tappedCell: null);
        ShowInstructions(Step.ChooseMaterials);
        MoveListBottom(up: true);
        m_chara_list.ScrollToAvailableCard();
        Common.PlaySe("SE_OK");
    }

    public void PushCharaCancel()
    {
        ReturnToCardSelection();
        Common.PlaySe("SE_CANCEL");
    }

    void ReturnToCardSelection()
    {
        m_window.Self.SetActive(false);
        RootIdentify.SetActive(false);
        RootIdentifyList.SetActive(false);

        m_chara_list.SetCharaSelectCallback(SelectChara);
        m_chara_list.SetListStateCallback(UpdateTrainableCell, call_update: false);
        m_chara_list.SetSelectMode(false);
        m_chara_list.AnchorTop.SetActive(true);
        m_chara_list.Reset(update_list: true);

        ShowInstructions(Step.ChooseCard);
        MoveListBottom(up: false);
        m_chara_list.ScrollToAvailableCard();
    }

    /// <summary>Moves the bottom of the list up to make room for the preview, or back down.</summary>
    void MoveListBottom(bool up)
    {
        var corner = m_chara_list.GridViewport.BottomRight;
        bool isUp = corner.Position.Y != m_bottom_pos;
        if (isUp == up)
            return;

        float cornerY = up ? m_bottom_pos + BottonPosAdd : m_bottom_pos;
        corner.Position = corner.Position with { Y = cornerY };

        // Keep the camera centered. The list's top stays in place, so its center moves half as far as its bottom.
        int centerMove = BottonPosAdd / 2;
        m_chara_list.GridCamera.Self.Position += new Vector3(0, up ? centerMove : -centerMove, 0);

        // Enable scrolling. It is disabled if all cards fitted into the list before the move.
        var verticalScrolling = Vector2.UnitY;
        m_chara_list.GridCamera.Get<DragCamera>().Scale = verticalScrolling;
    }

    // Choosing materials

    void UpdateMaterialCell(CharacterListObj obj)
    {
        bool isInAnyTeam = obj.Chara.DeckFlag > 0;
        bool isLocked = obj.Chara.Favorite;
        if (obj.Chara == m_chara)
            obj.ShowAsTrainedCard();
        else if (isInAnyTeam)
            obj.ShowAsTeamMember();
        else
            obj.SetSelectable(!isLocked);
    }

    /// <summary>Updates the preview for the selected materials. Does nothing if the tapped cell is disabled.</summary>
    void UpdatePreview(CharacterListObj? tappedCell)
    {
        if (tappedCell != null && tappedCell.IsForceSelect())
            return;

        CalculateLesson();

        ShowStat(LabelLevelFrom, m_chara.Level, m_chara.LevelMax);
        ShowStat(LabelLevelTo, m_level, m_chara.LevelMax);
        LabelExp.Text = m_exp_add < 1 ? "0" : $"+{m_exp_add:N0}";

        // Show the price in red if the player can't afford it.
        LabelMoney.Text = m_lesson_permit ? $"{m_price:N0}" : $"[ff0000]{m_price:N0}[-]";
        foreach (var warning in CoinWarnings)
            warning.SetActive(!m_lesson_permit);
        ButtonStyle.SetEnabled(ButtonStartLast, m_lesson_permit);
        ButtonStyle.ApplyEnabledStyle(ListOkButton, Materials.Count > 0);
    }

    /// <summary>Calculates the experience, level and price of a lesson with the selected materials.</summary>
    void CalculateLesson()
    {
        m_exp_add = Materials.Sum(material => material.GetLessonExp(m_chara.CharaId, m_chara.Charm));
        m_exp_next = m_chara.GetNeedExp();
        m_level = m_chara.Level + m_chara.GetLevelUp(m_exp_add, out _);

        m_price = Materials.Count * m_chara.GetLessonPrice();
        m_lesson_permit = Header.Instance.GameMoney >= m_price;
    }

    public void PushListReset()
    {
        m_chara_list.Reset(update_list: true);
        UpdatePreview(tappedCell: null);
        Common.PlaySe("SE_CANCEL");
    }

    public void PushListOk()
    {
        Common.PlaySe("SE_OK");
        if (Materials.Count == 0)
            return;

        if (!IsPushListBondslipOk())
            ShowTicketRules();
        else if (!HasEffect())
            ShowCardFullyTrained();
        else
            SelectCharaListOk();
    }

    static void ShowTicketRules()
    {
        string title = CardDialog.GetText(MessageId.Wait, "注意");
        string body = CardDialog.GetText(MessageId.TicketRules, "Bondslipカードがダメ!");
        CardDialog.ShowNotice(title, body, height: 480);
    }

    static void ShowCardFullyTrained()
    {
        string title = CardDialog.GetText(MessageId.LessonImpossible, "合成不可");
        string body = CardDialog.GetText(MessageId.CardAtMaxLevel, "このカードはこれ以上\n合成する事ができません");
        CardDialog.ShowNotice(title, body, height: 400);
    }

    /// <summary>
    /// Returns whether the lesson can raise the level or luck. A lesson with just a friend ticket always has an effect.
    /// </summary>
    bool HasEffect()
    {
        bool canImprove = m_chara.Level < m_chara.LevelMax || m_chara.Luck < m_chara.LuckMax;
        bool isOnlyTicket = Materials.Count == 1 && m_chara_list.GetSelectBondslipCnt() == 1;
        return canImprove || isOnlyTicket;
    }

    /// <summary>
    /// Returns whether the selected friend tickets can be used. Only one ticket is allowed per lesson. The card must
    /// already have a piece bonus for the ticket's character. Tickets for the card's own character aren't allowed.
    /// </summary>
    bool IsPushListBondslipOk()
    {
        int count = m_chara_list.GetSelectBondslipCnt();

        if (count == 0)
            return true;
        if (count > 1)
            return false;

        int pieceId = CharacterCardData.GetCharaNumber(m_chara_list.GetSelectBondslipCharaId());
        bool hasPieceBonus = Array.Exists(m_chara.Friends ?? [], bonus => bonus.PieceId == pieceId);
        bool isOwnPiece = pieceId == m_chara.CharaId;
        return hasPieceBonus && !isOwnPiece;
    }

    // Leaving

    public void PushBack()
    {
        if (IsBusy)
            return;

        Common.PlaySe("SE_CANCEL");
        if (RootIdentifyLast.Active)
            SelectLastCancel();
        else if (RootIdentifyBondslip.Active)
            ReturnToConfirmation();
        else if (RootIdentifyList.Active)
            ReturnToCardSelection();
        else
            NullScene.MoveSceneBack(1);
    }

    public void PushResultOk()
    {
        RootResult.SetActive(false);
        Bars.Open();
        Common.PlaySe("SE_OK");
    }

    // Full-screen view

    public void PushMainChara() => OpenStatus();

    public void OpenStatus() => OpenStatus(m_chara);

    public void PushListChara(SceneObject obj)
    {
        if (obj.Get<ChosenCard>().Card is { } chara)
            OpenStatus(chara);
    }

    void OpenStatus(CharacterCardData chara)
    {
        if (!IsBusy)
            Status.Open(chara);
    }

    public void CloseStatus()
    {
        Status.Close();
        Common.PlaySe("SE_BACK");
    }

    void ShowInstructions(Step step) => LabelDesc.Text = DescMessage[(int)step];

    /// <summary>Displays a stat, in green if it has reached its maximum.</summary>
    static void ShowStat(Label label, int value, int max)
    {
        label.Text = $"{value:N0}";
        label.Color = value < max ? NormalColor : MaxStatColor;
    }
}
