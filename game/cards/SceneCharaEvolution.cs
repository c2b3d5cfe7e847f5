using System.Globalization;
using net;

namespace Velmira;

/// <summary>Turns a card at its level cap into its next form, for other cards and coins.</summary>
public class SceneCharaEvolution : Component
{
    const string AnimeScene = "Chara_anime_sptraining";

    static readonly Color black = new(0, 0, 0);
    static readonly Color red = new(1, 0, 0);
    static readonly Color grey = new(0.5f, 0.5f, 0.5f);

    /// <summary>Shows a needed card in the full view.</summary>
    public CharacterWindow CharaWindow;

    public CharacterStatus Status;

    public SceneObject RootIdentify;
    public SceneObject RootCharaFrom;
    public SceneObject RootCharaTo;
    public SceneObject CharaWindowRes;
    public Sprite[] SprCharaNeedArray = [];
    public Label LabelPrice;
    public Label LabelMsgLack;
    public Button ButtonIdentOk;

    /// <summary>The card as it will be.</summary>
    readonly CharacterCardData m_card_evol = new();

    CharacterList m_chara_list;
    CharacterWindow m_window_from;
    CharacterWindow m_window_to;
    CharacterCardData m_card_main;
    SceneCharaEvolutionAnime? m_evol_anime;
    int m_price;
    bool m_evol_fade;
    bool m_evol_permit;
    bool m_web_request;
    ResponseCardEvolution? m_net_resp;

    /// <summary>Nothing may be touched: a request, a fade or the result is under way.</summary>
    bool IsBusy => m_web_request || m_evol_fade || m_evol_anime == null || m_evol_anime.IsShown;

    protected override void OnCreate() => m_chara_list = SceneObject.Find<CharacterList>();

    protected override void OnStart()
    {
        NullScene.SetSceneEndCallback(() => m_chara_list.Reset(false));
        SceneObject.Find<kx_SceneManager>().LoadSceneAdditive(AnimeScene);
        Bars.Open();
        m_window_from = CharacterChange.MakeWindow(CharaWindowRes, "CharaFrom", RootCharaFrom);
        m_window_from.SpriteBeforeEvo.SetActive(true);
        m_window_from.SetCharaCallback(() => OpenStatus(m_window_from.Chara));
        m_window_to = CharacterChange.MakeWindow(CharaWindowRes, "CharaTo", RootCharaTo);
        m_window_to.SpriteAfterEvo.SetActive(true);
        m_window_to.SetCharaCallback(() => OpenStatus(m_window_to.Chara));
        m_chara_list.SetCharaSelectCallback(SelectChara);
        m_chara_list.SetListStateCallback(SetupNoSelect, true);
        Status.Get<CharacterWindow>().SetBackCallback(CloseStatus);
    }

    protected override void OnFrame()
    {
        if (m_evol_anime == null)
        {
            m_evol_anime = CardResultAnime.FindLoaded<SceneCharaEvolutionAnime>(AnimeScene);
            if (m_evol_anime != null)
                kx_uo.FadeIn();
        }
        if (m_evol_fade && !m_web_request && !kx_uo.IsFade())
            FinishFade();
    }

    // Choosing the card

    void SetupNoSelect(CharacterListObj obj) => obj.SetForceSelect(obj.Chara.SynthesisOnly || !obj.Chara.EvolutionOk, true, false);

    void SelectChara(CharacterListObj obj)
    {
        if (obj.IsForceSelect() || IsBusy)
            return;
        Bars.Close();
        RootIdentify.SetActive(true);
        m_card_main = obj.Chara;
        m_window_from.Setup(m_card_main, CharacterData.CharaTexType.ICON);
        m_card_evol.Evolution(m_card_main);
        m_card_evol.AttachCardId = m_card_main.AttachCardId;
        m_window_to.Setup(m_card_evol, CharacterData.CharaTexType.ICON);
        m_evol_permit = true;
        ShowNeeds();
        ShowPrice();
        ShowLevel();
        LabelMsgLack.Self.SetActive(!m_evol_permit);
        CardButton.SetEnabled(ButtonIdentOk, m_evol_permit);
        Common.PlaySe("SE_OK");
    }

    void ShowNeeds()
    {
        string[] needs = m_card_main.EvolCards ?? [];
        bool[] have = m_chara_list.CheckHaveChara(needs, m_card_main);
        for (int i = 0; i < SprCharaNeedArray.Length; i++)
        {
            var sprite = SprCharaNeedArray[i];
            sprite.Enabled = i < needs.Length;
            if (i >= needs.Length)
                continue;
            CharacterData.SetIconAtlasInMaster(sprite, needs[i]);
            var color = have[i] ? new Color(1, 1, 1) : grey;
            Common.SetColorUIButton(sprite.Get<Button>(), color.R, color.G, color.B, color.A);
            m_evol_permit &= have[i];
        }
    }

    void ShowPrice()
    {
        m_price = m_card_main.GetEvolutionPrice();
        bool enough = Header.Instance.GameMoney >= m_price;
        LabelPrice.Text = m_price.ToString(CultureInfo.InvariantCulture);
        LabelPrice.Color = enough ? black : red;
        m_evol_permit &= enough;
    }

    void ShowLevel()
    {
        bool enough = m_card_main.Level >= m_card_main.LevelMax;
        m_window_from.LabelLevel.Color = enough ? black : red;
        m_evol_permit &= enough;
    }

    // The chosen card

    public void PushEvolutionOk()
    {
        if (!m_evol_permit || IsBusy)
            return;
        Common.PlaySe("SE_OK");
        CardDialog.Ask(
            CardDialog.GetText(20, "最終確認"),
            m_card_main.Name + CardDialog.GetText(21, " を特訓します。\nよろしいですか？"),
            440, CloseDialog, CommonDialog.ButtonId.CANCEL, CommonDialog.ButtonId.OK);
    }

    public void PushEvolutionCancel()
    {
        if (IsBusy)
            return;
        CloseIdentify();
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
        if (m_web_request || m_evol_fade || (m_evol_anime != null && m_evol_anime.IsShown))
            return;
        Common.PlaySe("SE_CANCEL");
        NullScene.MoveSceneBack(1);
    }

    void CloseIdentify()
    {
        RootIdentify.SetActive(false);
        Bars.Open();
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

    // The evolution

    /// <summary>After an OK the dialog stays until the result covers it.</summary>
    void CloseDialog(CommonDialog.ButtonId push)
    {
        if (push == CommonDialog.ButtonId.OK && !IsBusy)
            RequestEvolution();
        else
            CommonDialog.Instance.Close();
    }

    void RequestEvolution()
    {
        if (Logined.Instance.IsLogined)
        {
            m_web_request = true;
            WebAPI.CardEvolution(ResponseEvolution, m_card_main.Id, GetMaterials());
        }
        else
        {
            StartFade();
        }
    }

    void ResponseEvolution(ResponseCardEvolution response, int error)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestEvolution);
            return;
        }
        UserPrefs.Instance.WebModifyMissionInfo(response.missions);
        m_web_request = false;
        m_net_resp = response;
        StartFade();
    }

    List<long> GetMaterials() => m_chara_list.GetCardUidList(m_card_main.EvolCards ?? [], m_card_main);

    void StartFade()
    {
        kx_uo.Fade();
        m_evol_fade = true;
    }

    /// <summary>The screen is dark: changes to the result, or back.</summary>
    void FinishFade()
    {
        if (m_evol_anime!.IsShown)
        {
            m_evol_anime.UnloadTexture();
            m_evol_anime.Root.Self.SetActive(false);
            m_chara_list.UpdateList();
            CloseIdentify();
        }
        else
        {
            StartResult();
        }
        kx_uo.FadeIn();
        m_evol_fade = false;
    }

    void StartResult()
    {
        m_evol_anime!.Setup(m_card_main, m_card_evol);
        if (m_net_resp != null)
        {
            CharacterData.Instance.OverrideCard(m_card_main, m_net_resp.card);
            CharacterData.Instance.RemoveUid([.. m_net_resp.lostUids ?? []]);
            CharacterData.Instance.AddCardHistory(m_net_resp.card);
            UserPrefs.Instance.WebSetResourceInfo(m_net_resp.resource);
            m_net_resp = null;
        }
        else
        {
            var materials = GetMaterials();
            m_card_main.Evolution();
            CharacterData.Instance.UpdateTeamParam(m_card_main);
            Header.Instance.AddGameMoney(-m_price);
            CharacterData.Instance.RemoveUid([.. materials]);
        }
        m_evol_anime.SetEndCallback(FinishResult);
        Bars.Close();
        CommonDialog.Instance.Close();
    }

    void FinishResult()
    {
        StartFade();
        Common.PlaySe("SE_OK");
    }
}
