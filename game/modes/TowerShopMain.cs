using System.Collections;
using net;

namespace Velmira;

/// <summary>The tower shop, where the player spends golden and silver bells on items, stamina and new floors.</summary>
public class TowerShopMain : ScreenMain
{
    const int TicketDisplayOrder = 9999999;

    static List<TowerShopItemInfo> shopItems = [];

    public SceneObject TitleRoot;
    public SceneObject ExchangeRoot;

    // Windows for confirming a purchase, for its result, and for buying stamina.
    public TowerWindow ConfirmRoot;
    public TowerWindow ResultRoot;
    public TowerWindow StaminaRoot;

    // Buttons shown before and after stamina is bought.
    public SceneObject[] StaminaQuestion = [];
    public SceneObject StaminaOk;

    public TowerPointInfo Info;
    public Grid BannerGrid;
    public UiCamera ViewCamera;
    public Label StaminaValue;
    public Sprite StaminaGaugeBar;

    /// <summary>Maximum number of floors if the master data doesn't define it.</summary>
    public int FloorMax = 50;

    /// <summary>Duration of the stamina gauge animation, in seconds.</summary>
    public float StaminaRecoverTime = 0.7f;

    List<TowerOffer> offers = [];
    TowerOffer selectedOffer = new();
    int staminaBarWidth;

    static ResponseMasterGetList? Master => WebMasterData.Instance.Master;

    static UserData User => UserPrefs.Instance.User;

    /// <summary>Sets the items on sale, with the number of times the player has bought each one.</summary>
    public static void SetList(List<TowerShopItemInfo> items) => shopItems = items;

    bool CostsGoldBells(TowerOffer offer) => offer.Row.cost_item_id == TowerMain.GetMasterTowerConfig()?.item1_id;

    string GetBellSprite(TowerOffer offer) => CostsGoldBells(offer) ? "bell_gold" : "bell_silver";

    int GetBalance(TowerOffer offer) => CostsGoldBells(offer) ? Info.YagiGold : Info.YagiSilver;

    protected override void OnStart()
    {
        staminaBarWidth = StaminaGaugeBar.Width;
        HideWindows();
        Info.Refresh();
        CreateRows();
        Bars.SetButtonEnable(false);
        StartRoutine(StartScene());
    }

    IEnumerator StartScene()
    {
        yield return FadeFromBlack();
        Bars.SetButtonEnable(true);
        busy = false;
    }

    void CreateRows()
    {
        offers = [.. CreateOffers().OrderByDescending(static offer => offer.Row.display_order)];
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, offers, (TowerShopRow row, TowerOffer offer) =>
        {
            Common.SetIconAtlas(row.Icon, offer.Row.item_type, offer.Row.item_id);
            row.Name.Text = offer.Name;
            row.Bell.SpriteName = GetBellSprite(offer);
            row.Price.Text = $"{offer.Row.cost_item_count}";
        });

        UpdateButtons();
    }

    List<TowerOffer> CreateOffers()
    {
        List<TowerOffer> newOffers = [];
        foreach (var info in shopItems)
        {
            if (Master?.masterTowerShopItem?.Find(row => row.id == info.towerShopItemId) is { } row)
                newOffers.Add(new TowerOffer { Row = row, PurchaseCounts = info });
        }

        if (CreateFloorTicket() is { } ticket)
            newOffers.Add(ticket);

        return newOffers;
    }

    /// <summary>Returns the ticket that unlocks the next floor, or null if there are no more floors.</summary>
    TowerOffer? CreateFloorTicket()
    {
        int maxFloor = TowerMain.GetMasterTowerConfig()?.max_floor ?? FloorMax;
        if (!Logined.Instance.IsLogined || Info.Floor >= maxFloor)
            return null;

        // The row of the current floor contains the price of the next one.
        var floor = Master?.masterTower?.Find(row => row.floor == Info.Floor);
        if (floor == null)
            return null;

        return new TowerOffer
        {
            Row = new MasterTowerShopItem
            {
                item_type = ItemKind.EventItem, item_id = ItemIds.FloorTicket, item_count = 1, cost_item_id = floor.cost_item_id,
                cost_item_count = floor.cost_count, display_order = TicketDisplayOrder,
            },
        };
    }

    void UpdateButtons()
    {
        for (int i = 0; i < offers.Count; i++)
        {
            var offer = offers[i];
            var row = BannerGrid.Self.Child(i).Get<TowerShopRow>();

            int? remaining = offer.Remaining;
            bool isAffordable = GetBalance(offer) >= offer.Row.cost_item_count;
            bool canBuy = offer.IsSupported && isAffordable && remaining != 0;

            ButtonStyle.SetEnabled(row.Exchange, canBuy);
            row.Exchange.Get<Collider>().Enabled = canBuy;
            row.Rest.Text = remaining == null || offer.IsFloorTicket ? "" : $"残り{remaining}個";
        }
    }

    /// <summary>Shows the list of items and hides all windows.</summary>
    void HideWindows() => ShowWindow(openWindow: null);

    /// <summary>Shows a window in place of the list of items. Null shows the list.</summary>
    void ShowWindow(TowerWindow? openWindow)
    {
        TowerWindow[] windows = [ConfirmRoot, ResultRoot, StaminaRoot];
        foreach (var window in windows)
            window.Self.SetActive(window == openWindow);

        bool isListVisible = openWindow == null;
        TitleRoot.SetActive(isListVisible);
        ExchangeRoot.SetActive(isListVisible);

        if (isListVisible)
            Bars.Open();
        else
            Bars.Close();
    }

    // Selecting an item

    public void OnClickExchange(SceneObject row)
    {
        if (busy)
            return;
        busy = true;
        selectedOffer = offers[row.Index];
        StartRoutine(selectedOffer.RestoresStamina ? OpenStamina() : OpenConfirm());
    }

    IEnumerator OpenConfirm()
    {
        if (IsCardBoxOverLimit())
        {
            yield return ShowCardBoxFullNotice();
            yield break;
        }

        Common.PlaySe("SE_OK");
        Bars.SetButtonEnable(false);
        yield return Wait.Seconds(TapDelay.Normal);

        ShowWindow(ConfirmRoot);
        ConfirmRoot.Title.Text = Text(MessageId.ConfirmExchange);
        ConfirmRoot.Body.Text = FormatMessage(MessageId.ConfirmExchangeBody, selectedOffer.Name);
        ShowPoints(ConfirmRoot.Points!, isPaid: false);
        busy = false;
    }

    IEnumerator ShowCardBoxFullNotice()
    {
        yield return NoticeDialog.Show(MessageId.BoxFull, MessageId.BoxFullForExchange, CommonDialog.ButtonId.GO_TEAM, CommonDialog.ButtonId.GO_SHOP);
        if (GachaMenuMain.GetSceneChosenInDialog() is { } scene)
            yield return MoveScene(() => NullScene.MoveNextRootScene(scene));
        else
            busy = false;
    }

    /// <summary>
    /// Returns whether the selected item is a card that can't be bought, because the card box is over its limit. A box
    /// that is exactly full accepts one more purchase.
    /// </summary>
    bool IsCardBoxOverLimit()
    {
        if (selectedOffer.Row.item_type != ItemKind.Card)
            return false;
        if (CharacterCardData.FindMasterCard(selectedOffer.Row.item_id) is not { } card)
            return false;

        int count = card.IsIdol ? CharacterData.Instance.GetIdolCount() : CharacterData.Instance.GetSynthesisCount();
        return count > User.CardBoxMax;
    }

    /// <summary>
    /// Returns a message with its placeholders replaced by the kind of bell, the selected item's price and the given
    /// name.
    /// </summary>
    string FormatMessage(int message, string name) => Text(message).Replace("{0}", WebMasterData.Instance.GetItemName(selectedOffer.Row.cost_item_id))
        .Replace("{1}", $"{selectedOffer.Row.cost_item_count}").Replace("{2}", name);

    /// <summary>
    /// Shows the number of bells before and after the purchase. Once the item is paid for, shows only the current
    /// number.
    /// </summary>
    void ShowPoints(TowerPoints points, bool isPaid)
    {
        int balance = GetBalance(selectedOffer);
        points.Bell.SpriteName = GetBellSprite(selectedOffer);

        if (isPaid)
        {
            points.Before.Text = $"{balance}";
            points.After.Text = "";
        }
        else
        {
            points.Before.Text = $"{balance} →";
            points.After.Text = $"{balance - selectedOffer.Row.cost_item_count}";
        }
    }

    public void OnClickDecision()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        StartRoutine(OpenResult());
    }

    /// <summary>Buys the selected item, then shows the result.</summary>
    IEnumerator OpenResult()
    {
        busy = true;
        yield return Wait.Seconds(TapDelay.Short);
        yield return Buy();

        ShowWindow(ResultRoot);
        ResultRoot.Title.Text = Text(MessageId.Exchanged);
        int message = selectedOffer.IsFloorTicket ? MessageId.ExchangedFloor : MessageId.ExchangedItem;
        ResultRoot.Body.Text = FormatMessage(message, selectedOffer.Name);
        busy = false;
    }

    /// <summary>Sends the purchase to the server, and lets the player retry if the request fails.</summary>
    IEnumerator Buy()
    {
        yield return selectedOffer.IsFloorTicket ? BuyFloor() : BuyItem();
        Info.Refresh();
    }

    IEnumerator BuyFloor() => RequestRoutine.Send<ResponseTowerExpandFloor>(WebAPI.TowerExpandFloor, response =>
    {
        UserPrefs.Instance.WebModifyItemInfo(response.items);
        User.Profile.towerFloor = response.towerFloor;

        // Mark the ticket as sold out. The ticket for the next floor has a different price and appears when the shop is
        // opened again.
        selectedOffer.Row.limit_count = 1;
        selectedOffer.PurchaseCounts.totalCount = 1;
    });

    IEnumerator BuyItem() => RequestRoutine.Send<ResponseTowerBuyShopItem>(callback => WebAPI.TowerBuyShopItem(callback, selectedOffer.Row.id, 1), response =>
    {
        UserPrefs.Instance.WebSetProfileInfo(response.profile, reset_title_id: false);
        UserPrefs.Instance.WebSetResourceInfo(response.resource);
        UserPrefs.Instance.WebModifyItemInfo(response.items);
        CharacterData.Instance.AddCardInfo(response.cards);
        UserPrefs.Instance.UpdatePresentCount(response.presentCount);
        selectedOffer.PurchaseCounts = response.towerShopItemInfo ?? selectedOffer.PurchaseCounts;
    });

    // Stamina

    IEnumerator OpenStamina()
    {
        Common.PlaySe("SE_OK");
        Bars.SetButtonEnable(false);
        yield return Wait.Seconds(TapDelay.Normal);

        if (User.Resource.stamina >= User.StaminaMax)
        {
            yield return NoticeDialog.Show(MessageId.StaminaFull, MessageId.StaminaFullBody);
            Bars.SetButtonEnable(true);
            busy = false;
            yield break;
        }

        ShowWindow(StaminaRoot);
        ShowStamina(User.Resource.stamina);
        UpdateStaminaWindow(MessageId.ConfirmStaminaExchange, isPaid: false);
        busy = false;
    }

    void UpdateStaminaWindow(int message, bool isPaid)
    {
        int recoveryPercent = Master?.masterItem?.Find(item => item.id == selectedOffer.Row.item_id)?.eff_value ?? 0;
        StaminaRoot.Body.Text = FormatMessage(message, $"{recoveryPercent * User.StaminaMax / 100}");

        foreach (var button in StaminaQuestion)
            button.SetActive(!isPaid);
        StaminaOk.SetActive(isPaid);
        ShowPoints(StaminaRoot.Points!, isPaid);
    }

    void ShowStamina(float value)
    {
        StaminaValue.Text = $"{(int)value}/{User.StaminaMax}";
        float progress = Math.Clamp(value / Math.Max(User.StaminaMax, 1), 0, 1);
        StaminaGaugeBar.Width = (int)(progress * staminaBarWidth);
    }

    public void OnClickStaminaDecision()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        StartRoutine(RecoverStamina());
    }

    IEnumerator RecoverStamina()
    {
        busy = true;
        yield return Wait.Seconds(TapDelay.Normal);

        float previousStamina = User.Resource.stamina;
        yield return Buy();
        for (float time = 0; time < StaminaRecoverTime; time += Clock.Delta)
        {
            ShowStamina(float.Lerp(previousStamina, User.Resource.stamina, time / StaminaRecoverTime));
            yield return null;
        }

        ShowStamina(User.Resource.stamina);
        UpdateStaminaWindow(MessageId.StaminaExchanged, isPaid: true);
        busy = false;
    }

    // Closing

    public void OnClickConfirmClose() => Close("SE_CANCEL");

    public void OnClickResultClose() => Close("SE_CANCEL");

    public void OnClickResultOk() => Close("SE_OK");

    public void OnClickStaminaClose() => Close("SE_CANCEL");

    public void OnClickStaminaOk() => Close("SE_OK");

    void Close(string sound)
    {
        if (busy)
            return;
        Common.PlaySe(sound);
        StartRoutine(CloseWindow());
    }

    IEnumerator CloseWindow()
    {
        busy = true;
        yield return Wait.Seconds(TapDelay.Normal);
        HideWindows();
        UpdateButtons();
        busy = false;
    }

    public void OnClickBackButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        StartRoutine(MoveScene(static () => NullScene.MoveSceneBack(1)));
    }

    IEnumerator MoveScene(Action changeScene)
    {
        busy = true;
        Bars.SetButtonEnable(false);
        yield return Wait.Seconds(TapDelay.Short);
        Exit(changeScene);
    }
}
