using System.Collections;
using net;
using vosk;

namespace Velmira;

/// <summary>
/// Buys with money: the device's store asks the player and gives a receipt, for which the server credits the goods once.
/// The store remembers a purchase until then, so that it survives a lost connection and a closed game.
/// </summary>
public static class ShopPurchase
{
    /// <param name="bonus_id">"" without one; so is the set.</param>
    /// <param name="done">Told whether the player bought it, as soon as the goods are there.</param>
    public static void Buy(string product_id, string bonus_id, string set_item_id, Action<bool> done) =>
        Device.Store.Buy(product_id, $"{bonus_id},{set_item_id}", purchase =>
        {
            if (purchase == null)
                done(false);
            else
                HandOver(purchase, done);
        });

    /// <summary>
    /// Hands over what an earlier run could not, before the player's state is fetched. An answer that gets lost waits for
    /// the next login.
    /// </summary>
    public static IEnumerator FinishEarlier()
    {
        foreach (var purchase in Device.Store.Unfinished)
        {
            int? error = null;
            CommonDialog.Instance.DisableWebAPIError(true);
            Send(purchase, (_, error_code) => error = error_code);
            while (error == null)
                yield return null;
            CommonDialog.Instance.DisableWebAPIError(false);
            if (IsRefusedForGood(error.Value))
                yield return TellRefusal();
        }
    }

    static void HandOver(Purchase purchase, Action<bool> done) => Send(purchase, (response, error_code) =>
    {
        if (IsRefusedForGood(error_code))
        {
            done(false);
            CommonDialog.Instance.StartRoutine(TellRefusal());
            return;
        }
        if (error_code != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(() => HandOver(purchase, done));
            return;
        }
        var user = UserPrefs.Instance;
        user.WebSetResourceInfo(response.resource);
        user.WebModifyItemInfo(response.items);
        user.WebSetPurchaseBonusInfo(response.purchaseBonus);
        user.User.PresentCount = response.presentCount;
        CharacterData.Instance.AddCardInfo(response.cards);
        done(true);
    });

    static void Send(Purchase purchase, onComplete<ResponseShopPurchase> answer)
    {
        string[] order = purchase.Order.Split(',');
        WebAPI.ShopPurchase((response, error_code) =>
        {
            if (error_code == 0 || IsRefusedForGood(error_code))
                Device.Store.Finish(purchase);
            answer(response, error_code);
        }, purchase.Receipt, purchase.ProductId, order[0], order[1]);
    }

    /// <summary>The goods are not sold any more, or the receipt is none: no later try would change that.</summary>
    static bool IsRefusedForGood(int error_code) => error_code is SystemErrorCode.ITEM_SHOP_NOT_EXIST or SystemErrorCode.REQUEST_PARAMETER;

    static IEnumerator TellRefusal() => NoticeDialog.Show(MessageId.OfferOver, MessageId.PurchaseCancelled);
}
