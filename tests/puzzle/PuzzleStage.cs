using System.Numerics;
using BlockType = Velmira.PazzleBlock.BlockType;

namespace Velmira.Tests.Puzzle;

/// <summary>
/// A headless stage whose board is written as text. Letters are idols, '.' is an idol that matches no other, 'P' is a
/// present, and '+' is a new piece. Cells have names like "b3" for column b, row 3.
/// </summary>
sealed class PuzzleStage : IDisposable
{
    const int NewPieceType = 99;
    const int FirstUnmatchedType = 100;

    /// <summary>The pieces by cell, as of the last call to <see cref="SetBoard"/>.</summary>
    readonly SortedDictionary<string, PazzleBlock> pieces = [];

    /// <param name="newPieces">The idols that can drop onto the board. By default, all new pieces are '+'.</param>
    public PuzzleStage(string board = "", string newPieces = "+")
    {
        Board = SceneObject.Find<PazzleBlockRoot>();
        Host.RunUntil(() => Time.IsMeasure());
        // Wait until the team's bonus has been added to the score.
        Host.RunUntil(() => Score.Score > 0);

        int[] characters = [.. newPieces.Select(GetCharacter)];
        SceneObject.Find<PazzleBlockLot>().Setup(new PazzleMissionData { CharaTypeArray = characters });

        if (board != "")
            SetBoard(board);
    }

    public TestHost Host { get; } = new("PazzleGame");

    public PazzleBlockRoot Board { get; }

    public PazzleTime Time { get; } = SceneObject.Find<PazzleTime>();

    public PazzleScore Score { get; } = SceneObject.Find<PazzleScore>();

    /// <summary>The board as text, row by row. ' ' is a gap, 'N' a note and 'M' the stage-drama piece.</summary>
    public string BoardText => string.Join('\n', Enumerable.Range(0, Board.BlockLineY).Select(GetRow));

    /// <summary>The symbols of all notes, presents and stage-drama pieces, in alphabetical order.</summary>
    public string SpecialPieces => string.Concat(BoardText.Where(char.IsUpper).Order());

    /// <summary>Cells whose pieces are marked by a hint.</summary>
    public string HintedCells
    {
        get
        {
            var hinted = Board.MainBlock.Where(static block => block.SpriteHint.Enabled);
            return string.Join(' ', hinted.Select(static block => GetCellName(block.Px, block.Py)).Order());
        }
    }

    /// <summary>Cells whose pieces have been erased since the last call to <see cref="SetBoard"/>.</summary>
    public string ErasedCells
    {
        get
        {
            var erased = pieces.Where(static piece => !piece.Value.IsActive || piece.Value.Data.CharaType == NewPieceType);
            return string.Join(' ', erased.Select(static piece => piece.Key));
        }
    }

    public PazzleBlock this[string cell] => Board.GetBlock(cell[0] - 'a', cell[1] - '1')!;

    public void SetBoard(string board)
    {
        string[] rows = board.Split('\n');
        for (int y = 0; y < Board.BlockLineY; y++)
        {
            for (int x = 0; x < Board.BlockLineX; x++)
            {
                char piece = rows[y][x];
                var block = Board.GetBlock(x, y)!;
                pieces[GetCellName(x, y)] = block;
                if (piece == 'P')
                {
                    block.ChangeBlock(BlockType.PRESENT, (int)PazzleItem.ItemType.PRESENT_N, 0);
                    continue;
                }

                int uniqueIdol = FirstUnmatchedType + x + y * Board.BlockLineX;
                int idol = piece == '.' ? uniqueIdol : GetCharacter(piece);
                block.ChangeBlock(PazzleBlockLotData.GetBlockType(idol), idol, 0);
            }
        }

        WaitUntilSettled();
    }

    /// <summary>Waits until all pieces have landed and can be touched.</summary>
    public void WaitUntilSettled()
    {
        Host.RunFrames(2);
        Host.RunUntil(() => !Board.IsBlockFall() && !Board.IsTouchInvalid && Array.TrueForAll(Board.MainBlock, HasLanded));

        static bool HasLanded(PazzleBlock block) => block.IsActive && !block.Gravity.FallExec;
    }

    /// <summary>Traces cells with one touch, moving to the next cell every frame.</summary>
    public void Trace(string cells)
    {
        Hold(cells);
        Release();
    }

    /// <summary>Like <see cref="Trace"/>, but doesn't end the touch.</summary>
    public void Hold(string cells)
    {
        var kind = InputKind.Press;
        foreach (string cell in cells.Split(' '))
        {
            Input.Enqueue(new InputEvent(kind, 0, GetCellCenter(cell)));
            Host.RunFrames();
            kind = InputKind.Move;
        }
    }

    /// <summary>Moves the current touch to another cell.</summary>
    public void Move(string cell)
    {
        Input.Enqueue(new InputEvent(InputKind.Move, 0, GetCellCenter(cell)));
        Host.RunFrames();
    }

    public void Release()
    {
        Input.Enqueue(new InputEvent(InputKind.Release, 0, Input.MousePosition));
        Host.RunFrames();
    }

    /// <summary>Returns the pieces in some cells, with the same symbols as <see cref="BoardText"/>.</summary>
    public string GetPieces(string cells) => string.Concat(cells.Split(' ').Select(cell => GetSymbol(this[cell])));

    /// <summary>Returns the name of the first cell that contains the given piece.</summary>
    public string FindCell(char piece)
    {
        int index = BoardText.Replace("\n", "").IndexOf(piece);
        return GetCellName(index % Board.BlockLineX, index / Board.BlockLineX);
    }

    public void Tap(string cell) => Host.TapAt(GetCellCenter(cell));

    /// <summary>Returns the center of a cell on the screen.</summary>
    public static Vector2 GetCellCenter(string cell)
    {
        const int CellSize = 102;
        var screenCenter = new Vector2(320, 568);
        var firstCell = new Vector2(-257, 50);
        return screenCenter + firstCell + CellSize * new Vector2(cell[0] - 'a', '1' - cell[1]);
    }

    public void Dispose() => Host.Dispose();

    public static string GetCellName(int x, int y) => $"{(char)('a' + x)}{y + 1}";

    /// <summary>Returns the number of the character that a symbol stands for. 'a' is character 1.</summary>
    static int GetCharacter(char idol) => idol == '+' ? NewPieceType : idol - 'a' + 1;

    string GetRow(int y) =>
        string.Concat(Enumerable.Range(0, Board.BlockLineX).Select(x => GetSymbol(Board.GetBlock(x, y)!)));

    static char GetSymbol(PazzleBlock block)
    {
        if (!block.IsActive)
            return ' ';
        return block.Data.Type switch
        {
            BlockType.BOMB => 'N',
            BlockType.PRESENT => 'P',
            BlockType.MD => 'M',
            _ when block.Data.CharaType >= FirstUnmatchedType => '.',
            _ when block.Data.CharaType == NewPieceType => '+',
            _ => (char)('a' + block.Data.CharaType - 1),
        };
    }
}
