using net;

namespace Velmira;

/// <summary>Evolves a card that has reached its maximum level. This costs coins and other cards.</summary>
public class SceneCharaEvolution() : CardResultScreen<SceneCharaEvolutionAnime>("Chara_anime_sptraining")
{
    static readonly Color Black = new(0, 0, 0);
    static readonly Color Red = new(1, 0, 0);
    static readonly Color Gray = new(0.5f, 0.5f, 0.5f);

    /// <summary>Card window in <see cref="Status"/>. Shows a required card when the player taps its icon.</summary>
    public CharacterWindow CharaWindow;

    public CharacterStatus Status;

    public SceneObject RootIdentify;
    public SceneObject RootCharaFrom;
    public SceneObject RootCharaTo;
    public SceneObject CharaWindowRes;
    public Sprite[] SprCharaNeedArray = [];
    public Label LabelPrice;

    /// <summary>The evolved card's likes (♥) at its maximum level.</summary>
    public Label LabelGrowth;

    public Label LabelMsgLack;
    public Button ButtonIdentOk;

    /// <summary>Preview of the evolved card.</summary>
    readonly CharacterCardData m_card_evol = new();

    CharacterWindow m_window_from;
    CharacterWindow m_window_to;
    CharacterCardData m_card_main;
    int m_price;
    bool m_evol_permit;
    ResponseCardEvolution? m_net_resp;

    protected override void OnStart()
    {
        base.OnStart();
        m_window_from = CharacterChange.CreateWindow(CharaWindowRes, "CharaFrom", RootCharaFrom);
        m_window_from.SpriteBeforeEvo.SetActive(true);
        m_window_from.SetCharaCallback(() => OpenStatus(m_window_from.Chara));

        m_window_to = CharacterChange.CreateWindow(CharaWindowRes, "CharaTo", RootCharaTo);
        m_window_to.SpriteAfterEvo.SetActive(true);
        m_window_to.SetCharaCallback(() => OpenStatus(m_window_to.Chara));

        m_chara_list.SetCharaSelectCallback(SelectChara);
        m_chara_list.SetListStateCallback(SetupNoSelect, call_update: true);
        Status.Get<CharacterWindow>().SetBackCallback(CloseStatus);
    }

    // Choosing a card

    void SetupNoSelect(CharacterListObj obj)
    {
        bool canEvolve = !obj.Chara.SynthesisOnly && obj.Chara.EvolutionOk;
        obj.SetSelectable(canEvolve);
    }

    void SelectChara(CharacterListObj obj)
    {
        if (obj.IsForceSelect() || IsBusy)
            return;

        Bars.Close();
        RootIdentify.SetActive(true);

        m_card_main = obj.Chara;
        m_window_from.Setup(m_card_main, CharacterData.CharaTexType.ICON);

        // Preview the result.
        m_card_evol.Evolution(m_card_main);
        m_card_evol.AttachCardId = m_card_main.AttachCardId;
        m_window_to.Setup(m_card_evol, CharacterData.CharaTexType.ICON);

        // The sample cards, which are used without a login, have no maximum.
        if (m_card_evol.PowerMax > 0)
            LabelGrowth.Text = $"レベル1からそだてて、\nLv{m_card_evol.LevelMax}で♥{m_card_evol.PowerMax:N0}！";

        UpdateRequirements();
        Common.PlaySe("SE_OK");
    }

    /// <summary>Shows the requirements of the evolution and which of them the player meets.</summary>
    void UpdateRequirements()
    {
        string[] materials = m_card_main.EvolCards ?? [];
        bool[] isOwned = m_chara_list.CheckHaveChara(materials, m_card_main);
        m_price = m_card_main.GetEvolutionPrice();

        bool hasMaterials = !isOwned.Contains(false);
        bool canAfford = Header.Instance.GameMoney >= m_price;
        bool isMaxLevel = m_card_main.Level >= m_card_main.LevelMax;
        m_evol_permit = hasMaterials && canAfford && isMaxLevel;

        ShowMaterials(materials, isOwned);

        LabelPrice.Text = $"{m_price:N0}";
        LabelPrice.Color = canAfford ? Black : Red;
        m_window_from.LabelLevel.Color = isMaxLevel ? Black : Red;
        LabelMsgLack.Self.SetActive(!m_evol_permit);
        ButtonStyle.SetEnabled(ButtonIdentOk, m_evol_permit);
    }

    /// <summary>Shows the icons of the required cards. Grays out those that the player doesn't have.</summary>
    void ShowMaterials(string[] materials, bool[] isOwned)
    {
        for (int i = 0; i < SprCharaNeedArray.Length; i++)
        {
            var sprite = SprCharaNeedArray[i];
            bool isNeeded = i < materials.Length;
            sprite.Enabled = isNeeded;
            if (!isNeeded)
                continue;

            CharacterData.SetIconAtlasInMaster(sprite, materials[i]);
            var color = isOwned[i] ? new Color(1, 1, 1) : Gray;
            Common.SetColorUIButton(sprite.Get<Button>(), color.R, color.G, color.B, color.A);
        }
    }

    // Confirmation

    public void PushEvolutionOk()
    {
        if (!m_evol_permit || IsBusy)
            return;

        Common.PlaySe("SE_OK");
        CardDialog.Open(
            CardDialog.GetText(MessageId.FinalConfirmation, "最終確認"),
            m_card_main.Name + CardDialog.GetText(MessageId.ConfirmEvolution, " を特訓します。\nよろしいですか？"),
            height: 440, CloseDialog, CommonDialog.ButtonId.CANCEL, CommonDialog.ButtonId.OK);
    }

    public void PushEvolutionCancel()
    {
        if (IsBusy)
            return;
        RootIdentify.SetActive(false);
        Bars.Open();
        Common.PlaySe("SE_CANCEL");
    }

    public void PushEvolutionNeedCard(SceneObject obj)
    {
        if (IsBusy || m_card_main.EvolCards?.ElementAtOrDefault(obj.Index) is not { } id)
            return;

        CharaWindow.Setup(id, CharacterData.CharaTexType.CARD);
        Status.Self.SetActive(true);
        Status.Setup(CharaWindow.Chara);
        Common.PlaySe("SE_TAP");
    }

    public void PushBack()
    {
        if (IsBusy)
            return;
        Common.PlaySe("SE_CANCEL");
        NullScene.MoveSceneBack(1);
    }

    void OpenStatus(CharacterCardData chara)
    {
        if (IsBusy || chara.SynthesisOnly)
            return;
        Status.Self.SetActive(true);
        Status.Setup(chara);
    }

    void CloseStatus()
    {
        Status.Self.SetActive(false);
        Common.PlaySe("SE_CANCEL");
    }

    // Evolution

    /// <summary>
    /// Called when the player taps a button in the dialog. After OK, the dialog stays open during the fade-out.
    /// </summary>
    void CloseDialog(CommonDialog.ButtonId push)
    {
        if (push == CommonDialog.ButtonId.OK && !IsBusy)
            Request();
        else
            CommonDialog.Instance.Close();
    }

    protected override void SendRequest() => WebAPI.CardEvolution(OnEvolutionResponse, m_card_main.Id, GetMaterialUids());

    void OnEvolutionResponse(ResponseCardEvolution response, int error)
    {
        if (HandleResponse(error, response.missions))
            m_net_resp = response;
    }

    List<long> GetMaterialUids() => m_chara_list.GetCardUidList(m_card_main.EvolCards ?? [], m_card_main);

    protected override void StartResult()
    {
        resultAnimation!.Setup(m_card_main, m_card_evol);

        if (m_net_resp != null)
            ApplyResponse(m_net_resp);
        else
            EvolveOffline();

        m_net_resp = null;
        resultAnimation.SetEndCallback(CloseResult);
    }

    void ApplyResponse(ResponseCardEvolution response)
    {
        CharacterData.Instance.OverrideCard(m_card_main, response.card);
        CharacterData.Instance.RemoveUid([.. response.lostUids ?? []]);
        CharacterData.Instance.AddCardHistory(response.card);
        UserPrefs.Instance.WebSetResourceInfo(response.resource);
    }

    void EvolveOffline()
    {
        // Find the materials first, because the evolved card requires different ones.
        var materials = GetMaterialUids();

        m_card_main.Evolution();
        CharacterData.Instance.UpdateTeamParam(m_card_main);
        Header.Instance.AddGameMoney(-m_price);
        CharacterData.Instance.RemoveUid([.. materials]);
    }

    void CloseResult()
    {
        StartFade();
        Common.PlaySe("SE_OK");
    }

    protected override void OnResultClosed()
    {
        m_chara_list.UpdateList();
        RootIdentify.SetActive(false);
    }
}
