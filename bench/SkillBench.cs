using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// Prints by how many percent each skill raises an ordinary player's score in the main stages. One idol of the team has
/// the skill, and the others have none.
/// </summary>
static class SkillBench
{
    /// <summary>First argument of the processes that this benchmark starts.</summary>
    internal const string PlayCommand = "play-with-skills";

    /// <summary>Number of plays of each main stage with each skill. The margin of error is then about 2%.</summary>
    const int Rounds = 12;

    /// <summary>ID of a skill that never charges.</summary>
    const string NoSkill = "skl_99_9999";

    /// <param name="skillId">The skill to measure, or null for all.</param>
    internal static void Run(string? skillId = null)
    {
        ResponseMasterGetList tables = new MasterData(Path.Combine(ContentFolder.Root, "Tables"), DateTime.Today).List;
        var cards = tables.masterCard.Where(card => card.IsIdol && (skillId == null || card.skill_id == skillId));
        var rarities = cards.GroupBy(static card => card.skill_id, static card => card.rarity).ToDictionary(static skill => skill.Key, Enumerable.Min);
        if (rarities.Count == 0)
            throw new ArgumentException($"There is no idol with the skill {skillId}");

        ILookup<string, double> scores = SimulatePlays([NoSkill, .. rarities.Keys]);
        var effects = rarities.Keys.ToDictionary(static id => id, id => GetEffect(scores[id], scores[NoSkill]));

        Console.WriteLine("class  skill            effect  name");
        foreach (string id in effects.Keys.OrderBy(id => rarities[id]).ThenByDescending(id => effects[id].Percent))
        {
            string className = tables.masterRarity.First(row => row.rarity == rarities[id]).name;
            string name = tables.masterSkill.First(row => row.id == id).name;
            Console.WriteLine($"{className,-5}  {id}  {effects[id].Percent,4:+0;-0;0} ± {effects[id].Margin:0} %  {name}");
        }
    }

    /// <summary>Returns the scores with each skill, all in the same order of rounds and stages.</summary>
    static ILookup<string, double> SimulatePlays(string[] skillIds)
    {
        var simulations = Enumerable.Range(1, Rounds).Select(seed => (string[])[PlayCommand, $"{seed}", .. skillIds]);
        var lines = Simulations.Run(simulations).SelectMany(static output => output.Split('\n', StringSplitOptions.RemoveEmptyEntries));
        return lines.Select(static line => line.Split(' ')).ToLookup(static play => play[0], static play => double.Parse(play[1]));
    }

    /// <summary>Plays each main stage once with each skill, and prints the scores.</summary>
    internal static void PrintScores(int seed, string[] skillIds)
    {
        using TestHost host = StageBench.CreateHost();
        ResponseMasterGetList tables = WebMasterData.Instance.Master;
        tables.masterSkill.Add(new MasterSkill { id = NoSkill, type_id = (int)PazzleSkill.SkillType.TENSION_UP, charge_rate = 1, data_type = DataType.InUse });
        PazzleSkill.Instance.RecvMaster();

        PlayerKind player = StageBench.GetPlayer("ordinary");
        foreach (string id in skillIds)
        {
            foreach (MasterStage stage in tables.masterStage.Where(static row => row.category == StageCategory.Main))
            {
                SetTeam(stage.stage_index);
                List<CharacterCardData> team = CharacterData.Instance.Team.Deck;
                team[0].Skill = team[1].Skill = NoSkill;
                team[2].Skill = id;
                Console.WriteLine($"{id} {StageBench.Play(host, stage, player, seed).Score}");
            }
        }
    }

    /// <summary>
    /// Sets a typical team. Early teams consist of the starting card and two common cards, later ones of SR cards from the
    /// first gachas.
    /// </summary>
    /// <param name="progress">The main stage that the player has reached.</param>
    static void SetTeam(int progress)
    {
        string[] cards = progress <= 4 ? ["crd_31_0001", "crd_11_0009", "crd_11_0006"] : ["crd_31_0001", "crd_31_0003", "crd_31_0009"];

        // Cards gain fewer levels in each stage, because higher ones need more notes and coins.
        int level = 1 + (int)(7.5 * Math.Sqrt(progress - 1));
        CharacterData.Instance.RecvServer(new ResponseUserProfile
        {
            cards = [.. cards.Select((id, i) => new CardInfo { uid = i + 1, cardId = id, level = level, luckPoint = 1, attachedCardId = "" })],
            teams = [new TeamInfo { teamId = 1, name = "", memberUids = [1, 2, 3] }],
            mainTeamId = 1,
            cardHistory = [],
        });
    }

    /// <summary>Returns by how many percent a skill raises the average score, and the margin of error.</summary>
    static (double Percent, double Margin) GetEffect(IEnumerable<double> scores, IEnumerable<double> scoresWithoutSkill)
    {
        double[] gains = [.. scores.Zip(scoresWithoutSkill, static (score, scoreWithoutSkill) => score - scoreWithoutSkill)];
        double average = gains.Average();
        double deviation = Math.Sqrt(gains.Average(gain => Math.Pow(gain - average, 2)));

        // The true average is within two standard errors in 95% of all cases.
        double margin = 2 * deviation / Math.Sqrt(gains.Length);
        double onePercent = scoresWithoutSkill.Average() / 100;
        return (average / onePercent, margin / onePercent);
    }
}
