using net;
using ItemType = Velmira.PazzleItem.ItemType;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the banners shown during a stage and the presents that come with them.</summary>
public class TelopTests
{
    static PazzleTelop Telop => SceneObject.Find<PazzleTelop>();

    [Theory]
    [InlineData(ItemKind.Item, "itm_x", 1, ItemType.PRESENT_N)]
    [InlineData(ItemKind.Card, "crd_x", 6, ItemType.PRESENT_W)]
    [InlineData(ItemKind.SkillItem, "pit_0003", 1, ItemType.CHARGE_ALL)]
    [InlineData(ItemKind.SkillItem, "pit_0009", 1, ItemType.COIN)]
    [InlineData(ItemKind.SkillItem, "pit_x", 1, ItemType.COIN)]
    [InlineData(ItemKind.SkillItem, "pit", 1, ItemType.TENSION_UP)]
    public void Rewards_become_present_boxes_or_skill_items(int type, string id, int rarity, ItemType expected) =>
        Assert.Equal(expected, new PazzleTelopBox(new RewardInfo { itemType = type, itemId = id, rarity = rarity }, 0).ItemType);

    [Fact]
    public void A_missing_reward_does_not_shift_the_rewards_of_other_supporters()
    {
        using var stage = new RunningStage(static () => PazzleEntrance.ServerParam = new()
        {
            supporters = [new() { name = "あかり", leaderCardId = "" }, new() { name = "みどり", leaderCardId = "" }],
            friendRewards = [Reward(3), null!],
            doramaReward = Reward(6),
        });
        Assert.Equal(("あかりさんから\nプレゼントがとどいたよ！", ItemType.PRESENT_P, 0), ShowSupporter(0));
        Assert.Equal(("みどりさんから\nプレゼントがとどいたよ！", ItemType.COIN, 1), ShowSupporter(1));
        Telop.PlayFriendTelop(2);
        Assert.False(Telop.RootFriend.Active);
        Assert.Equal([ItemType.PRESENT_W, ItemType.COIN], [Telop.TakeSkillPresent().ItemType, Telop.TakeSkillPresent().ItemType]);

        (string Message, ItemType Present, int RewardIndex) ShowSupporter(int supporter)
        {
            Telop.PlayFriendTelop(supporter);
            Assert.Null(Telop.TakePresentBox());
            // The present can be taken as soon as the banner has slid in.
            stage.Host.RunFrames(31);
            var box = Telop.TakePresentBox()!;
            // The banner stays visible, so the name can be read.
            stage.Host.RunFrames(120);
            Assert.True(Telop.RootFriend.Active);
            stage.Host.RunUntil(() => !Telop.RootFriend.Active);
            return (Telop.LabelFriendMsg.Text, box.ItemType, box.ItemNum);
        }
    }

    [Fact]
    public void A_song_event_banner_closes_early_for_the_next_one()
    {
        using var stage = new RunningStage(static () => PazzleEntrance.ServerParam = new()
        {
            supporters = [new() { name = "あかり", leaderCardId = "" }, new() { name = "みどり", leaderCardId = "" }],
            friendRewards = [Reward(3), Reward(3)],
        });
        Assert.True(Telop.PlayFriendTelopBySoundCollection(0));
        stage.Host.RunFrames(31);
        Assert.False(Telop.PlayFriendTelopBySoundCollection(1));
        Assert.NotNull(Telop.TakePresentBox());
        stage.Host.RunUntil(static () => Telop.PlayFriendTelopBySoundCollection(1), 20);
    }

    [Fact]
    public void Event_items_follow_the_servers_list_and_then_repeat_its_last_part()
    {
        using var stage = new RunningStage(static () => PazzleEntrance.ServerParam = new() { gatherItems = ["a", "b", "c"] });
        var gather = SceneObject.Find<PazzleManager>().GatherEvent;
        gather.ItemId = ["a", "b", "c"];
        gather.SenderMessage = gather.SenderImage = gather.ItemPieceName = ["", "", ""];
        gather.MasterData = new() { item_repeat = 2 };
        string itemIds = "";
        for (int i = 0; i < 6; i++)
        {
            Assert.True(Telop.PlayFriendTelopByGather(i));
            Assert.False(Telop.PlayFriendTelopByGather(i));
            stage.Host.RunFrames(31);
            itemIds += Telop.TakePresentBox()!.ItemId;
            stage.Host.RunUntil(() => !Telop.RootFriend.Active);
        }

        Assert.Equal("abcbcb", itemIds);
    }

    [Fact]
    public void Failure_items_are_drawn_by_weight_until_the_score_is_high_enough()
    {
        using var stage = new RunningStage();
        SceneObject.Find<PazzleManager>().GatherEvent.FailureItem = [new() { MaxLikePoint = 10_000, ItemWeight = [0, 100, 0, 200, 0] }];
        // The weights are in thousandths and add up to only 300, so most draws return -1 for "no item".
        int[] drawnSlots = [.. Enumerable.Range(0, 2000).Select(static _ => Telop.ChkGatherEventFailure())];
        Assert.Equal([-1, 1, 3], drawnSlots.Distinct().Order());
        Assert.InRange(drawnSlots.Count(static slot => slot == 1), 150, 250);
        Assert.InRange(drawnSlots.Count(static slot => slot == 3), 330, 470);
        SceneObject.Find<PazzleScore>().AddScore(10_001);
        Assert.All(Enumerable.Range(0, 100), static _ => Assert.Equal(-1, Telop.ChkGatherEventFailure()));
    }

    [Fact]
    public void No_banner_appears_without_event_items()
    {
        using var stage = new RunningStage();
        // The stage's clock calls these methods, so an exception in them would stop the clock.
        Assert.False(Telop.PlayFriendTelopByCollection(0, 3500));
        Assert.False(Telop.PlayFriendTelopByGather(0));
        Assert.False(Telop.RootFriend.Active);
    }

    static RewardInfo Reward(int rarity) => new() { itemType = ItemKind.Item, itemId = "itm", rarity = rarity };
}
