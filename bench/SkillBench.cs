using net;

namespace Velmira.Bench;

/// <summary>
/// Compares the skills of each class: how much an ordinary player's score rises if all three idols use this skill, one
/// after the other.
/// </summary>
static class SkillBench
{
    const string StageId = "stg_03_0002";
    const int Rounds = 60;

    /// <param name="skillId">The skill to measure, or null for all.</param>
    internal static void Run(string? skillId = null)
    {
        using TestHost host = StageBench.CreateHost();
        ResponseMasterGetList tables = WebMasterData.Instance.Master;
        MasterStage stage = tables.masterStage.First(static row => row.id == StageId);
        PlayerKind player = Array.Find(StageBench.Players, static player => player.Name == "ordinary")!;

        var unusedSkill = new MasterSkill { id = "skl_99_9999", type_id = (int)PazzleSkill.SkillType.TENSION_UP, charge_rate = 1, data_type = DataType.InUse };
        tables.masterSkill.Add(unusedSkill);
        PazzleSkill.Instance.RecvMaster();
        double scoreWithoutSkills = GetAverageScore(unusedSkill.id);

        Console.WriteLine("class  skill        effect  name");
        var measuredCards = tables.masterCard.Where(card => card.IsIdol && (skillId == null || card.skill_id == skillId));
        foreach (var skills in measuredCards.GroupBy(static card => card.skill_id).OrderBy(GetRarity))
        {
            MasterSkill skill = tables.masterSkill.First(row => row.id == skills.Key);
            string className = tables.masterRarity.First(row => row.rarity == GetRarity(skills)).name;
            double effect = (GetAverageScore(skill.id) / scoreWithoutSkills) - 1;
            Console.WriteLine($"{className,-5}  {skill.id}  {effect * 100,4:+0;-0;0} %  {skill.name}");
        }

        static int GetRarity(IGrouping<string, MasterCard> cards) => cards.Min(static card => card.rarity);

        double GetAverageScore(string id) => Enumerable.Range(1, Rounds).Average(seed => Play(host, stage, player, id, unusedSkill.id, seed));
    }

    /// <summary>Plays with one idol who charges three times as fast, because skills of equal idols would overlap.</summary>
    static int Play(TestHost host, MasterStage stage, PlayerKind player, string skillId, string unusedSkillId, int seed)
    {
        StageBench.SetTeam(stage.stage_index, player);
        List<CharacterCardData> team = CharacterData.Instance.Team.Deck;
        team[0].Skill = team[1].Skill = unusedSkillId;
        team[2].Skill = skillId;

        PazzleSkillData skill = PazzleSkill.Instance.GetData(skillId)!;
        int chargeRate = skill.ChargeRate;
        skill.ChargeRate *= team.Count;
        int score = StageBench.PlayWithCurrentTeam(host, stage, player, seed).Score;
        skill.ChargeRate = chargeRate;
        return score;
    }
}
