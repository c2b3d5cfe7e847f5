using System.Collections;
using net;
using vosk;

namespace Velmira;

/// <summary>
/// Handles in-app purchases. The device's store asks the player to confirm, then issues a receipt, which the game sends
/// to the server. The store keeps the purchase until the server has processed it, so the purchase survives a lost
/// connection or a restart of the game.
/// </summary>
public static class ShopPurchase
{
    /// <param name="bonus_id">ID of the campaign bonus, or "" for none.</param>
    /// <param name="set_item_id">ID of the item set being bought, or "" for a stone pack.</param>
    /// <param name="onDone">Receives true if the purchase was credited, false if it was canceled or rejected.</param>
    public static void Buy(MasterPurchase pack, string bonus_id, string set_item_id, Action<bool> onDone) =>
        Device.Store.Buy(pack.product_id, pack.currency_num, $"{bonus_id},{set_item_id}", purchase =>
        {
            if (purchase == null)
                onDone(false);
            else
                Redeem(purchase, onDone);
        });

    /// <summary>
    /// Redeems purchases that were left unfinished when the game was closed. Call this before fetching the player data.
    /// If a request fails, its purchase is retried at the next login.
    /// </summary>
    public static IEnumerator RedeemUnfinished()
    {
        foreach (var purchase in Device.Store.UnfinishedPurchases)
        {
            int? error = null;
            // Don't bother the player with connection errors, because the purchase isn't lost.
            CommonDialog.Instance.DisableWebAPIError(true);
            Send(purchase, (_, error_code) => error = error_code);
            while (error == null)
                yield return null;
            CommonDialog.Instance.DisableWebAPIError(false);

            if (IsPermanentError(error.Value))
                yield return ShowOfferEndedNotice();
        }
    }

    static void Redeem(Purchase purchase, Action<bool> onDone) => Send(purchase, (response, error_code) =>
    {
        if (IsPermanentError(error_code))
        {
            onDone(false);
            CommonDialog.Instance.StartRoutine(ShowOfferEndedNotice());
            return;
        }

        if (error_code != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(() => Redeem(purchase, onDone));
            return;
        }

        var user = UserPrefs.Instance;
        user.WebSetResourceInfo(response.resource);
        user.WebModifyItemInfo(response.items);
        user.WebSetPurchaseBonusInfo(response.purchaseBonus);
        user.User.PresentCount = response.presentCount;
        CharacterData.Instance.AddCardInfo(response.cards);

        onDone(true);
    });

    static void Send(Purchase purchase, onComplete<ResponseShopPurchase> onResponse)
    {
        // Buy has combined these IDs, because the store only keeps a single text with each purchase.
        string[] orderParts = purchase.Order.Split(',');
        string bonusId = orderParts[0], setItemId = orderParts[1];

        WebAPI.ShopPurchase((response, error_code) =>
        {
            if (error_code == 0)
                Device.Store.Finish(purchase);
            else if (IsPermanentError(error_code))
                Device.Store.Cancel(purchase);
            onResponse(response, error_code);
        }, purchase.Receipt, purchase.ProductId, bonusId, setItemId);
    }

    /// <summary>Returns whether the error is final: the product is no longer sold or the receipt is invalid.</summary>
    static bool IsPermanentError(int error_code) => error_code is SystemErrorCode.ITEM_SHOP_NOT_EXIST or SystemErrorCode.REQUEST_PARAMETER;

    static IEnumerator ShowOfferEndedNotice() => NoticeDialog.Show(MessageId.OfferEnded, MessageId.PurchaseCanceled);
}
