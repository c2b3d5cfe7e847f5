using System.Numerics;

namespace Velmira.Tests.Puzzle;

/// <summary>Plays the puzzle with random swipes and skills.</summary>
public class RandomPlayTests
{
    /// <param name="seed">Determines the new pieces, the swipes and the skills.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void The_board_stays_valid_and_the_stage_ends(int seed)
    {
        const int SwipeCount = 150, SwipesPerSkill = 5;
        using var stage = RunningStage.CreateWithAllSkills();
        var skills = RunningStage.AllSkills;
        var random = new Random(seed);
        Rng.Seed(seed);

        for (int swipe = 0; swipe < SwipeCount; swipe++)
        {
            // Keep the stage from ending.
            stage.Time.ChangeGameSec(60);
            if (swipe % SwipesPerSkill == 0 && CanUseSkill(stage))
                PazzleSkill.Instance.UseSkill(skills[random.Next(skills.Length)], null);

            Swipe(stage, random);
            int framesToNextSwipe = 1 + random.Next(40);
            for (int frame = 0; frame < framesToNextSwipe; frame++)
            {
                stage.Host.RunFrames();
                Assert.Equal("", FindError(stage.Board));
            }
        }

        stage.Time.ChangeGameSec(1);
        stage.Host.RunUntil(() => SceneObject.Find<PazzleManager>().RootResult.Active, 2400);
    }

    static bool CanUseSkill(RunningStage stage) =>
        !stage.Board.IsAutoErasePlay() && !stage.Board.IsTouchBlock() && stage.Time.IsRunningOutsideFever;

    /// <summary>Starts at a random piece and traces matching neighbors for a while.</summary>
    static void Swipe(RunningStage stage, Random random)
    {
        var block = stage.Board.MainBlock[random.Next(stage.Board.MainBlock.Length)];
        List<PazzleBlock> path = [];
        int maxLength = random.Next(1, 14);
        while (path.Count < maxLength && block != null)
        {
            path.Add(block);
            Input.Enqueue(new InputEvent(path.Count == 1 ? InputKind.Press : InputKind.Move, 0, GetScreenPosition(block)));
            stage.Host.RunFrames();
            block = Array.Find(stage.Board.MainBlock, next => !path.Contains(next) && IsMatchingNeighbor(next, path[^1]));
        }

        Input.Enqueue(new InputEvent(InputKind.Release, 0, GetScreenPosition(path[^1])));
    }

    static bool IsMatchingNeighbor(PazzleBlock a, PazzleBlock b) =>
        a.Data.CharaType == b.Data.CharaType && Math.Abs(a.Px - b.Px) <= 1 && Math.Abs(a.Py - b.Py) <= 1;

    static Vector2 GetScreenPosition(PazzleBlock block) => PuzzleStage.GetCellCenter(PuzzleStage.GetCellName(block.Px, block.Py));

    /// <summary>Returns an error message, or "" if the board is valid.</summary>
    static string FindError(PazzleBlockRoot board)
    {
        if (board.MainBlock.DistinctBy(static block => (block.Px, block.Py)).Count() != board.MainBlock.Length)
            return "Two pieces share a cell.";
        if (board.MainBlock.Count(static block => block.Data.Type == PazzleBlock.BlockType.BOMB) > board.BombBlockMax)
            return "There are too many notes.";

        var invalidBlock = Array.Find(board.MainBlock, static block => block.IsActive && CountImages(block) != 1);
        return invalidBlock == null ? "" : $"{invalidBlock.Data.Type} shows {CountImages(invalidBlock)} images instead of one.";
    }

    static int CountImages(PazzleBlock block)
    {
        bool[] visibility = [block.SpriteChara.Enabled, block.SpriteItem.Enabled, block.OverrideObj is { Active: true }];
        return visibility.Count(static isVisible => isVisible);
    }
}
