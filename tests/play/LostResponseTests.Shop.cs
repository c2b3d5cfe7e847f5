using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    /// <summary>Each entry starts at the home screen, sends its request and then closes all messages.</summary>
    [Fact]
    public void Shop_and_gacha_requests_succeed_despite_connection_errors() => TestRequests(new()
    {
        ["user/modify_birthday"] = () =>
        {
            Open("Shop");
            game.Tap("MenuRoot/Stones");
            game.Tap("StoneGrid/StoneBase/ButtonBuy");
            Host.RunUntil(static () => StartupGame.CanTap("Age/year"));
            game.Fill("Age/year", "1990");
            game.Fill("Age/month", "5");
            SendDespiteErrors(() => game.Tap("Age/Register"));
            game.Tap("Ask/dialog/no");
            game.Tap("BuyCancel/Ok");
        },
        ["shop/purchase"] = () =>
        {
            Open("Shop");
            game.Tap("MenuRoot/Stones");
            game.Tap("StoneGrid/StoneBase/ButtonBuy");
            SendDespiteErrors(() => game.Tap("Ask/dialog/yes"), hasOtherRequests: true);
            game.Tap("BuyDone/Ok");
        },
        ["shop/get_item_list"] = () =>
        {
            Open("Shop");
            SendDespiteErrors(() => game.Tap("MenuRoot/Sets"));
            game.Tap("ItemGrid/ItemBase/ground/ButtonDetail");
            game.Tap("ItemDetail/Cancel");
        },
        ["shop/expand_box"] = () => BuyDespiteErrors("MenuRoot/Box", "BuyCard/Decide", "CardDone/Ok"),
        ["shop/recover_stamina"] = () => BuyDespiteErrors("MenuRoot/Stamina", "BuyStamina/Decide", "StaminaDone/Ok"),
        ["shop/gacha"] = () =>
        {
            Open("GachaMenu");
            game.Tap("PayBannerBase/Eleven");
            SendDespiteErrors(() => game.Tap("ButtonDecision"));
            game.Tap("SkipObj");
            game.WaitForScene("GachaResult");
        },
        ["user/register_chapter_state"] = () =>
        {
            Open("GachaMenu");
            game.Tap("PayBannerBase/One");
            game.Tap("ButtonDecision");
            game.Tap("SkipObj");
            game.WaitForScene("GachaResult");
            SendDespiteErrors(() => game.Tap("ButtonBack"));
            game.WaitForScene("GachaMenu");
        },
    });

    void BuyDespiteErrors(string menuButton, string buyButton, string closeButton)
    {
        Open("Shop");
        game.Tap(menuButton);
        SendDespiteErrors(() => game.Tap(buyButton));
        game.Tap(closeButton);
    }
}
