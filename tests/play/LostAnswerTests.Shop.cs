using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostAnswerTests
{
    [Fact]
    public void Shop_and_gacha() => Walk(new()
    {
        ["user/modify_birthday"] = () =>
        {
            Open("Shop");
            world.Tap("MenuRoot/Stones");
            world.Tap("StoneGrid/StoneBase/ButtonBuy");
            Host.Until(static () => StartWorld.CanTap("Age/year"));
            world.Fill("Age/year", "1990");
            world.Fill("Age/month", "5");
            Lose(() => world.Tap("Age/Register"));
            world.Tap("Ask/dialog/no");
            world.Tap("BuyCancel/Ok");
        },
        ["shop/purchase"] = () =>
        {
            Open("Shop");
            world.Tap("MenuRoot/Stones");
            world.Tap("StoneGrid/StoneBase/ButtonBuy");
            Lose(() => world.Tap("Ask/dialog/yes"), follows: true);
            world.Tap("BuyDone/Ok");
        },
        ["shop/get_item_list"] = () =>
        {
            Open("Shop");
            Lose(() => world.Tap("MenuRoot/Sets"));
            world.Tap("ItemGrid/ItemBase/ground/ButtonDetail");
            world.Tap("ItemDetail/Cancel");
        },
        ["shop/expand_box"] = () => BuyInShop("MenuRoot/Box", "BuyCard/Decide", "CardDone/Ok"),
        ["shop/recover_stamina"] = () => BuyInShop("MenuRoot/Stamina", "BuyStamina/Decide", "StaminaDone/Ok"),
        ["shop/gacha"] = () =>
        {
            Open("GachaMenu");
            world.Tap("PayBannerBase/Eleven");
            Lose(() => world.Tap("ButtonDecision"));
            world.Tap("SkipObj");
            world.See("GachaResult");
        },
        ["user/register_chapter_state"] = () =>
        {
            Open("GachaMenu");
            world.Tap("PayBannerBase/One");
            world.Tap("ButtonDecision");
            world.Tap("SkipObj");
            world.See("GachaResult");
            Host.Frames(60);
            if (CommonDialog.Instance.IsOpen())
                world.Answer("Ok");
            Lose(() => world.Tap("ButtonBack"));
            world.See("GachaMenu");
        },
    });

    void BuyInShop(string entry, string decide, string ok)
    {
        Open("Shop");
        world.Tap(entry);
        Lose(() => world.Tap(decide));
        world.Tap(ok);
    }
}
