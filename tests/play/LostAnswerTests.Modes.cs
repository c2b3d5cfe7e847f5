using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostAnswerTests
{
    [Fact]
    public void Side_modes_and_collections() => Walk(new()
    {
        ["user/bingo_status"] = () => Lose(() => Open("Bingo")),
        ["user/bingo_reset"] = () =>
        {
            Open("Bingo");
            world.Tap("ResetButton");
            Lose(() => world.Tap("Buttons/Yes"));
            Host.Until(static () => StartWorld.CanTap("RuleButton"));
        },
        ["vote/status"] = () => Lose(() => Open("Vote")),
        ["vote/vote_candidate"] = () =>
        {
            Open("Vote");
            Host.Until(static () => VoteData.EntryList.Count > 0 && !kx_uo.IsFadeDraw());
            Host.Frames(30);
            Host.Tap(SceneObject.Find<VoteRow>().Vote.Self);
            world.Tap("ButtonVote10");
            Lose(() => world.Tap("Decide"));
            world.Tap("ResultRoot/Ok");
        },
        ["tower/status"] = () => Lose(() => Open("TowerMain")),
        ["tower/like"] = () =>
        {
            Open("TowerMain");
            Host.Until(static () => StartWorld.CanTap("ButtonYagiShop"));
            Host.Frames(30);
            Lose(() => Host.Tap(Host.Get("Charas").Children.First(static idol => TouchMap.PlaceOn(idol, out _) != null)));
            Host.Frames(60);
        },
        ["tower/buy_shop_item"] = () => BuyInTower(row: 2),
        ["tower/expand_floor"] = () => BuyInTower(row: 0),
        ["gallery/receive"] = () => Lose(() => Open("Gallery")),
        ["gallery/receive_reward"] = () => LoseReward("Gallery"),
        ["sound_collection/receive"] = () => Lose(() => Open("SoundCollection")),
        ["sound_collection/receive_reward"] = () => LoseReward("SoundCollection"),
    });

    void BuyInTower(int row)
    {
        Open("TowerMain");
        world.Tap("ButtonYagiShop");
        world.Tap("ExchangeItem");
        world.See("TowerShop");
        Host.Frames(30);
        Host.Tap(SceneObject.Find<TowerShopMain>().BannerGrid.Self.Child(row).FindChild("ButtonExchange"));
        Lose(() => world.Tap("ConfirmRoot/Decide"));
        world.Tap("ResultRoot/Ok");
    }

    /// <summary>The pictures and records are complete once more.</summary>
    void LoseReward(string scene)
    {
        world.Server.Change(player, static state => Complete([.. state.Galleries, .. state.SoundCollections]));
        Complete([.. StartWorld.User.GalleryInfo, .. StartWorld.User.SoundCollectionInfo]);
        Lose(() => Open(scene));
        world.Tap("CompleteRoot/ButtonOk");

        static void Complete(List<IPanels> all) => all.ForEach(static panels => panels.State = PanelsState.Complete);
    }
}
