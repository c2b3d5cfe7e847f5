using System.Collections;
using net;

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
                HandOver(purchase, () => done(true));
        });

    /// <summary>
    /// Hands over what an earlier run could not, before the player's state is fetched. What fails waits for the next login.
    /// </summary>
    public static IEnumerator FinishEarlier()
    {
        foreach (var purchase in Device.Store.Unfinished)
        {
            bool answered = false;
            CommonDialog.Instance.DisableWebAPIError(true);
            Send(purchase, (_, _) => answered = true);
            while (!answered)
                yield return null;
            CommonDialog.Instance.DisableWebAPIError(false);
        }
    }

    static void HandOver(Purchase purchase, Action done) => Send(purchase, (response, error_code) =>
    {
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
        done();
    });

    static void Send(Purchase purchase, onComplete<ResponseShopPurchase> answer)
    {
        string[] order = purchase.Order.Split(',');
        WebAPI.ShopPurchase((response, error_code) =>
        {
            if (error_code == 0)
                Device.Store.Finish(purchase);
            answer(response, error_code);
        }, purchase.Receipt, purchase.ProductId, order[0], order[1]);
    }
}
