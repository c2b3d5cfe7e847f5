using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// Follows players through the main stages with the cards that they own by then. They draw cards for their stones, use
/// the rarest ones, and train them with all notes that they have received.
/// </summary>
static class ProgressBench
{
    const int PlayerCount = 10, TriesPerStage = 6, StagesPerDay = 4;

    /// <summary>The gachas for beginners and for everybody, which cost stones.</summary>
    static readonly string[] GachaGroups = ["ggr_0001", "ggr_0002"];

    /// <summary>A stage as one player has met it.</summary>
    sealed record Visit(MasterStage Stage, double Level, int Power, int[] Scores);

    internal static void Run()
    {
        using TestHost host = StageBench.CreateHost();
        // Faster players win every stage, and slower ones have to train their cards first.
        PlayerKind kind = Array.Find(StageBench.Players, static player => player.Name == "lessons")!;
        List<Visit> visits = [.. Enumerable.Range(1, PlayerCount).SelectMany(seed => Simulate(host, kind, seed))];

        Console.WriteLine("stage        player     wins    goal  lowest  median  level  power");
        foreach (var group in visits.GroupBy(static visit => visit.Stage.id))
        {
            int goal = group.First().Stage.clear_like_point;
            int[] scores = [.. group.SelectMany(static visit => visit.Scores).Order()];
            int wins = scores.Count(score => score >= goal) * 100 / scores.Length;
            double level = group.Average(static visit => visit.Level), power = group.Average(static visit => visit.Power);
            Console.WriteLine($"{group.Key}  {kind.Name,-8} {wins,4} %  {goal,6}  {scores[0],6}  {scores[scores.Length / 2],6}  {level,5:0}  {power,5:0}");
        }
    }

    static List<Visit> Simulate(TestHost host, PlayerKind kind, int seed)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-progress-").FullName;
        var settings = new ServerSettings { DataFolder = folder, ContentFolder = ContentFolder.Root, Random = new Random(seed) };
        Calendar calendar = DayBench.CreateCalendar();
        List<Visit> visits = [];

        using (var store = new PlayerStore(Path.Combine(folder, "players.db")))
        {
            long playerId = 0;
            for (int day = 0; ; day++)
            {
                var world = new Server.World(calendar, new ContentFiles(ContentFolder.Root), store, settings with { Clock = DayBench.CreateClock(day) });
                Player player = day == 0 ? DayBench.CreatePlayer(world) : world.Find(PlayerKey.UserId, playerId)!;
                playerId = player.UserId;
                LoginBonuses.RecordLogin(player);

                var mainStages = player.Master.Stages.Where(static stage => stage.category == StageCategory.Main);
                MasterStage[] stages = [.. mainStages.Skip(day * StagesPerDay).Take(StagesPerDay)];
                if (stages.Length == 0)
                    break;

                visits.AddRange(stages.Select(stage => PlayStage(host, kind, player, stage, seed)));
                world.Save();
            }
        }

        Directory.Delete(folder, recursive: true);
        return visits;
    }

    static Visit PlayStage(TestHost host, PlayerKind kind, Player player, MasterStage stage, int seed)
    {
        DayBench.ReceiveRewards(player);
        DrawCards(player);
        ChooseTeam(player);
        TrainTeam(player);
        List<CardInfo> team = player.GetCompleteTeam(teamId: 1);
        CharacterData.Instance.RecvServer(new ResponseUserProfile { cards = [.. player.State.Cards], teams = player.State.Teams, mainTeamId = 1 });

        player.Resource.stamina = stage.stamina;
        var start = StagePlay.Start(player, new RequestStoryPuzzleStart { storyId = stage.id, teamId = 1 });
        int[] scores = [.. Enumerable.Range(1, TriesPerStage).Select(i => StageBench.PlayWithCurrentTeam(host, stage, kind, (seed * TriesPerStage) + i).Score)];

        // Only one play brings rewards. Players who have lost every time try again until they win.
        int score = Math.Max(scores[^1], stage.clear_like_point);
        StagePlay.End(player, new RequestStoryPuzzleResult
        {
            gameId = start.gameId, endState = EndState.Finished, likePoint = score, ageageCoin = SceneObject.Find<PazzleScore>().Money,
            rewards = start.friendRewards, skillCount = PazzleSkill.Instance.UseSkillCnt,
        });

        return new Visit(stage, team.Average(static card => card.level), CharacterData.Instance.Team.Power, scores);
    }

    static void DrawCards(Player player)
    {
        foreach (MasterGacha gacha in player.Master.List.masterGacha.Where(static row => GachaGroups.Contains(row.group_id) && row.draw_count > 1))
        {
            while (player.GetItemCount(ItemIds.Stones) >= gacha.cost_count && Gacha.GetAvailableIds(player).Contains(gacha.id))
                Gacha.Draw(player, new RequestShopGacha { gachaId = gacha.id, lotCount = gacha.draw_count });
        }
    }

    /// <summary>Chooses the three idols with the highest rarity. Among equal ones, keeps those who are already trained.</summary>
    static void ChooseTeam(Player player)
    {
        var idols = player.State.Cards.Where(card => player.GetMasterCard(card).IsIdol)
            .OrderByDescending(card => player.GetMasterCard(card).rarity).ThenByDescending(static card => card.level)
            .DistinctBy(card => player.GetMasterCard(card).character_id);
        player.State.Teams[0].memberUids = [.. idols.Take(TeamRules.MemberCount).Select(static card => card.uid)];
        player.UpdateLeader();
    }

    /// <summary>Uses all notes, each for the idol with the lowest level, as long as there are enough coins.</summary>
    static void TrainTeam(Player player)
    {
        int priceRate = player.Master.GetSetting(GameSetting.LessonPriceRate);
        foreach (CardInfo note in player.State.Cards.FindAll(card => player.GetMasterCard(card).card_type == CardType.LessonNote))
        {
            CardInfo idol = player.GetCompleteTeam(teamId: 1).MinBy(static card => card.level)!;
            if (player.GetItemCount(ItemIds.Coins) < CardMath.GetLessonPrice(idol.level, priceRate))
                return;

            Lessons.Train(player, new RequestCardComposite { cardUid = idol.uid, materialUids = [note.uid] });
        }
    }
}
