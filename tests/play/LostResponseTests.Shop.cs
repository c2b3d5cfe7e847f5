using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    [Fact]
    public void Shop_and_gacha_requests_survive_lost_responses() => TestRequests(new()
    {
        ["user/modify_birthday"] = () =>
        {
            Open("Shop");
            game.Tap("MenuRoot/Stones");
            game.Tap("StoneGrid/StoneBase/ButtonBuy");
            Host.RunUntil(static () => StartupGame.CanTap("Age/year"));
            game.Fill("Age/year", "1990");
            game.Fill("Age/month", "5");
            LoseResponses(() => game.Tap("Age/Register"));
            game.Tap("Ask/dialog/no");
            game.Tap("BuyCancel/Ok");
        },
        ["shop/purchase"] = () =>
        {
            Open("Shop");
            game.Tap("MenuRoot/Stones");
            game.Tap("StoneGrid/StoneBase/ButtonBuy");
            LoseResponses(() => game.Tap("Ask/dialog/yes"), hasOtherRequests: true);
            game.Tap("BuyDone/Ok");
        },
        ["shop/get_item_list"] = () =>
        {
            Open("Shop");
            LoseResponses(() => game.Tap("MenuRoot/Sets"));
            game.Tap("ItemGrid/ItemBase/ground/ButtonDetail");
            game.Tap("ItemDetail/Cancel");
        },
        ["shop/expand_box"] = () => BuyWithLostResponses("MenuRoot/Box", "BuyCard/Decide", "CardDone/Ok"),
        ["shop/recover_stamina"] = () => BuyWithLostResponses("MenuRoot/Stamina", "BuyStamina/Decide", "StaminaDone/Ok"),
        ["shop/gacha"] = () =>
        {
            Open("GachaMenu");
            game.Tap("PayBannerBase/Eleven");
            LoseResponses(() => game.Tap("ButtonDecision"));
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
            Host.RunFrames(60);
            if (CommonDialog.Instance.IsOpen())
                game.AnswerDialog("Ok");
            LoseResponses(() => game.Tap("ButtonBack"));
            game.WaitForScene("GachaMenu");
        },
    });

    void BuyWithLostResponses(string menuButton, string buyButton, string closeButton)
    {
        Open("Shop");
        game.Tap(menuButton);
        LoseResponses(() => game.Tap(buyButton));
        game.Tap(closeButton);
    }
}
