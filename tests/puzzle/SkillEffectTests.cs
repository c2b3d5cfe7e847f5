using net;
using Velmira.Server;
using BlockType = Velmira.PazzleBlock.BlockType;
using SkillType = Velmira.PazzleSkill.SkillType;

namespace Velmira.Tests.Puzzle;

public class SkillEffectTests
{
    const int Columns = 6;
    const int Rows = 5;

    [Fact]
    public void Every_skill_in_the_master_data_has_its_effect()
    {
        var tables = new TableReader(Path.Combine(ContentFolder.Root, "Tables"), DateTime.Today);
        var skills = tables.Read<MasterSkill>("masterSkill");
        var dramas = tables.Read<MasterDorama>("masterDorama");
        using var stage = new RunningStage(() => MasterTables.Load(new ResponseMasterGetList { masterSkill = skills, masterDorama = dramas }));

        var failures = new List<string>();
        string[] ids = [.. skills.Select(static row => row.id), .. dramas.Select(static row => row.id)];
        foreach (string id in ids)
        {
            string error = FindError(stage, PazzleSkill.Instance.GetData(id)!);
            if (error != "")
                failures.Add($"{id}: {error}");
        }

        Assert.True(failures.Count == 0, string.Join('\n', failures));
    }

    /// <param name="param">The added score, or the number of erased rows and columns.</param>
    [Theory]
    [InlineData(SkillType.MK_GET_SCORE, 3, SkillType.NONE)]
    [InlineData(SkillType.ERASE_CROSS, 3, SkillType.MK_GET_SCORE)]
    [InlineData(SkillType.ERASE_CROSS, 0, SkillType.MK_GET_SCORE)]
    public void The_score_shown_includes_everything_a_skill_adds(SkillType type, int param, SkillType secondEffect)
    {
        using var stage = new RunningStage();
        var score = SceneObject.Find<PazzleScore>();
        stage.Host.RunUntil(() => score.Score > 0);
        int scoreBefore = score.Score;

        var skill = new PazzleSkillData { Type = type, Param = [param, param], TypeAdd = secondEffect, ParamAdd = [3000] };
        PazzleSkill.Instance.UseSkill(skill, null);
        stage.Host.RunUntil(() => !stage.Board.IsAutoErasePlay());

        Assert.Equal($"+{score.Score - scoreBefore}", SceneObject.Find<PazzlePanelFront>().LabelScoreAdd.Text);
    }

    /// <summary>Uses a skill and checks its effect. Returns an error message, or "".</summary>
    static string FindError(RunningStage stage, PazzleSkillData skill)
    {
        var host = stage.Host;
        var board = stage.Board;
        var time = stage.Time;
        var lottery = SceneObject.Find<PazzleBlockLot>();
        var tension = SceneObject.Find<PazzleTensionGauge>();
        var score = SceneObject.Find<PazzleScore>();
        board.InitBlock(Columns, Rows, 50);
        time.ChangeGameSec(60);
        tension.SetGaugeValue(0);
        host.RunFrames();
        stage.WaitUntilSettled();

        int scoreBefore = score.Score;
        int tensionBefore = tension.m_value;
        int erasedBefore = board.ErasePieceCnt;
        int endCount = 0;
        PazzleSkill.Instance.UseSkill(skill, () => endCount++);

        // Their meaning depends on the type of the skill.
        int param0 = skill.Param.ElementAtOrDefault(0);
        int param1 = skill.Param.ElementAtOrDefault(1);
        int[] characters = [.. skill.Param.Skip(1).Where(static id => id > 0)];
        int noteCount = Count(BlockType.BOMB);

        string error = FindImmediateError();
        if (error != "")
            return error;

        host.RunFrames(2);
        error = FindAreaError();
        if (error != "")
            return error;

        stage.WaitUntilSettled();
        if (board.IsFever())
            host.RunUntil(() => !board.IsFever(), 900);
        return FindRefillError();

        string FindImmediateError()
        {
            if (!HasMainEffect())
                return $"{skill.Type} has no effect";
            if (skill.TypeAdd == SkillType.MK_GET_SCORE && score.Score != scoreBefore + skill.ParamAdd[0])
                return "the score is missing";
            if (skill.TypeAdd == SkillType.CHANGE_BOMB && noteCount != skill.ParamAdd[0])
                return "the note is missing";
            return "";
        }

        bool HasMainEffect() => skill.Type switch
        {
            SkillType.TIME_STOP => time.IsStop() && LastsFor(param0),
            SkillType.MK_TIME_STOP => time.IsStop(),
            SkillType.TENSION_UP or SkillType.MK_TENSION_UP => tension.m_value == tensionBefore + param0,
            SkillType.LOT_DOWN => lottery.List.Count(static data => data.InvalidSec > 0) == param0 && LastsFor(param1),
            SkillType.CHANGE_BOMB => noteCount == param0,
            SkillType.PAIR => board.GetBlockEraseMin() == 2 && LastsFor(param0) && board.GetBlockEraseMin() == 3,
            SkillType.GIRTH => endCount == 0,
            SkillType.LOT_DESIGN => lottery.IsBusySub()
                && lottery.ListSub.Select(static data => data.CharaType).SequenceEqual(characters) && LastsFor(param0),
            SkillType.CHANGE_PIECE => board.MainBlock.Count(block => block.Data.CharaType == param1) >= param0,
            SkillType.RANDOM => skill.IdArray.Length > 0
                && Array.TrueForAll(skill.IdArray, static id => PazzleSkill.Instance.GetData(id) != null),
            SkillType.MK_GET_SCORE => score.Score == scoreBefore + param0,
            SkillType.MK_FEVER => board.IsFever(),
            _ => true,
        };

        string FindAreaError()
        {
            int erased = board.ErasePieceCnt - erasedBefore;
            int expected = GetAreaSize(skill.Type, param0, param1);
            // A note created by the same skill may be inside the area, but isn't erased.
            bool hasNoteInArea = noteCount > 0 && erased == expected - noteCount;
            return erased == expected || hasNoteInArea ? "" : $"{erased} pieces were erased instead of {expected}";
        }

        string FindRefillError() => skill.Type switch
        {
            SkillType.MK_PRESENT when Count(BlockType.PRESENT) != param0 => "the presents are missing",
            SkillType.MK_GET_COIN when Count(BlockType.PRESENT) != param0 => "the coins are missing",
            // The drama must change the whole board. Otherwise, it would leave pieces that match no others.
            SkillType.MK_FILL when board.MainBlock.Any(block => !characters.Contains(block.Data.CharaType)) => "other pieces are left",
            _ => "",
        };

        int Count(BlockType type) => board.MainBlock.Count(block => block.Data.Type == type);

        bool LastsFor(int seconds)
        {
            host.RunFrames(seconds * 60 - 3);
            bool hasEndedEarly = endCount > 0;
            host.RunFrames(6);
            return !hasEndedEarly && endCount == 1;
        }
    }

    /// <summary>Returns the number of pieces that a skill erases. Stage dramas always erase the whole board.</summary>
    static int GetAreaSize(SkillType type, int param0, int param1) => type switch
    {
        > (SkillType)PazzleSkill.PERSONAL_SKILL_TAIL => Columns * Rows,
        SkillType.ERASE_RAND => param0,
        SkillType.ERASE_SQUARE => param0 * param1,
        SkillType.ERASE_LINE_X or SkillType.ERASE_UPPER or SkillType.ERASE_LOWER => param0 * Columns,
        SkillType.ERASE_LINE_Y => param0 * Rows,
        SkillType.ERASE_CROSS => param0 * Columns + param1 * Rows - param0 * param1,
        _ => 0,
    };
}
