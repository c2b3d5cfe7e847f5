using System.Diagnostics;
using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// Simulates the first three weeks of players who play for 20 minutes a day. They never spend anything, so each line
/// shows everything that they have received so far. It doesn't include missions for lessons, skills, gachas and
/// friends, or rewards for items found in event stages.
/// </summary>
static class DayBench
{
    const int Days = 21;

    /// <summary>Number of stages that fit into 20 minutes, including songs, rewards and menus.</summary>
    const int StagesPerDay = 4;

    internal static void Run()
    {
        Console.WriteLine("player    day  main stages  rank  stones   coins  tickets  new missions");

        // Only one game can run in a process, so start one for each player.
        Process[] simulations = [.. StageBench.Players.Select(StartSimulation)];
        foreach (Process simulation in simulations)
            Console.Write(simulation.StandardOutput.ReadToEnd());
    }

    internal static void Run(PlayerKind kind)
    {
        using TestHost host = StageBench.CreateHost();
        Simulate(host, kind);
    }

    static Process StartSimulation(PlayerKind kind) =>
        Process.Start(new ProcessStartInfo(Environment.ProcessPath!, ["days", kind.Name]) { RedirectStandardOutput = true })!;

    static void Simulate(TestHost host, PlayerKind kind)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-days-").FullName;
        var settings = new ServerSettings { DataFolder = folder, ContentFolder = ContentFolder.Root, Random = new Random(1) };
        int firstDay = JapanTime.GetDayNumber(settings.Clock.GetUtcNow().ToUnixTimeSeconds());
        var calendar = new Calendar(Path.Combine(ContentFolder.Root, "Tables"), firstDay);

        using (var store = new PlayerStore(Path.Combine(folder, "players.db")))
        {
            long playerId = 0;
            for (int day = 0; day < Days; day++)
            {
                var world = new Server.World(calendar, new ContentFiles(ContentFolder.Root), store, settings with { Clock = new OffsetClock(day) });
                Player player = day == 0 ? CreatePlayer(world) : world.Find(PlayerKey.UserId, playerId)!;
                playerId = player.UserId;

                int newMissions = PlayDay(host, kind, player, day);
                world.Save();
                PrintDay(kind, player, day, newMissions);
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

    /// <summary>Returns the number of claimed missions, except daily ones.</summary>
    static int PlayDay(TestHost host, PlayerKind kind, Player player, int day)
    {
        LoginBonuses.RecordLogin(player);
        EventRankings.GiveRewards(player);

        int newMissions = 0;
        for (int i = 0; i < StagesPerDay; i++)
        {
            Stages.OpenNewStages(player);
            int playNumber = (day * StagesPerDay) + i;
            PlayStage(host, kind, player, ChooseStage(player, playNumber), seed: playNumber);
            newMissions += ReceiveRewards(player);
        }

        return newMissions;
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
        player.Resource.stamina = stage.stamina;
        var start = StagePlay.Start(player, new RequestStoryPuzzleStart { storyId = stage.id, teamId = player.Profile.teamId });
        int score = StageBench.Play(host, stage, kind, seed).Score;
        int coins = SceneObject.Find<PazzleScore>().Money;

        StagePlay.End(player, new RequestStoryPuzzleResult
        {
            gameId = start.gameId, endState = EndState.Finished, likePoint = score, ageageCoin = coins, rewards = start.friendRewards,
        });
    }

    /// <summary>
    /// Claims all missions, then receives all presents. Returns the number of missions, except daily ones.
    /// </summary>
    static int ReceiveRewards(Player player)
    {
        var clearedMissions = Missions.GetAll(player).Where(mission => mission.state == MissionState.Cleared);
        List<string> missionIds = [.. clearedMissions.Select(mission => mission.missionId)];
        Missions.Receive(player, new RequestMissionReceive { missionIds = missionIds });

        List<long> presentIds = [.. player.State.Presents.Select(present => present.presentId)];
        Presents.Receive(player, new RequestPresentReceive { presentIds = presentIds });

        return missionIds.Count(id => player.Master.FindMission(id)!.mission_type != MissionType.Daily);
    }

    static void PrintDay(PlayerKind kind, Player player, int day, int newMissions)
    {
        const string Ticket = "evt_ticket";
        int mainStages = Stages.GetClearedMainStages(player).Count();
        Console.WriteLine(
            $"{kind.Name,-9} {day + 1,3}  {mainStages,11}  {player.Resource.rank,4}  {player.GetItemCount(ItemIds.Stones),6}  "
            + $"{player.GetItemCount(ItemIds.Coins),6}  {player.GetItemCount(Ticket),7}  {newMissions,12}");
    }
}
