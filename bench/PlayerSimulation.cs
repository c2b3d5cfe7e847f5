using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// Simulates players who play for 20 minutes a day, read all stories and spend everything on cards. They miss the missions
/// for friends, the tower, bingo and video ads. The rewards from stage dramas and perfect rhythm games aren't included
/// either.
/// </summary>
static class PlayerSimulation
{
    /// <summary>First argument of the process that creates a save.</summary>
    internal const string SaveCommand = "save";

    /// <summary>Number of stages that fit into 20 minutes, including songs, rewards and menus.</summary>
    const int StagesPerDay = 4;

    /// <summary>The time of day in Japan at which the players play. Most events open before it.</summary>
    const int PlayHour = 20;

    /// <summary>First day of the benchmarks, in days since 1970. Never changes, so that the same tables always give the same results.</summary>
    internal static readonly int BenchmarkStart = (int)(new DateTime(2026, 4, 1) - DateTime.UnixEpoch).TotalDays;

    /// <summary>Creates a save in which an ordinary player has played every day, but not on the given day yet.</summary>
    /// <param name="folder">The server's data folder, which must not exist.</param>
    /// <param name="day">The day on which the save will be opened. The player starts today, on day 1.</param>
    internal static void CreateSave(string folder, int day)
    {
        // If the simulation fails, the next one shouldn't find an incomplete save.
        string unfinishedFolder = folder + ".new";
        if (Directory.Exists(unfinishedFolder))
            Directory.Delete(unfinishedFolder, recursive: true);

        using (TestHost host = StageBench.CreateHost())
        {
            PlayerKind kind = StageBench.GetPlayer("ordinary");
            int today = JapanTime.GetDayNumber(DateTimeOffset.UtcNow.ToUnixTimeSeconds());
            foreach ((int playedDay, Player player) in GetDays(unfinishedFolder, today, dayCount: day - 1, luck: 1))
                PlayDay(host, kind, player, playedDay);
        }

        Directory.Move(unfinishedFolder, folder);
    }

    /// <summary>Creates a player and returns them once for each day of a season. See <see cref="GetDays"/>.</summary>
    internal static IEnumerable<(int Day, Player Player)> GetSeason(int luck)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-days-").FullName;
        foreach ((int Day, Player Player) day in GetDays(folder, BenchmarkStart, Calendar.DaysPerSeason, luck))
            yield return day;
        Directory.Delete(folder, recursive: true);
    }

    internal static Calendar CreateCalendar(int firstDay) => new(Path.Combine(ContentFolder.Root, "Tables"), firstDay);

    /// <summary>
    /// Creates a player and returns them once for each day, after they have spent what they received on the day before.
    /// Saves them when the caller asks for the next day.
    /// </summary>
    /// <param name="folder">Where to save the player.</param>
    /// <param name="firstDay">In days since 1970.</param>
    /// <param name="luck">Determines which cards the player draws.</param>
    static IEnumerable<(int Day, Player Player)> GetDays(string folder, int firstDay, int dayCount, int luck)
    {
        Directory.CreateDirectory(folder);
        var settings = new ServerSettings { DataFolder = folder, ContentFolder = ContentFolder.Root, Random = new Random(luck) };
        Calendar calendar = CreateCalendar(firstDay);

        using var store = new PlayerStore(Path.Combine(folder, "players.db"));
        store.GetOrSetFirstDay(firstDay);

        long playerId = 0;
        for (int day = 0; day < dayCount; day++)
        {
            DateTimeOffset dayStart = DateTimeOffset.FromUnixTimeSeconds(JapanTime.GetDayStart(firstDay + day));
            var clock = new FixedClock(dayStart.AddHours(PlayHour));
            var world = new Server.World(calendar, new ContentFiles(ContentFolder.Root), store, settings with { Clock = clock });
            Player player = day == 0 ? CreatePlayer(world) : world.Find(PlayerKey.UserId, playerId)!;
            playerId = player.UserId;

            CardOwner.ReadStories(player);
            CardOwner.TrainTeam(player);
            CardOwner.DrawCards(player);
            yield return (day, player);
            world.Save();
        }
    }

    static Player CreatePlayer(Server.World world)
    {
        Player player = world.Add(Guid.NewGuid().ToString(), "ゆめ");
        NewPlayer.GiveStarterCards(player, "tutorial_card_set_1");
        player.Profile.stepId = Tutorial.StepCount;
        return player;
    }

    internal static void PlayDay(TestHost host, PlayerKind kind, Player player, int day)
    {
        LoginBonuses.RecordLogin(player);
        // The game shows new bonuses at the next login, but this player has already seen them.
        player.State.NewLoginBonuses.Clear();
        EventRankings.GiveRewards(player);

        for (int i = 0; i < StagesPerDay; i++)
        {
            Stages.OpenNewStages(player);
            int playNumber = (day * StagesPerDay) + i;
            PlayStage(host, kind, player, ChooseStage(player, playNumber), seed: playNumber);
            ReceiveRewards(player);
        }
    }

    /// <summary>Returns the next main stage. After the last one, alternates between the stages of all events.</summary>
    static MasterStage ChooseStage(Player player, int playNumber)
    {
        MasterStage[] openStages = [.. player.Master.Stages.Where(stage => Stages.IsOpen(player, stage))];
        MasterStage[] mainStages = Array.FindAll(openStages, stage => stage.category == StageCategory.Main);
        MasterStage? newStage = Array.Find(mainStages, stage => !Stages.IsCleared(player, stage.id));
        if (newStage != null)
            return newStage;

        MasterStage[] eventStages = Array.FindAll(openStages, stage => stage.category == StageCategory.Event);
        return eventStages.Length > 0 ? eventStages[playNumber % eventStages.Length] : mainStages[^1];
    }

    static void PlayStage(TestHost host, PlayerKind kind, Player player, MasterStage stage, int seed)
    {
        CardOwner.ChooseTeam(player, stage);
        player.Resource.stamina = stage.stamina;
        var start = StagePlay.Start(player, new RequestStoryPuzzleStart { storyId = stage.id, teamId = player.Profile.teamId });
        int score = StageBench.Play(host, stage, kind, seed).Score;
        int coins = SceneObject.Find<PazzleScore>().Money;
        List<PazzleTelopBox> ornaments = SceneObject.Find<PazzleItem>().CollectionItem;

        var log = SceneObject.Find<PazzleLog>();
        log.CalcGatherEvent();
        PazzleLog.GatherEventT gathered = log.GatherEvent;

        StagePlay.End(player, new RequestStoryPuzzleResult
        {
            gameId = start.gameId, endState = EndState.Finished, likePoint = score, ageageCoin = coins, rewards = start.friendRewards,
            skillCount = PazzleSkill.Instance.UseSkillCnt,
            collectionEventItems = ornaments.ConvertAll(static box => new CollectionEventItemInfo { itemId = box.ItemId, count = box.ItemNum }),
            gatherRankingEventBonusPoint = gathered.BonusPoint, gatherRankingEventPanelCount = gathered.PieceCnt,
            gatherRankingEventItem = [.. gathered.Items.Select(static item => new GatherRankingEventItemInfo { itemId = item.Id, count = item.Cnt })],
        });
    }

    /// <summary>Claims all missions, pictures and music records, then receives all presents.</summary>
    static void ReceiveRewards(Player player)
    {
        foreach (IPanels picture in player.State.Galleries.Where(IsComplete))
            Panels.ReceiveReward(player, new RequestGalleryReceiveReward { galleryId = picture.Id });
        foreach (IPanels record in player.State.SoundCollections.Where(IsComplete))
            Panels.ReceiveReward(player, new RequestSoundCollectionReceiveReward { soundCollectionId = record.Id });

        var clearedMissions = Missions.GetAll(player).Where(mission => mission.state == MissionState.Cleared);
        List<string> missionIds = [.. clearedMissions.Select(mission => mission.missionId)];
        Missions.Receive(player, new RequestMissionReceive { missionIds = missionIds });

        List<long> presentIds = [.. player.State.Presents.Select(present => present.presentId)];
        Presents.Receive(player, new RequestPresentReceive { presentIds = presentIds });
    }

    /// <summary>Looks at the new panels, because only this completes a picture or record.</summary>
    static bool IsComplete(IPanels panels)
    {
        panels.Confirm();
        return panels.State == PanelsState.Complete;
    }
}
