using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// Simulates the first season of players who play for 20 minutes a day, read all stories and spend everything on cards.
/// They miss the missions for friends, the tower, bingo and video ads. The rewards from stage dramas and perfect rhythm
/// games aren't included either.
/// </summary>
static class DayBench
{
    const int Days = Calendar.DaysPerSeason;

    /// <summary>Number of stages that fit into 20 minutes, including songs, rewards and menus.</summary>
    const int StagesPerDay = 4;

    /// <summary>The time of day in Japan at which the players play. Most events open and close before it.</summary>
    const int PlayHour = 20;

    /// <summary>Never changes, so that the same tables always give the same results.</summary>
    static readonly DateTimeOffset FirstDay = new(2026, 4, 1, 0, 0, 0, TimeSpan.FromHours(9));

    internal static void Run()
    {
        long start = FirstDay.ToUnixTimeSeconds();
        DayCalendar.Print(CreateCalendar().GetTables(start), start, Days);

        foreach (string days in Simulations.Run(StageBench.Players.Select(static kind => (string[])["days", kind.Name])))
            Console.Write(days);
    }

    /// <param name="player">Name of the player to simulate.</param>
    internal static void Run(string player)
    {
        using TestHost host = StageBench.CreateHost();
        Simulate(host, StageBench.GetPlayer(player));
    }

    static Calendar CreateCalendar() =>
        new(Path.Combine(ContentFolder.Root, "Tables"), JapanTime.GetDayNumber(FirstDay.ToUnixTimeSeconds()));

    static void Simulate(TestHost host, PlayerKind kind)
    {
        var table = new DayTable(kind.Name);
        foreach ((int day, Player player) in GetDays(luck: 1))
        {
            table.Start(player);
            PlayDay(host, kind, player, day);
            table.Print(day + 1, player);
        }
    }

    /// <summary>
    /// Returns a new player on each day of the season, after they have spent what they received on the day before.
    /// </summary>
    /// <param name="luck">Determines which cards the player draws.</param>
    internal static IEnumerable<(int Day, Player Player)> GetDays(int luck)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-days-").FullName;
        var settings = new ServerSettings { DataFolder = folder, ContentFolder = ContentFolder.Root, Random = new Random(luck) };
        Calendar calendar = CreateCalendar();

        using (var store = new PlayerStore(Path.Combine(folder, "players.db")))
        {
            long playerId = 0;
            for (int day = 0; day < Days; day++)
            {
                var clock = new FixedClock(FirstDay.AddDays(day).AddHours(PlayHour));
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

        Directory.Delete(folder, recursive: true);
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
