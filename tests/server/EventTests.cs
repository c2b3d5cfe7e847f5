using net;
using vosk;
using static net.OrnamentState;

namespace Velmira.Tests;

/// <summary>
/// Tests events from their announcement to the final rewards. The ornament event and the cup are already open on the
/// server's first day. All dates, points and rewards come from the master data.
/// </summary>
public sealed partial class EventTests : ServerTests
{
    /// <summary>Players find ornaments in the stage and complete the parts of a board with them.</summary>
    const string OrnamentEvent = "evt_0001";

    /// <summary>Players are ranked by the likes of their best play.</summary>
    const string Cup = "evt_0002";

    /// <summary>Each stage gives a fixed number of points.</summary>
    const string Festival = "evt_0003";

    /// <summary>The stage gives panels of music records.</summary>
    const string RecordHunt = "evt_0004";

    /// <summary>The likes of all plays add up.</summary>
    const string Marathon = "evt_0005";

    /// <summary>Players are ranked by the points for all chocolates and event pieces that they gather.</summary>
    const string ChocolateHunt = "evt_0006";

    /// <summary>Clearing its stages unlocks the chapters of a story.</summary>
    const string StarryNight = "evt_0007";

    const string FirstMainStage = "stg_01_0001";

    /// <summary>Enough likes to clear any of these stages, but not for a high clear rank.</summary>
    const int LikesToClear = 20_000;

    /// <summary>Enough likes for the highest clear rank in any of these stages.</summary>
    const int LikesForRankS = 900_000;

    /// <summary>The message of presents for a final rank. The rank comes before it.</summary>
    const string RankMessage = "位のごほうびです！";

    /// <summary>The server deletes results that are older than a few seasons.</summary>
    const int MoreSeasonsThanStored = 6;

    /// <summary>A team with this total luck always gets a doubled gift.</summary>
    const int LuckForDoubledGift = 1000;

    /// <summary>A team of cards that have no bonus in any event.</summary>
    static readonly string[] OrdinaryCards = ["crd_11_0001", "crd_11_0002", "crd_11_0003"];

    /// <summary>Gives the player enough stamina for all plays, so that the tests don't have to wait for it.</summary>
    public EventTests() => server.ChangeState(client, static player => player.Resource.stamina = 1000);

    List<MasterStage> FiveStarStages => Tables.masterStage.FindAll(row => row.difficulty == 5);

    /// <summary>The first part of the ornament board.</summary>
    MasterEventCollectionRewardParts FirstPart => Tables.masterEventCollectionRewardParts[0];

    [Fact]
    public void At_least_one_event_is_always_open() => AssertAlwaysOpen(Tables.masterEvent);

    /// <summary>Trained teams clear all other stages easily.</summary>
    [Fact]
    public void At_least_one_stage_with_five_stars_is_always_open() =>
        AssertAlwaysOpen([.. FiveStarStages.Select(stage => GetEvent(stage.event_id))]);

    /// <summary>Beginners can't clear these stages.</summary>
    [Fact]
    public void Stories_and_pictures_never_require_a_stage_with_five_stars()
    {
        List<MasterStage> easierStages = Tables.masterStage.FindAll(row => row.difficulty < 5);
        string[] availablePictures = ["", .. easierStages.Select(static stage => stage.clear_gift_id)];

        Assert.All(FiveStarStages, stage =>
        {
            Assert.DoesNotContain(Tables.masterScenarioChapter, chapter => chapter.condition1_value == stage.id);
            Assert.Contains(stage.clear_gift_id, availablePictures);
        });
    }

    void AssertAlwaysOpen(List<MasterEvent> events)
    {
        DateTime seasonStart = server.Clock.Now.Date;
        for (DateTime time = seasonStart; time < seasonStart + OneSeason; time += TimeSpan.FromHours(1))
            Assert.True(events.Exists(row => IsOpen(row, time)), $"None of the events is open at {time}.");

        static bool IsOpen(MasterEvent row, DateTime time) => DateTime.Parse(row.open_at) <= time && time < DateTime.Parse(row.close_at);
    }

    [Theory]
    [InlineData(Festival)]
    [InlineData(RecordHunt)]
    [InlineData(Marathon)]
    [InlineData(ChocolateHunt)]
    public void Event_stages_become_visible_when_the_event_is_announced(string eventId)
    {
        DateTimeOffset announcement = ParseTime(GetEvent(eventId).announce_at);

        List<StoryInfo> stagesBefore = LogInAt(announcement.AddSeconds(-1)).stories;
        List<StoryInfo> stagesAfter = LogInAt(announcement).stories;

        Assert.DoesNotContain(stagesBefore, stage => stage.storyId == GetEventStage(eventId).id);
        Assert.Contains(stagesAfter, stage => stage.storyId == GetEventStage(eventId).id);
    }

    [Theory]
    [InlineData(Festival)]
    [InlineData(RecordHunt)]
    [InlineData(Marathon)]
    [InlineData(ChocolateHunt)]
    public void Event_stages_can_be_played_while_the_event_is_open(string eventId)
    {
        DateTimeOffset opening = ParseTime(GetEvent(eventId).open_at), closing = GetClosing(eventId);

        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, StartStageAt(opening.AddSeconds(-1)));
        Assert.Equal(TestClient.Success, StartStageAt(opening));
        Assert.Equal(TestClient.Success, StartStageAt(closing.AddSeconds(-1)));
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, StartStageAt(closing));

        int StartStageAt(DateTimeOffset time)
        {
            LogInAt(time);
            return client.PostForStatus(new RequestStoryPuzzleStart { teamId = 1, storyId = GetEventStage(eventId).id });
        }
    }

    [Fact]
    public void Only_cleared_stages_give_event_points()
    {
        MasterStage stage = GetEventStage(Festival);
        LogInDuring(Festival);

        Play(Festival, likes: stage.clear_like_point - 1);
        Assert.Equal(0, GetScore(Festival));

        Play(Festival, likes: stage.clear_like_point);
        Assert.Equal(stage.event_point, GetScore(Festival));
    }

    [Fact]
    public void Point_reward_is_given_once_when_the_score_reaches_it()
    {
        PointReward reward = Tables.PointRewards(Festival)[0];
        int playsNeeded = reward.Point / GetEventStage(Festival).event_point;
        LogInDuring(Festival);

        for (int play = 1; play < playsNeeded; play++)
            Play(Festival);
        Assert.Empty(GetEventPresents(Festival));

        ResponseStoryPuzzleResult lastNeededPlay = Play(Festival);
        PresentInfo present = Assert.Single(lastNeededPlay.presents);
        Assert.Equal((reward.Item.Id, reward.Item.Count), (present.itemId, present.count));

        Play(Festival);
        Assert.Single(GetEventPresents(Festival));
    }

    [Fact]
    public void Marathon_adds_up_the_likes_of_all_plays()
    {
        PointReward reward = Tables.PointRewards(Marathon)[0];
        LogInDuring(Marathon);

        ResponseStoryPuzzleResult firstPlay = Play(Marathon, likes: reward.Point / 2);
        ResponseStoryPuzzleResult secondPlay = Play(Marathon, likes: reward.Point / 2);

        Assert.Equal(reward.Point, GetScore(Marathon));
        Assert.Empty(firstPlay.presents);
        Assert.Single(secondPlay.presents);
    }

    [Fact]
    public void Marathon_awards_titles_and_the_profile_shows_the_newest()
    {
        PointReward first = Tables.PointRewards(Marathon)[0], second = Tables.PointRewards(Marathon)[1];
        LogInDuring(Marathon);

        Play(Marathon, likes: first.Point);
        Play(Marathon, likes: second.Point);

        ResponseUserProfile player = client.GetProfile();
        Assert.Equal([TitleId.Default, first.TitleId, second.TitleId], player.titles.Select(title => title.titleId));
        Assert.Equal(second.TitleId, player.profile.titleId);
    }

    [Fact]
    public void Title_earned_again_in_the_next_season_does_not_replace_a_newer_one()
    {
        PointReward lower = Tables.PointRewards(Marathon)[0], higher = Tables.PointRewards(Marathon)[1];
        LogInDuring(Marathon);
        Play(Marathon, likes: higher.Point);

        LogInAfter(OneSeason);
        Play(Marathon, likes: lower.Point);

        Assert.Equal(higher.TitleId, client.GetProfile().profile.titleId);
    }

    /// <summary>Older versions of the game showed a title again when it was earned again.</summary>
    [Fact]
    public void Earning_a_title_again_corrects_the_shown_title_in_saves_from_older_versions()
    {
        PointReward older = Tables.PointRewards(Marathon)[0], newer = Tables.PointRewards(Marathon)[1];
        LogInDuring(Marathon);
        server.ChangeState(client, player =>
        {
            player.Titles = [older.TitleId, newer.TitleId];
            player.Profile.titleId = older.TitleId;
        });

        Play(Marathon, likes: older.Point);

        Assert.Equal(newer.TitleId, client.GetProfile().profile.titleId);
    }

    [Fact]
    public void Ornament_board_is_empty_before_the_first_play()
    {
        var status = client.Post<ResponseEventCollectionEventStatus>(new RequestEventCollectionEventStatus { eventId = OrnamentEvent });

        List<UserCollectionEventPartsInfo> parts = status.userCollection.userCollectionParts;
        Assert.Equal(Tables.masterEventCollectionRewardParts.Select(part => part.id), parts.Select(part => part.eventCollectionRewardPartsId));
        Assert.All(parts, part => Assert.Equal((0, Incomplete), (part.count, part.state)));
    }

    [Fact]
    public void Part_of_the_ornament_board_is_complete_once_enough_ornaments_are_found()
    {
        Assert.Equal(Incomplete, PlayAndFind(FirstPart.required_number - 1).userCollectionParts[0].state);
        Assert.Equal(JustCompleted, PlayAndFind(1).userCollectionParts[0].state);
        Assert.Equal(CompletedBefore, PlayAndFind(1).userCollectionParts[0].state);
    }

    [Fact]
    public void Ornaments_count_only_for_their_own_part_of_the_board()
    {
        UserCollectionEventInfo board = PlayAndFind(5);

        Assert.Equal([5, 0, 0, 0, 0], board.userCollectionParts.Select(part => part.count));
    }

    [Fact]
    public void Complete_ornament_board_gives_the_rewards_for_all_parts_and_for_itself_once()
    {
        const string PresentTitle = "かざりの木";
        List<MasterEventCollectionRewardParts> parts = Tables.masterEventCollectionRewardParts;
        RewardSlot[] boardRewards = Assert.Single(Tables.masterEventCollectionReward).Rewards();
        IEnumerable<RewardSlot> allRewards = parts.SelectMany(part => part.Rewards()).Concat(boardRewards).Where(reward => reward.IsUsed);
        List<CollectionEventItemInfo> allOrnaments = parts.ConvertAll(static part =>
            new CollectionEventItemInfo { itemId = part.item_id, count = part.required_number });

        Assert.Equal(JustCompleted, PlayAndFind(allOrnaments).state);
        Assert.Equal(CompletedBefore, PlayAndFind(allOrnaments).state);

        IEnumerable<PresentInfo> presents = GetAllPresents().Where(present => present.title == PresentTitle);
        Assert.Equal(allRewards.Select(reward => (reward.Id, reward.Count)), presents.Select(present => (present.itemId, present.count)));
    }

    [Fact]
    public void Every_ornament_gives_an_event_point_even_if_its_part_is_complete()
    {
        int moreThanRequired = FirstPart.required_number + 5;

        PlayAndFind(moreThanRequired);

        Assert.Equal(moreThanRequired, GetScore(OrnamentEvent));
    }

    [Fact]
    public void Single_play_can_earn_several_point_rewards()
    {
        List<PointReward> rewards = Tables.PointRewards(OrnamentEvent)[..3];

        // Each ornament gives a point.
        PlayAndFind(rewards[^1].Point);

        Assert.Equal(rewards.Select(reward => reward.Item.Id), GetEventPresents(OrnamentEvent).Select(present => present.itemId));
    }

    [Fact]
    public void Record_hunt_gives_panels_of_other_records_once_its_own_record_is_complete()
    {
        const string OwnRecord = "snd_002_1";
        // Different versions of a song are in the same group.
        int ownGroup = Tables.masterSoundCollection.Find(static record => record.id == OwnRecord)!.group_id;
        MasterSoundCollection nextRecord = Tables.masterSoundCollection.Find(record => record.group_id != ownGroup)!;
        LogInDuring(RecordHunt);
        CompleteRecords(Tables.masterSoundCollection.Where(record => record.group_id == ownGroup));

        ResponseStoryPuzzleResult result = Play(RecordHunt);

        Assert.Equal(nextRecord.id, Assert.Single(result.soundCollections).soundCollectionId);
    }

    [Fact]
    public void Record_hunt_gives_no_panels_once_all_records_are_complete()
    {
        LogInDuring(RecordHunt);
        CompleteRecords(Tables.masterSoundCollection);

        ResponseStoryPuzzleResult result = Play(RecordHunt);

        Assert.Empty(result.soundCollections);
    }

    [Theory]
    [InlineData("event_detail", "ステージは三つ")]
    [InlineData("event_reward", "順位のごほうび")]
    public void Events_have_detail_and_reward_pages(string page, string expectedText) =>
        Assert.Contains(expectedText, client.Get($"/information/{page}?eventId={Cup}"));

    MasterEvent GetEvent(string id) => Tables.masterEvent.Find(row => row.id == id)!;

    /// <summary>Returns the event's first stage.</summary>
    MasterStage GetEventStage(string eventId) => Tables.masterStage.Find(row => row.event_id == eventId)!;

    DateTimeOffset GetClosing(string eventId) => ParseTime(GetEvent(eventId).close_at);

    /// <summary>Returns the three cards with the highest bonus in the event's stage.</summary>
    MasterCardSpattack[] GetSpecialCards(string eventId)
    {
        IEnumerable<MasterCardSpattack> specialCards = Tables.masterCardSpattack.Where(row => row.stage_id == GetEventStage(eventId).id);
        return [.. specialCards.OrderByDescending(row => row.event_effect_ratio).Take(3)];
    }

    /// <summary>Logs in one day before the event closes.</summary>
    void LogInDuring(string eventId) => LogInAt(GetClosing(eventId).AddDays(-1));

    /// <summary>Replaces the three cards in the player's team.</summary>
    void UseTeam(IEnumerable<string> cardIds, int luckPerCard = 1) => server.ChangeState(client, player =>
    {
        foreach ((string id, long uid) in cardIds.Zip(player.Teams[0].memberUids))
        {
            CardInfo card = player.Cards.Find(card => card.uid == uid)!;
            card.cardId = id;
            card.luckPoint = luckPerCard;
        }
    });

    ResponseStoryPuzzleResult PlayStage(string stage, int likes) => FinishStage(StartStage(stage), new() { likePoint = likes });

    /// <summary>Plays the event's first stage.</summary>
    ResponseStoryPuzzleResult Play(string eventId, int likes = LikesToClear) => PlayStage(GetEventStage(eventId).id, likes);

    /// <inheritdoc cref="Play(string, int)"/>
    ResponseStoryPuzzleResult Play(string eventId, RequestStoryPuzzleResult result) => FinishStage(StartStage(GetEventStage(eventId).id), result);

    /// <summary>Clears the stage of the ornament event and finds ornaments for the first part. Returns the board.</summary>
    UserCollectionEventInfo PlayAndFind(int count) => PlayAndFind([new() { itemId = FirstPart.item_id, count = count }]);

    /// <summary>Clears the stage of the ornament event and returns the board with the ornaments found there.</summary>
    UserCollectionEventInfo PlayAndFind(List<CollectionEventItemInfo> ornaments) =>
        Play(OrnamentEvent, new RequestStoryPuzzleResult { likePoint = LikesToClear, collectionEventItems = ornaments }).userCollection;

    /// <summary>Clears the stage of the chocolate hunt and returns the points for the event pieces erased there.</summary>
    int PlayAndGather(int pieces)
    {
        int previousScore = GetScore(ChocolateHunt);
        Play(ChocolateHunt, new RequestStoryPuzzleResult { likePoint = LikesToClear, gatherRankingEventPanelCount = pieces });
        return GetScore(ChocolateHunt) - previousScore;
    }

    /// <summary>Plays the event's first stage so well that no bot can catch up.</summary>
    void WinFirstPlace(string eventId) => Play(eventId, CreateUnbeatableResult());

    /// <summary>Creates a result with more likes and event pieces than any bot can get during an event.</summary>
    static RequestStoryPuzzleResult CreateUnbeatableResult() => new() { likePoint = 900_000, gatherRankingEventPanelCount = 1_000_000 };

    /// <summary>Gives the player all panels of the records.</summary>
    void CompleteRecords(IEnumerable<MasterSoundCollection> records) => server.ChangeState(client, player =>
        player.SoundCollections = [.. records.Select(static record => new SoundCollectionInfo
        {
            soundCollectionId = record.id,
            soundCollectionState = (int)PanelsState.Got,
            states = [.. Enumerable.Range(0, IPanels.PanelsPerRecord)],
            partsStates = [.. Enumerable.Repeat((int)PanelState.Opened, IPanels.PanelsPerRecord)],
        })]);

    int GetScore(string eventId) => client.GetProfile().eventScores.Find(score => score.eventId == eventId)!.score;

    int GetRank(string eventId) =>
        eventId == Cup ? GetCupRanking().userScoreAttackRank.rank : GetGatheringRanking().userGatherRankingRank.rank;

    ResponseEventScoreAttackEventRanking GetCupRanking() =>
        client.Post<ResponseEventScoreAttackEventRanking>(new RequestEventScoreAttackEventRanking { eventId = Cup });

    ResponseEventGatherRankingEventRanking GetGatheringRanking() =>
        client.Post<ResponseEventGatherRankingEventRanking>(new RequestEventGatherRankingEventRanking { eventId = ChocolateHunt });

    /// <summary>Returns the progress of the mission for stages with rank S.</summary>
    int CountStagesWithRankS()
    {
        MasterMission mission = Tables.masterMission.Find(row => row.condition_type == (int)MissionCondition.StagesWithRankS)!;
        return client.GetProfile().missions.Find(progress => progress.missionId == mission.id)!.value;
    }

    List<NoticeInfo> GetNews() => client.Post<ResponseUserHome>(new RequestUserHome()).notices;

    List<PresentInfo> GetAllPresents() => client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents;

    /// <summary>Returns the presents for the event's points and ranks.</summary>
    List<PresentInfo> GetEventPresents(string eventId) => GetAllPresents().FindAll(present => present.title == GetEvent(eventId).name);

    List<PresentInfo> GetRankingPresents(string eventId) => GetEventPresents(eventId).FindAll(present => present.message.EndsWith(RankMessage));

    RewardSlot[] GetFirstPlaceRewards(string eventId) => [.. Tables.BandOf(eventId, place: 1)!.Rewards.Where(static reward => reward.IsUsed)];

    /// <summary>Asserts that the player has received each reward for the first place exactly once.</summary>
    void AssertHasFirstPlaceRewards(string eventId) => Assert.Equal(
        GetFirstPlaceRewards(eventId).Select(reward => (reward.Id, reward.Count)),
        GetRankingPresents(eventId).Where(present => present.message == 1 + RankMessage).Select(present => (present.itemId, present.count)));

    void AssertFirstSeasonIsDeleted() => Assert.DoesNotContain(server.GetState(client).PastSeasons, season => season.Number == 0);
}
