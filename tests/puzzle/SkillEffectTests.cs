using BlockType = Velmira.PazzleBlock.BlockType;
using SkillType = Velmira.PazzleSkill.SkillType;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the effects of skills and stage dramas, including all that are in the master data.</summary>
public sealed class SkillEffectTests : IDisposable
{
    const int Columns = 6, Rows = 5;

    const string NewTypeHint =
        "Add new types to SkillType, GetParameters and UseSkill in PazzleSkill, and to HasMainEffect in SkillEffectTests.";

    readonly RunningStage stage = RunningStage.CreateWithAllSkills();
    readonly PazzleScore score = SceneObject.Find<PazzleScore>();
    readonly PazzleTensionGauge tension = SceneObject.Find<PazzleTensionGauge>();
    readonly PazzleBlockLot lottery = SceneObject.Find<PazzleBlockLot>();

    /// <summary>How many times the current skill has reported the end of its effect.</summary>
    int endCount;

    PazzleBlockRoot Board => stage.Board;

    public void Dispose() => stage.Dispose();

    [Fact]
    public void Every_skill_has_its_effect() => CheckEachSkill(skill =>
    {
        int scoreBefore = score.Score;
        UseSkill(skill);
        int addedScore = score.Score - scoreBefore;
        int noteCount = CountPieces(BlockType.BOMB);

        if (!HasMainEffect(skill, addedScore, noteCount))
            return $"{skill.Type} has no effect. {NewTypeHint}";
        if (skill.TypeAdd == SkillType.MK_GET_SCORE && addedScore != skill.ParamAdd[0])
            return "the additional score is missing";
        if (skill.TypeAdd == SkillType.CHANGE_BOMB && noteCount != skill.ParamAdd[0])
            return "the additional note is missing";
        return "";
    });

    [Fact]
    public void Every_skill_erases_its_area() => CheckEachSkill(skill =>
    {
        int erasedBefore = Board.ErasePieceCnt;
        UseSkill(skill);
        int noteCount = CountPieces(BlockType.BOMB);
        stage.Host.RunFrames(2);

        int erased = Board.ErasePieceCnt - erasedBefore;
        int areaSize = GetAreaSize(skill);
        // A note created by the same skill may be inside the area, but isn't erased.
        bool isCorrect = erased == areaSize || erased == areaSize - noteCount;
        return isCorrect ? "" : $"{erased} pieces were erased instead of {areaSize}";
    });

    [Fact]
    public void Every_stage_drama_adds_its_presents_coins_or_characters_to_the_new_board() => CheckEachSkill(drama =>
    {
        UseSkill(drama);
        stage.WaitUntilSettled();

        int[] characters = GetCharacters(drama);
        return drama.Type switch
        {
            SkillType.MK_PRESENT when CountPieces(BlockType.PRESENT) != drama.Param[0] => "the presents are missing",
            // Coins also appear as presents.
            SkillType.MK_GET_COIN when CountPieces(BlockType.PRESENT) != drama.Param[0] => "the coins are missing",
            // The drama must change the whole board. Otherwise, it would leave pieces that match no others.
            SkillType.MK_FILL when Board.MainBlock.Any(block => !characters.Contains(block.Data.CharaType)) => "other pieces are left",
            _ => "",
        };
    });

    /// <param name="param">The added score, or the number of erased rows and columns.</param>
    [Theory]
    [InlineData(SkillType.MK_GET_SCORE, 3, SkillType.NONE)]
    [InlineData(SkillType.ERASE_CROSS, 3, SkillType.MK_GET_SCORE)]
    // The additional score is shown even if nothing is erased.
    [InlineData(SkillType.ERASE_CROSS, 0, SkillType.MK_GET_SCORE)]
    public void The_score_shown_includes_everything_a_skill_adds(SkillType type, int param, SkillType additionalEffect)
    {
        // Wait until the team's bonus has been added to the score.
        stage.Host.RunUntil(() => score.Score > 0);
        int scoreBefore = score.Score;

        UseSkill(new PazzleSkillData { Type = type, Param = [param, param], TypeAdd = additionalEffect, ParamAdd = [3000] });
        stage.Host.RunUntil(() => !Board.IsAutoErasePlay());

        Assert.Equal($"+{score.Score - scoreBefore}", SceneObject.Find<PazzlePanelFront>().LabelScoreAdd.Text);
    }

    /// <summary>Checks all skills and stage dramas in the master data, each on a new board.</summary>
    /// <param name="findError">Uses a skill. Returns an error message, or "" if it works.</param>
    void CheckEachSkill(Func<PazzleSkillData, string> findError)
    {
        var errors = new List<string>();
        foreach (var skill in RunningStage.AllSkills)
        {
            Board.InitBlock(Columns, Rows, block_top_y: 50);
            stage.Time.ChangeGameSec(60);
            stage.Host.RunFrames();
            stage.WaitUntilSettled();
            tension.SetGaugeValue(0);

            string error = findError(skill);
            if (error != "")
                errors.Add($"{skill.DataId}: {error}");
        }

        NoErrors.In(errors);
    }

    void UseSkill(PazzleSkillData skill)
    {
        endCount = 0;
        PazzleSkill.Instance.UseSkill(skill, () => endCount++);
    }

    /// <summary>Returns whether a skill does what its type promises, including how long it lasts.</summary>
    bool HasMainEffect(PazzleSkillData skill, int addedScore, int noteCount)
    {
        // The meaning of the parameters depends on the type. The first is usually a count or a duration.
        int param0 = skill.Param.ElementAtOrDefault(0), param1 = skill.Param.ElementAtOrDefault(1);
        return skill.Type switch
        {
            SkillType.TIME_STOP => stage.Time.IsStop() && WaitForEnd(param0),
            SkillType.MK_TIME_STOP => stage.Time.IsStop(),
            SkillType.TENSION_UP or SkillType.MK_TENSION_UP => tension.m_value == param0,
            SkillType.LOT_DOWN => lottery.List.Count(static data => data.InvalidSec > 0) == param0 && WaitForEnd(param1, callCount: param0),
            SkillType.CHANGE_BOMB => noteCount == param0,
            // Chains of two are enough until the skill ends.
            SkillType.PAIR => Board.GetBlockEraseMin() == 2 && WaitForEnd(param0) && Board.GetBlockEraseMin() == 3,
            // The effect lasts until the player erases a chain.
            SkillType.GIRTH => endCount == 0,
            SkillType.LOT_DESIGN => lottery.IsBusySub()
                && lottery.ListSub.Select(static data => data.CharaType).SequenceEqual(GetCharacters(skill)) && WaitForEnd(param0),
            SkillType.CHANGE_PIECE => Board.MainBlock.Count(block => block.Data.CharaType == param1) >= param0,
            // This type uses a random skill from its list.
            SkillType.RANDOM => skill.IdArray.Length > 0
                && Array.TrueForAll(skill.IdArray, static id => PazzleSkill.Instance.GetData(id) != null),
            SkillType.MK_GET_SCORE => addedScore == param0,
            SkillType.MK_FEVER => Board.IsFever(),
            // These only change the board, which other tests check.
            >= SkillType.ERASE_RAND and <= SkillType.ERASE_LOWER => true,
            SkillType.MK_PRESENT or SkillType.MK_GET_COIN or SkillType.MK_PATTERN or SkillType.MK_FILL => true,
            _ => false,
        };
    }

    /// <summary>Waits for the given time. Returns whether the current skill has ended then, but not earlier.</summary>
    /// <param name="callCount">How many times the skill reports this: once for each idol that can appear again.</param>
    bool WaitForEnd(int seconds, int callCount = 1)
    {
        stage.Host.RunFrames((seconds * 60) - 3);
        bool hasEndedEarly = endCount > 0;
        stage.Host.RunFrames(6);
        return !hasEndedEarly && endCount == callCount;
    }

    int CountPieces(BlockType type) => Board.MainBlock.Count(block => block.Data.Type == type);

    /// <summary>Returns the characters whose pieces a skill creates. Unused parameters are 0.</summary>
    static int[] GetCharacters(PazzleSkillData skill) => [.. skill.Param.Skip(1).Where(static id => id > 0)];

    /// <summary>Returns the number of pieces that a skill erases. Stage dramas always erase the whole board.</summary>
    static int GetAreaSize(PazzleSkillData skill)
    {
        int param0 = skill.Param.ElementAtOrDefault(0), param1 = skill.Param.ElementAtOrDefault(1);
        return skill.Type switch
        {
            > (SkillType)PazzleSkill.PERSONAL_SKILL_TAIL => Columns * Rows,
            SkillType.ERASE_RAND => param0,
            SkillType.ERASE_SQUARE => param0 * param1,
            SkillType.ERASE_LINE_X or SkillType.ERASE_UPPER or SkillType.ERASE_LOWER => param0 * Columns,
            SkillType.ERASE_LINE_Y => param0 * Rows,
            SkillType.ERASE_CROSS => (param0 * Columns) + (param1 * Rows) - (param0 * param1),
            _ => 0,
        };
    }
}
