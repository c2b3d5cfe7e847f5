using net;
using Velmira.Server;

namespace Velmira.Tests.Puzzle;

public class SkillEffectTests
{
    /// <summary>Fires every skill and stage drama of the game, one after the other, and looks for what its row promises.</summary>
    [Fact]
    public void Every_skill_in_the_master_data_has_its_effect()
    {
        var tables = new TableReader(Path.Combine(ContentFolder.Root, "Tables"), DateTime.Today);
        var skills = tables.Read<MasterSkill>("masterSkill");
        var dramas = tables.Read<MasterDorama>("masterDorama");
        using var stage = new RunningStage(() => MasterTables.Load(new ResponseMasterGetList { masterSkill = skills, masterDorama = dramas }));
        var failures = new List<string>();
        foreach (string id in skills.Select(static row => row.id).Concat(dramas.Select(static row => row.id)))
        {
            string seen = FindError(stage, PazzleSkill.Instance.GetData(id)!);
            if (seen != "")
                failures.Add($"{id}: {seen}");
        }
        Assert.True(failures.Count == 0, string.Join('\n', failures));
    }

    [Theory]
    [InlineData(PazzleSkill.SkillType.MK_GET_SCORE, PazzleSkill.SkillType.NONE, 3)]
    [InlineData(PazzleSkill.SkillType.ERASE_CROSS, PazzleSkill.SkillType.MK_GET_SCORE, 3)]
    [InlineData(PazzleSkill.SkillType.ERASE_CROSS, PazzleSkill.SkillType.MK_GET_SCORE, 0)]
    public void The_score_shown_includes_everything_a_skill_adds(PazzleSkill.SkillType type, PazzleSkill.SkillType secondEffect, int size)
    {
        using var stage = new RunningStage();
        var score = SceneObject.Find<PazzleScore>();
        stage.Host.Until(() => score.Score > 0);
        int before = score.Score;
        PazzleSkill.Instance.UseSkill(new PazzleSkillData { Type = type, Param = [size, size], TypeAdd = secondEffect, ParamAdd = [3000] }, null);
        stage.Host.Until(() => !stage.Board.IsAutoErasePlay());
        Assert.Equal($"+{score.Score - before}", SceneObject.Find<PazzlePanelFront>().LabelScoreAdd.Text);
    }

    /// <summary>What went wrong, or "".</summary>
    static string FindError(RunningStage stage, PazzleSkillData skill)
    {
        var (host, board, time) = (stage.Host, stage.Board, stage.Time);
        var lottery = SceneObject.Find<PazzleBlockLot>();
        var tension = SceneObject.Find<PazzleTensionGauge>();
        var score = SceneObject.Find<PazzleScore>();
        board.InitBlock(6, 5, 50);
        time.ChangeGameSec(60);
        tension.SetGaugeValue(0);
        host.Frames();
        stage.WaitUntilSettled();

        int ended = 0, scoreBefore = score.Score, tensionBefore = tension.m_value, erasedBefore = board.ErasePieceCnt;
        PazzleSkill.Instance.UseSkill(skill, () => ended++);
        int val = skill.Param.ElementAtOrDefault(0), second = skill.Param.ElementAtOrDefault(1);
        bool drama = (int)skill.Type > PazzleSkill.PERSONAL_SKILL_TAIL;
        int notes = Count(PazzleBlock.BlockType.BOMB);
        bool hasEffect = skill.Type switch
        {
            PazzleSkill.SkillType.TIME_STOP => time.IsStop() && LastsFor(val),
            PazzleSkill.SkillType.MK_TIME_STOP => time.IsStop(),
            PazzleSkill.SkillType.TENSION_UP or PazzleSkill.SkillType.MK_TENSION_UP => tension.m_value == tensionBefore + val,
            PazzleSkill.SkillType.LOT_DOWN => lottery.List.Count(static data => data.InvalidSec > 0) == val && LastsFor(second),
            PazzleSkill.SkillType.CHANGE_BOMB => notes == val,
            PazzleSkill.SkillType.PAIR => board.GetBlockEraseMin() == 2 && LastsFor(val) && board.GetBlockEraseMin() == 3,
            PazzleSkill.SkillType.GIRTH => ended == 0,
            PazzleSkill.SkillType.LOT_DESIGN => lottery.IsBusySub()
                && lottery.ListSub.Select(static data => data.CharaType).SequenceEqual(skill.Param.Skip(1).Where(static id => id > 0)) && LastsFor(val),
            PazzleSkill.SkillType.CHANGE_PIECE => board.MainBlock.Count(block => block.Data.CharaType == second) >= val,
            PazzleSkill.SkillType.RANDOM => skill.IdArray.Length > 0 && Array.TrueForAll(skill.IdArray, static id => PazzleSkill.Instance.GetData(id) != null),
            PazzleSkill.SkillType.MK_GET_SCORE => score.Score == scoreBefore + val,
            PazzleSkill.SkillType.MK_FEVER => board.IsFever(),
            _ => true,
        };
        if (!hasEffect)
            return $"{skill.Type} has not the effect";
        if (skill.TypeAdd == PazzleSkill.SkillType.MK_GET_SCORE && score.Score != scoreBefore + skill.ParamAdd[0])
            return "the score is missing";
        if (skill.TypeAdd == PazzleSkill.SkillType.CHANGE_BOMB && notes != skill.ParamAdd[0])
            return "the note is missing";

        host.Frames(2);
        int erased = board.ErasePieceCnt - erasedBefore;
        int area = skill.Type switch
        {
            PazzleSkill.SkillType.ERASE_RAND => val,
            PazzleSkill.SkillType.ERASE_SQUARE => val * second,
            PazzleSkill.SkillType.ERASE_LINE_X or PazzleSkill.SkillType.ERASE_UPPER or PazzleSkill.SkillType.ERASE_LOWER => val * 6,
            PazzleSkill.SkillType.ERASE_LINE_Y => val * 5,
            PazzleSkill.SkillType.ERASE_CROSS => val * 6 + second * 5 - val * second,
            _ => drama ? 30 : 0,
        };

        // A note that comes with the area may stand in it and stays.
        if (erased != area && !(notes > 0 && erased == area - notes))
            return $"{erased} pieces went, not {area}";
        stage.WaitUntilSettled();
        if (board.IsFever())
            host.Until(() => !board.IsFever(), 900);
        return skill.Type switch
        {
            PazzleSkill.SkillType.MK_PRESENT when Count(PazzleBlock.BlockType.PRESENT) != val => "the presents are missing",
            PazzleSkill.SkillType.MK_GET_COIN when Count(PazzleBlock.BlockType.PRESENT) != val => "the coins are missing",
            // Guests among the stage's own idols fit to nobody, and stay to its end.
            PazzleSkill.SkillType.MK_FILL when board.MainBlock.Any(block => !skill.Param.Skip(1).Contains(block.Data.CharaType)) => "others are left on the board",
            _ => "",
        };

        int Count(PazzleBlock.BlockType type) => board.MainBlock.Count(block => block.Data.Type == type);

        bool LastsFor(int seconds)
        {
            host.Frames(seconds * 60 - 3);
            bool before = ended == 0;
            host.Frames(6);
            return before && ended == 1;
        }
    }
}
