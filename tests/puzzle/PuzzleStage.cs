using System.Numerics;
using BlockType = Velmira.PazzleBlock.BlockType;

namespace Velmira.Tests.Puzzle;

/// <summary>
/// The stage without a window, with boards written as text: a letter is an idol, '.' one who fits to nobody, 'P' a
/// present. New pieces are all of the idol 'z', unless a test wants others. Cells are named like "b3": column b, row 3.
/// </summary>
sealed class PuzzleStage : IDisposable
{
    const int FirstUnmatched = 100;
    const int New = 'z' - 'a' + 1;

    /// <summary>The pieces of the board that was written last.</summary>
    readonly SortedDictionary<string, PazzleBlock> pieces = [];

    public PuzzleStage(string board = "", string lottery = "z")
    {
        Board = SceneObject.Find<PazzleBlockRoot>();
        Host.Until(() => Time.IsMeasure());
        // The team's bonus has arrived.
        Host.Until(() => Score.Score > 0);
        Draw(lottery);
        if (board != "")
            Set(board);
    }

    public TestHost Host { get; } = new("PazzleGame");

    public PazzleBlockRoot Board { get; }

    public PazzleTime Time { get; } = SceneObject.Find<PazzleTime>();

    public PazzleScore Score { get; } = SceneObject.Find<PazzleScore>();

    /// <summary>The board as text, row by row; ' ' is a gap, 'N' a note, 'M' the stage drama.</summary>
    public string Text => string.Join('\n', Enumerable.Range(0, Board.BlockLineY).Select(
        y => string.Concat(Enumerable.Range(0, Board.BlockLineX).Select(x => GetLetter(Board.GetBlock(x, y)!)))));

    /// <summary>The cells whose pieces were erased since the board was written.</summary>
    public string ErasedCells => string.Join(' ', pieces.Where(static piece => !piece.Value.IsActive || piece.Value.Data.CharaType == New).Select(static piece => piece.Key));

    public PazzleBlock this[string cell] => Board.GetBlock(cell[0] - 'a', cell[1] - '1')!;

    public void Draw(string lottery) =>
        SceneObject.Find<PazzleBlockLot>().Setup(new PazzleMissionData { CharaTypeArray = [.. lottery.Select(static idol => idol - 'a' + 1)] });

    public void Set(string board)
    {
        string[] rows = board.Split('\n');
        for (int y = 0; y < Board.BlockLineY; y++)
        {
            for (int x = 0; x < Board.BlockLineX; x++)
            {
                char piece = rows[y][x];
                int idol = piece == '.' ? FirstUnmatched + x + y * Board.BlockLineX : piece - 'a' + 1;
                var block = pieces[$"{(char)('a' + x)}{y + 1}"] = Board.GetBlock(x, y)!;
                if (piece == 'P')
                    block.ChangeBlock(BlockType.PRESENT, (int)PazzleItem.ItemType.PRESENT_N, 0);
                else
                    block.ChangeBlock(PazzleBlockLotData.GetBlockType(idol), idol, 0);
            }
        }
        WaitUntilSettled();
    }

    /// <summary>Until all pieces lie and can be touched.</summary>
    public void WaitUntilSettled()
    {
        Host.Frames(2);
        Host.Until(() => !Board.IsBlockFall() && !Board.IsTouchInvalid && Board.MainBlock.All(static block => block.IsActive && !block.Gravity.FallExec));
    }

    /// <summary>A finger visits these cells, a frame for each.</summary>
    public void Trace(string cells)
    {
        Hold(cells);
        Lift();
    }

    public void Hold(string cells)
    {
        var kind = InputKind.Press;
        foreach (string cell in cells.Split(' '))
        {
            Input.Feed(new InputEvent(kind, 0, GetPixel(cell)));
            Host.Frames();
            kind = InputKind.Move;
        }
    }

    /// <summary>Takes the finger that is down to another cell.</summary>
    public void Move(string cell)
    {
        Input.Feed(new InputEvent(InputKind.Move, 0, GetPixel(cell)));
        Host.Frames();
    }

    public void Lift()
    {
        Input.Feed(new InputEvent(InputKind.Release, 0, Input.Mouse));
        Host.Frames();
    }

    /// <summary>The first cell with such a piece.</summary>
    public string Find(char piece)
    {
        int at = Text.Replace("\n", "").IndexOf(piece);
        return $"{(char)('a' + at % Board.BlockLineX)}{1 + at / Board.BlockLineX}";
    }

    public void Tap(string cell) => Host.TapAt(GetPixel(cell));

    public static Vector2 GetPixel(string cell) => new(320 - 257 + 102 * (cell[0] - 'a'), 568 + 50 - 102 * (cell[1] - '1'));

    public void Dispose() => Host.Dispose();

    static char GetLetter(PazzleBlock block) => !block.IsActive ? ' ' : block.Data.Type switch
    {
        BlockType.BOMB => 'N',
        BlockType.PRESENT => 'P',
        BlockType.MD => 'M',
        _ => block.Data.CharaType >= FirstUnmatched ? '.' : (char)('a' + block.Data.CharaType - 1),
    };
}
