using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    [Fact]
    public void Mode_and_collection_requests_survive_lost_responses() => TestRequests(new()
    {
        ["user/bingo_status"] = () => LoseResponses(() => Open("Bingo")),
        ["user/bingo_reset"] = () =>
        {
            Open("Bingo");
            game.Tap("ResetButton");
            LoseResponses(() => game.Tap("Buttons/Yes"));
            Host.RunUntil(static () => StartupGame.CanTap("RuleButton"));
        },
        ["vote/status"] = () => LoseResponses(() => Open("Vote")),
        ["vote/vote_candidate"] = () =>
        {
            Open("Vote");
            Host.RunUntil(static () => VoteData.EntryList.Count > 0 && !kx_uo.IsFadeDraw());
            Host.RunFrames(30);
            Host.Tap(SceneObject.Find<VoteRow>().Vote.Self);
            game.Tap("ButtonVote10");
            LoseResponses(() => game.Tap("Decide"));
            game.Tap("ResultRoot/Ok");
        },
        ["tower/status"] = () => LoseResponses(() => Open("TowerMain")),
        ["tower/like"] = () =>
        {
            Open("TowerMain");
            Host.RunUntil(static () => StartupGame.CanTap("ButtonYagiShop"));
            Host.RunFrames(30);
            LoseResponses(() => Host.Tap(Host.Get("Charas").Children.First(static idol => TouchMap.FindTouchPoint(idol, out _) != null)));
            Host.RunFrames(60);
        },
        ["tower/buy_shop_item"] = () => BuyInTower(row: 2),
        ["tower/expand_floor"] = () => BuyInTower(row: 0),
        ["gallery/receive"] = () => LoseResponses(() => Open("Gallery")),
        ["gallery/receive_reward"] = () => LoseRewardResponse("Gallery"),
        ["sound_collection/receive"] = () => LoseResponses(() => Open("SoundCollection")),
        ["sound_collection/receive_reward"] = () => LoseRewardResponse("SoundCollection"),
    });

    void BuyInTower(int row)
    {
        Open("TowerMain");
        game.Tap("ButtonYagiShop");
        game.Tap("ExchangeItem");
        game.WaitForScene("TowerShop");
        Host.RunFrames(30);
        Host.Tap(SceneObject.Find<TowerShopMain>().BannerGrid.Self.Child(row).FindChild("ButtonExchange"));
        LoseResponses(() => game.Tap("ConfirmRoot/Decide"));
        game.Tap("ResultRoot/Ok");
    }

    /// <summary>Completes all pictures and records. Loses the response when the screen requests the reward.</summary>
    void LoseRewardResponse(string scene)
    {
        game.Server.ChangeState(player, static state => Complete([.. state.Galleries, .. state.SoundCollections]));
        Complete([.. StartupGame.User.GalleryInfo, .. StartupGame.User.SoundCollectionInfo]);
        LoseResponses(() => Open(scene));
        game.Tap("CompleteRoot/ButtonOk");

        static void Complete(List<IPanels> all) => all.ForEach(static panels => panels.State = PanelsState.Complete);
    }
}
