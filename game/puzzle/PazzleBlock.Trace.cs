using System.Numerics;

namespace Velmira;

/// <summary>Touch handling and markers for tracing, which means dragging across pieces to form a chain.</summary>
public partial class PazzleBlock
{
    /// <summary>Direction of the line from one traced piece to the next.</summary>
    [Flags]
    public enum BlockTraceDir
    {
        NONE = 0, UP = 1, DOWN = 2, RIGHT = 4, RIGHT_UP = 5, RIGHT_DOWN = 6, LEFT = 8, LEFT_UP = 9, LEFT_DOWN = 10,
    }

    /// <summary>Whether the piece can be added to the trace. If so, it shows a guide until it is traced.</summary>
    bool matchesTrace;

    bool isTouched;

    BlockTraceDir lineDirection;

    /// <summary>The piece traced before this one. The previous piece draws the connecting line.</summary>
    PazzleBlock? previousTraced;

    public bool TouchEnable { get; private set; }

    /// <summary>Whether the piece is part of the current trace.</summary>
    public bool Trace { get; private set; }

    /// <summary>
    /// Updates the touch state. When a touch enters the piece, adds the piece to the trace. If the touch goes back to
    /// the previous piece of the trace, removes the last one instead.
    /// </summary>
    /// <param name="trace_ok">Whether the piece is touched and can be traced.</param>
    public void UpdateBlock(bool trace_ok)
    {
        bool isNewlyTouched = trace_ok && !isTouched;
        if (isNewlyTouched)
        {
            if (Trace)
                board.RemoveTraceList(this);
            else
                TraceOn();
        }

        isTouched = trace_ok;
    }

    public void TraceOn()
    {
        if (Trace)
            return;

        matchesTrace = true;
        ChangeCharaFace(CharaFaceType.WINK);
        board.AddTraceList(this);
        SpriteGuide.Enabled = false;
        Trace = true;
    }

    public void TraceOff()
    {
        if (!Trace)
            return;

        // The player can trace the piece again, so show its guide again.
        SpriteGuide.Enabled = matchesTrace;
        SpriteSelect.Enabled = SpriteTraceBg.Enabled = false;
        ChangeCharaFace(CharaFaceType.NORMAL);
        DisableCurrentAnim();
        HideIncomingLine();
        Trace = false;
    }

    public void SetCheckTouch(bool enable)
    {
        TouchEnable = enable;
        if (!enable)
            isTouched = false;
        SpriteTraceBg.Enabled = false;
    }

    /// <summary>Shows or hides the guide, which marks pieces that can be traced. Only idols have a guide.</summary>
    public void SetBackGuide(bool enable)
    {
        matchesTrace = enable && IsIdol;
        SpriteGuide.Enabled = matchesTrace;
    }

    /// <summary>Returns the direction from a cell to this piece.</summary>
    public BlockTraceDir GetTraceDir(int fx, int fy)
    {
        var direction = BlockTraceDir.NONE;
        if (Px != fx)
            direction |= Px > fx ? BlockTraceDir.RIGHT : BlockTraceDir.LEFT;
        if (Py != fy)
            direction |= Py > fy ? BlockTraceDir.DOWN : BlockTraceDir.UP;
        return direction;
    }

    /// <summary>Marks this piece as traced and draws the line from the previously traced piece, if any.</summary>
    public void ActiveTraceLine(PazzleBlock? from)
    {
        if (from != null && (from.Px, from.Py) != (Px, Py))
        {
            from.ActiveTraceLine(GetTraceDir(from.Px, from.Py));
            previousTraced = from;
        }

        SpriteSelect.Enabled = true;
    }

    /// <summary>
    /// Draws a line from this piece to the next one. Without rotation, the line points down. The sprite rotates around
    /// its upper left corner, so it must be shifted to start at the center of the piece.
    /// </summary>
    public void ActiveTraceLine(BlockTraceDir dir)
    {
        const float DiagonalLength = 1.5f;
        lineDirection = dir;

        int pivotShift = SpriteLine.Width / 2;
        // Approximately pivotShift times the sine of 45 degrees.
        int diagonalShift = pivotShift - SpriteLine.Width / 8;

        var (x, y, angle, length) = dir switch
        {
            BlockTraceDir.UP => (pivotShift, 0, 180, 1),
            BlockTraceDir.DOWN => (-pivotShift, 0, 0, 1),
            BlockTraceDir.RIGHT => (0, -pivotShift, 90, 1),
            BlockTraceDir.LEFT => (0, pivotShift, -90, 1),
            BlockTraceDir.RIGHT_UP => (diagonalShift, -diagonalShift, 135, DiagonalLength),
            BlockTraceDir.RIGHT_DOWN => (-diagonalShift, -diagonalShift, 45, DiagonalLength),
            BlockTraceDir.LEFT_UP => (diagonalShift, diagonalShift, -135, DiagonalLength),
            BlockTraceDir.LEFT_DOWN => (-diagonalShift, diagonalShift, -45, DiagonalLength),
            _ => (0, 0, 0, 1),
        };

        SpriteLine.Self.Position = new Vector3(x, y, 0);
        SpriteLine.Self.Angles = new Vector3(0, 0, angle);
        SpriteLine.Self.Scale = new Vector3(1, length, 1);
        SpriteLine.Enabled = SpriteSelect.Enabled = true;
    }

    /// <summary>Hides the line from this piece to the next one.</summary>
    /// <param name="from_clear">Whether to hide the line from the previous piece as well.</param>
    public void DisableTraceLine(bool from_clear)
    {
        if (lineDirection != BlockTraceDir.NONE)
        {
            SpriteLine.Enabled = false;
            lineDirection = BlockTraceDir.NONE;
        }

        if (from_clear)
            HideIncomingLine();
    }

    public void SetTraceBg(bool active, int idx)
    {
        SpriteTraceBg.Enabled = active;
        if (active)
            SpriteTraceBg.SpriteName = TraceBgSpriteName[idx];
    }

    void HideIncomingLine()
    {
        if (previousTraced != null)
            previousTraced.DisableTraceLine(from_clear: false);
        previousTraced = null;
    }
}
