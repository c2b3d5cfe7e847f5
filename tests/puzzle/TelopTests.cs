using net;
using ItemType = Velmira.PazzleItem.ItemType;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the banners shown during a stage and the presents that come with them.</summary>
public class TelopTests
{
    /// <summary>Number of frames after which the banner has moved in and its present can be taken.</summary>
    const int FramesUntilShown = 31;

    // Rarities in the server's responses.
    const int RarityP = 3, RarityW = 6;

    static readonly string[] Supporters = ["あかり", "みどり"];

    static PazzleTelop Telop => SceneObject.Find<PazzleTelop>();

    /// <param name="rarity">From 1 for N to 6 for W.</param>
    [Theory]
    [InlineData(ItemKind.Item, 1, ItemType.PRESENT_N)]
    [InlineData(ItemKind.Card, 6, ItemType.PRESENT_W)]
    public void The_present_box_shows_the_rarity_of_a_reward(int itemKind, int rarity, ItemType expectedBox) =>
        Assert.Equal(expectedBox, new PazzleTelopBox(new RewardInfo { itemType = itemKind, rarity = rarity }, num: 0).ItemType);

    [Theory]
    [InlineData("pit_0003", ItemType.CHARGE_ALL)]
    // Unknown items become coins.
    [InlineData("pit_0009", ItemType.COIN)]
    [InlineData("pit_x", ItemType.COIN)]
    // An ID without a number stands for the first item.
    [InlineData("pit", ItemType.TENSION_UP)]
    public void A_skill_item_is_found_by_the_number_in_its_id(string id, ItemType expectedItem) =>
        Assert.Equal(expectedItem, new PazzleTelopBox(new RewardInfo { itemType = ItemKind.SkillItem, itemId = id }, num: 0).ItemType);

    [Fact]
    public void Each_supporter_brings_her_reward_or_coins_if_it_is_missing()
    {
        using var stage = CreateStageWithSupporters(Reward(RarityP), secondReward: null!);

        // "You received a present from …!"
        Assert.Equal(($"{Supporters[0]}さんから\nプレゼント！　下までおとしてね。", ItemType.PRESENT_P, 0), ShowSupporter(0));
        Assert.Equal(($"{Supporters[1]}さんから\nプレゼント！　下までおとしてね。", ItemType.COIN, 1), ShowSupporter(1));

        (string Message, ItemType Present, int RewardIndex) ShowSupporter(int supporter)
        {
            Telop.PlayFriendTelop(supporter);
            Assert.Null(Telop.TakePresentBox());
            stage.Host.RunFrames(FramesUntilShown);
            var box = Telop.TakePresentBox()!;
            // The banner stays visible, so the name can be read.
            stage.Host.RunFrames(120);
            Assert.True(Telop.RootFriend.Active);
            stage.Host.RunUntil(() => !Telop.RootFriend.Active);
            return (Telop.LabelFriendMsg.Text, box.ItemType, box.ItemNum);
        }
    }

    [Fact]
    public void No_banner_appears_for_a_supporter_who_does_not_exist()
    {
        using var stage = CreateStageWithSupporters(Reward(RarityP), Reward(RarityP));
        Telop.PlayFriendTelop(2);
        Assert.False(Telop.RootFriend.Active);
    }

    [Fact]
    public void The_first_stage_drama_gives_its_reward_and_all_others_give_coins()
    {
        using var stage = new RunningStage(static () => PazzleEntrance.ServerParam = new()
        {
            // A missing reward must not shift the others.
            friendRewards = [Reward(RarityP), null!],
            doramaReward = Reward(RarityW),
        });

        Assert.Equal(ItemType.PRESENT_W, Telop.TakeSkillPresent().ItemType);
        Assert.Equal(ItemType.COIN, Telop.TakeSkillPresent().ItemType);
    }

    [Fact]
    public void A_song_event_banner_closes_early_for_the_next_one()
    {
        using var stage = CreateStageWithSupporters(Reward(RarityP), Reward(RarityP));
        Assert.True(Telop.PlayFriendTelopBySoundCollection(0));
        stage.Host.RunFrames(FramesUntilShown);
        Assert.False(Telop.PlayFriendTelopBySoundCollection(1), "The banner still contains a present.");

        Assert.NotNull(Telop.TakePresentBox());

        // Without a next banner, it would stay for more than two seconds.
        stage.Host.RunUntil(static () => Telop.PlayFriendTelopBySoundCollection(1), max: 20);
    }

    [Fact]
    public void Event_items_follow_the_servers_list_and_then_repeat_its_last_part()
    {
        using var stage = new RunningStage(static () => PazzleEntrance.ServerParam = new() { gatherItems = ["a", "b", "c"] });
        var gather = SceneObject.Find<PazzleManager>().GatherEvent;
        // The order in the event's own list doesn't matter.
        gather.ItemId = ["c", "a", "b"];
        gather.SenderMessage = gather.SenderImage = gather.ItemPieceName = ["", "", ""];
        // Repeat the list from the second item.
        gather.MasterData = new() { item_repeat = 2 };

        var itemIds = new List<string>();
        for (int i = 0; i < 6; i++)
        {
            Assert.True(Telop.PlayFriendTelopByGather(i));
            Assert.False(Telop.PlayFriendTelopByGather(i), "The banner is still in use.");
            stage.Host.RunFrames(FramesUntilShown);
            itemIds.Add(Telop.TakePresentBox()!.ItemId);
            stage.Host.RunUntil(() => !Telop.RootFriend.Active);
        }

        Assert.Equal(["a", "b", "c", "b", "c", "b"], itemIds);
    }

    [Theory]
    [InlineData(GatherType.ByScore)]
    [InlineData(GatherType.ByTime)]
    public void Event_items_appear_at_regular_scores_or_times(int eventType)
    {
        const int ScoreInterval = 8000, SecondsInterval = 8, OneSecond = 60;
        using var stage = new RunningStage();
        var score = SceneObject.Find<PazzleScore>();
        StartEvent();

        for (int item = 1; item <= 2; item++)
        {
            stage.Host.RunFrames(OneSecond);
            Assert.False(Telop.RootFriend.Active, $"Item {item} appeared too early.");

            if (eventType == GatherType.ByScore)
                score.AddScore(ScoreInterval);
            stage.Host.RunUntil(static () => Telop.RootFriend.Active, max: SecondsInterval * OneSecond);

            // The next item can appear when this one is taken and its banner is gone.
            stage.Host.RunFrames(FramesUntilShown);
            Telop.TakePresentBox();
            stage.Host.RunUntil(static () => !Telop.RootFriend.Active);
        }

        void StartEvent()
        {
            var gather = SceneObject.Find<PazzleManager>().GatherEvent;
            gather.EventType = eventType;
            gather.ItemId = gather.SenderMessage = gather.SenderImage = gather.ItemPieceName = [""];
            gather.MasterData = new() { repeat_like_point = ScoreInterval, repeat_wait_time = SecondsInterval };
            gather.PutScore = score.Score + ScoreInterval;
            gather.PutTimer = SecondsInterval;
            gather.Active = true;
        }
    }

    [Fact]
    public void Failure_items_are_drawn_by_weight_until_the_score_is_high_enough()
    {
        const int NoItem = -1, MaxScore = 10_000;
        using var stage = new RunningStage();
        // The weights are chances in thousandths: 10% for item 1 and 20% for item 3.
        SceneObject.Find<PazzleManager>().GatherEvent.FailureItem = [new() { MaxLikePoint = MaxScore, ItemWeight = [0, 100, 0, 200, 0] }];

        int[] drawnItems = DrawItems(2000);
        Assert.Equal([NoItem, 1, 3], drawnItems.Distinct().Order());
        Assert.InRange(drawnItems.Count(static item => item == 1), 200 - 50, 200 + 50);
        Assert.InRange(drawnItems.Count(static item => item == 3), 400 - 70, 400 + 70);

        SceneObject.Find<PazzleScore>().AddScore(MaxScore + 1);
        Assert.All(DrawItems(100), static item => Assert.Equal(NoItem, item));

        static int[] DrawItems(int count) => [.. Enumerable.Range(0, count).Select(static _ => Telop.ChkGatherEventFailure())];
    }

    [Fact]
    public void No_banner_appears_without_event_items()
    {
        using var stage = new RunningStage();
        Assert.False(Telop.PlayFriendTelopByCollection(0, score: 3500));
        Assert.False(Telop.PlayFriendTelopByGather(0));
        Assert.False(Telop.RootFriend.Active);
    }

    static RunningStage CreateStageWithSupporters(RewardInfo firstReward, RewardInfo secondReward) =>
        new(() => PazzleEntrance.ServerParam = new()
        {
            supporters = [.. Supporters.Select(static name => new OtherProfileInfo { name = name, leaderCardId = "" })],
            friendRewards = [firstReward, secondReward],
        });

    static RewardInfo Reward(int rarity) => new() { itemType = ItemKind.Item, itemId = "itm", rarity = rarity };
}
