using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    /// <summary>Rows in the tower shop. The next floor comes first.</summary>
    const int FloorRow = 0, ItemRow = 2;

    /// <summary>Each entry starts at the home screen, sends its request and then closes all messages.</summary>
    [Fact]
    public void Mode_and_collection_requests_succeed_despite_connection_errors() => TestRequests(new()
    {
        ["user/bingo_status"] = () => SendDespiteErrors(() => Open("Bingo")),
        ["user/bingo_reset"] = () =>
        {
            Open("Bingo");
            game.Tap("ResetButton");
            SendDespiteErrors(() => game.Tap("Buttons/Yes"));
            Host.RunUntil(static () => StartupGame.CanTap("RuleButton"));
        },
        ["vote/status"] = () => SendDespiteErrors(() => Open("Vote")),
        ["vote/vote_candidate"] = () =>
        {
            Open("Vote");
            Host.RunUntil(static () => VoteData.EntryList.Count > 0 && !kx_uo.IsFadeDraw());
            Host.RunFrames(30);
            Host.Tap(SceneObject.Find<VoteRow>().Vote.Self);
            game.Tap("ButtonVote10");
            SendDespiteErrors(() => game.Tap("Decide"));
            game.Tap("ResultRoot/Ok");
        },
        ["tower/status"] = () => SendDespiteErrors(() => Open("TowerMain")),
        ["tower/like"] = () =>
        {
            Open("TowerMain");
            Host.RunUntil(static () => StartupGame.CanTap("ButtonYagiShop"));
            Host.RunFrames(30);
            SendDespiteErrors(() => Host.Tap(Host.Get("Charas").Children.First(static idol => TouchMap.FindTouchPoint(idol, out _) != null)));
            Host.RunFrames(60);
        },
        ["tower/buy_shop_item"] = () => BuyInTower(ItemRow),
        ["tower/expand_floor"] = () => BuyInTower(FloorRow),
        ["gallery/receive"] = () => SendDespiteErrors(() => Open("Gallery")),
        ["gallery/receive_reward"] = () => ReceiveRewardDespiteErrors("Gallery"),
        ["sound_collection/receive"] = () => SendDespiteErrors(() => Open("SoundCollection")),
        ["sound_collection/receive_reward"] = () => ReceiveRewardDespiteErrors("SoundCollection"),
    });

    void BuyInTower(int row)
    {
        Open("TowerMain");
        game.Tap("ButtonYagiShop");
        game.Tap("ExchangeItem");
        game.WaitForScene("TowerShop");
        Host.RunFrames(30);
        Host.Tap(SceneObject.Find<TowerShopMain>().BannerGrid.Self.Child(row).FindChild("ButtonExchange"));
        SendDespiteErrors(() => game.Tap("ConfirmRoot/Decide"));
        game.Tap("ResultRoot/Ok");
    }

    /// <summary>Completes all pictures and records. The screen then requests their rewards when it opens.</summary>
    void ReceiveRewardDespiteErrors(string scene)
    {
        game.Server.ChangeState(player, static state => Complete([.. state.Galleries, .. state.SoundCollections]));
        Complete([.. StartupGame.User.GalleryInfo, .. StartupGame.User.SoundCollectionInfo]);
        SendDespiteErrors(() => Open(scene));
        game.Tap("CompleteRoot/ButtonOk");

        static void Complete(List<IPanels> all) => all.ForEach(static panels => panels.State = PanelsState.Complete);
    }
}
