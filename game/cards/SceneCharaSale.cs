using net;
using vosk;

namespace Velmira;

/// <summary>Sells cards for coins. If opened from the tower, exchanges them for golden bells instead.</summary>
public class SceneCharaSale : Component
{
    /// <summary>Whether the screen is opened from the tower.</summary>
    public static bool UseTower;

    public int CharaSelectMax = 10;
    public CharacterStatus Status;
    public Sprite TitleObj;
    public Label LabelDesc;

    /// <summary>Instructions for the selection and the confirmation page.</summary>
    public string[] DescMessage = [];

    public SceneObject RootIdentifyList;
    public SceneObject TransSaleWindow;
    public Button ButtonOk;
    public Label LabelMoney;
    public SceneObject YagiGold;
    public Label YagiGoldPoint;

    public SceneObject RootIdentifyLast;
    public SceneObject RootListChara;
    public Label LabelMoneyLast;
    public SceneObject YagiGoldLast;
    public Label YagiGoldPointLast;
    public Label LastMessage;

    public string TowerGoldItemId = ItemIds.GoldenBells;

    CharacterList m_chara_list;
    bool m_web_request;

    protected override void OnCreate() => m_chara_list = SceneObject.Find<CharacterList>();

    protected override void OnStart()
    {
        var towers = WebMasterData.Instance.Master?.masterTowerConfig;
        if (towers is { Count: > 0 } && !string.IsNullOrEmpty(towers[0].item1_id))
            TowerGoldItemId = towers[0].item1_id;

        kx_uo.FadeIn();
        NullScene.SetSceneEndCallback(FinalizeScene);
        Bars.Open();

        m_chara_list.SetCharaSelectCallback(_ => UpdateTotal());
        m_chara_list.SetListStateCallback(SetupNoSelect, call_update: true);
        m_chara_list.SetSelectMode(true, CharaSelectMax);

        Status.Get<CharacterWindow>().SetBackCallback(CloseStatus);
        Common.BringAnchorPosY(m_chara_list.Root, TransSaleWindow);
        UpdateTotal();

        LabelDesc.Text = DescMessage[0];
        TitleObj.SpriteName = UseTower ? "TOW_title_02" : "CHA_title_3";
        YagiGold.SetActive(UseTower);
        YagiGoldLast.SetActive(UseTower);
        LabelMoney.Self.SetActive(!UseTower);
        LabelMoneyLast.Self.SetActive(!UseTower);
    }

    public void FinalizeScene() => m_chara_list.Reset(update_list: false);

    // Choosing cards

    /// <summary>Disables cards that are in a team, locked, or not accepted by the tower.</summary>
    public void SetupNoSelect(CharacterListObj obj)
    {
        var chara = obj.Chara;
        bool isInAnyTeam = chara.DeckFlag > 0;
        bool isRejectedByTower = UseTower && !chara.TowerExchange;
        if (isInAnyTeam)
            obj.ShowAsTeamMember();
        else
            obj.SetSelectable(!chara.Favorite && !isRejectedByTower);
    }

    public void UpdateTotal()
    {
        int total = m_chara_list.ListSelect.Sum(static chara => UseTower ? chara.TowerGoldPoint : chara.Price);
        var label = UseTower ? YagiGoldPoint : LabelMoney;
        label.Text = $"{total:N0}";
        ButtonStyle.ApplyEnabledStyle(ButtonOk, m_chara_list.ListSelect.Count > 0);
    }

    public void PushListOk()
    {
        Common.PlaySe("SE_OK");
        if (m_chara_list.ListSelect.Count == 0)
            return;
        ShowPage(confirm: true);
        SetupIdentifyLast();
    }

    public void PushListReset()
    {
        m_chara_list.Reset(update_list: true);
        UpdateTotal();
        Common.PlaySe("SE_CANCEL");
    }

    // Confirmation

    public void SetupIdentifyLast()
    {
        ChosenCard.ShowAll(RootListChara, m_chara_list.ListSelect);

        if (UseTower)
        {
            YagiGoldPointLast.Text = YagiGoldPoint.Text;
            LastMessage.Text = $"選択したカードをまとめて\n{WebMasterData.Instance.GetItemName(TowerGoldItemId)}と交換します。\n\tよろしいですか？";
        }
        else
        {
            LabelMoneyLast.Text = LabelMoney.Text;
            LastMessage.Text = "選択したカードを\nまとめてアゲアゲコインと交換します。\n\tよろしいですか？";
        }
    }

    public void PushLastOk()
    {
        if (m_web_request)
            return;

        if (m_chara_list.CheckSelectRare(CardDialog.MinRarityToConfirm))
            OpenDialogRare();
        else
            RequestSell();
    }

    public void OpenDialogRare() => CardDialog.ConfirmRareCards(height: 360, CloaseDialogRare);

    public void CloaseDialogRare(CommonDialog.ButtonId push)
    {
        if (push == CommonDialog.ButtonId.YES)
            RequestSell();
        else
            CommonDialog.Instance.Close();
    }

    public void PushBack()
    {
        if (m_web_request || NullScene.IsMoving)
            return;

        Common.PlaySe("SE_CANCEL");
        if (RootIdentifyLast.Active)
            ShowPage(confirm: false);
        else
            NullScene.MoveSceneBack(1);
    }

    // Full-screen view

    public void PushChara(SceneObject obj)
    {
        if (obj.Get<ChosenCard>().Card is { } chara)
            OpenStatus(chara);
    }

    public void OpenStatus(CharacterCardData chara)
    {
        if (!chara.SynthesisOnly)
            Status.Open(chara);
    }

    public void CloseStatus()
    {
        Status.Close();
        Common.PlaySe("SE_BACK");
    }

    // Sale

    public void RequestSell()
    {
        if (!Logined.Instance.IsLogined)
        {
            SellChara();
            return;
        }

        m_web_request = true;
        if (UseTower)
            WebAPI.TowerCardExchange(ResponseTowerCardExchange, m_chara_list.GetSelectUidList());
        else
            WebAPI.CardSell(ResponseSell, m_chara_list.GetSelectUidList());
    }

    public void ResponseSell(ResponseCardSell response, int error)
    {
        if (HandleError(error))
            return;

        int coinsBefore = Header.Instance.GameMoney;
        int receivedCoins = response.resource.ageageCoin - coinsBefore;
        OpenDIalog(receivedCoins);
        FinishSale(response.lostUids);
        UserPrefs.Instance.WebSetResourceInfo(response.resource);
    }

    public void ResponseTowerCardExchange(ResponseTowerCardExchange response, int error)
    {
        if (HandleError(error))
            return;

        int bellsBefore = GetBellCount();
        UserPrefs.Instance.WebModifyItemInfo(response.items);
        int receivedBells = GetBellCount() - bellsBefore;
        OpenDIalog(receivedBells);
        FinishSale(response.lostUids);
    }

    /// <summary>Sells the cards without contacting the server. Used if the player isn't logged in.</summary>
    public void SellChara()
    {
        int price = CharacterData.Instance.RemoveChara([.. m_chara_list.ListSelect]);
        if (price > 0)
            Header.Instance.AddGameMoney(price);
        OpenDIalog(price);
    }

    /// <summary>Shows how many coins or golden bells the player has received.</summary>
    public void OpenDIalog(int price)
    {
        string title = CardDialog.GetText(MessageId.CardsSold, "交換");
        bool receivesBells = UseTower && WebMasterData.Instance.IsRecv;
        string body = receivesBells ? GetBellsReceivedText(price) : GetCoinsReceivedText(price);
        CardDialog.Open(title, body, height: 360, _ => CloseDialog(), CommonDialog.ButtonId.OK);
    }

    public void CloseDialog()
    {
        CommonDialog.Instance.Close();
        Header.Instance.Open();
        m_chara_list.UpdateList();
        ShowPage(confirm: false);
        UpdateTotal();
    }

    string GetBellsReceivedText(int bells) => $"{WebMasterData.Instance.GetItemName(TowerGoldItemId)}【{bells:N0}】\nと交換しました。";

    /// <summary>
    /// Returns the message that says how many coins the player received. If the number has more than five digits, adds
    /// a line break after "コイン" (coins).
    /// </summary>
    static string GetCoinsReceivedText(int coins)
    {
        const int MaxCoinsOnOneLine = 99999;
        string text = $"{coins:N0}{CardDialog.GetText(MessageId.CoinsReceived, "コインを入手しました。")}";
        return coins > MaxCoinsOnOneLine ? text.Replace("ン", "ン\n") : text;
    }

    /// <summary>Returns whether there was an error. If so, makes the retry button send the request again.</summary>
    bool HandleError(int error)
    {
        if (error == 0)
            return false;

        if (error == SystemErrorCode.CARD_SALE_LIMIT_COUNT)
            ShowLimitNotice();
        else
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestSell);
        return true;
    }

    /// <summary>
    /// Replaces the error dialog. A retry would fail again, because the player can't hold that many coins or bells.
    /// </summary>
    void ShowLimitNotice()
    {
        m_web_request = false;
        string name = WebMasterData.Instance.GetItemName(UseTower ? TowerGoldItemId : ItemIds.Coins);
        string placeToSpend = UseTower ? "「すずの店」" : "レッスンや特訓";
        CardDialog.ShowNotice(WebMasterData.Instance.GetMessage(MessageId.InventoryFull),
            $"{name}は、もうもてません。\n{placeToSpend}で使ってから、\nまた来てください。", height: 360);
    }

    void FinishSale(List<long> lostUids)
    {
        CharacterData.Instance.RemoveUid([.. lostUids ?? []]);
        m_web_request = false;
    }

    int GetBellCount() => UserPrefs.Instance.User.ItemInfo.Find(item => item.itemId == TowerGoldItemId)?.count ?? 0;

    void ShowPage(bool confirm)
    {
        RootIdentifyList.SetActive(!confirm);
        m_chara_list.Show(!confirm);
        RootIdentifyLast.SetActive(confirm);
        LabelDesc.Text = DescMessage[confirm ? 1 : 0];
    }
}
