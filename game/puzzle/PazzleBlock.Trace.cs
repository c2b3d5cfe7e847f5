using System.Numerics;

namespace Velmira;

/// <summary>What the finger does to a piece.</summary>
public partial class PazzleBlock
{
    /// <summary>Where the next piece of the trace lies.</summary>
    [Flags]
    public enum BlockTraceDir
    {
        NONE = 0, UP = 1, DOWN = 2, RIGHT = 4, RIGHT_UP = 5, RIGHT_DOWN = 6, LEFT = 8, LEFT_UP = 9, LEFT_DOWN = 10,
    }

    /// <summary>The guide is to be seen while the piece is not traced.</summary>
    bool isGuided;

    /// <summary>The finger is on it.</summary>
    bool isTouched;

    BlockTraceDir lineDirection;

    /// <summary>The piece whose line leads here.</summary>
    PazzleBlock? previousTraced;

    public bool TouchEnable { get; private set; }

    /// <summary>Part of the trace.</summary>
    public bool Trace { get; private set; }

    /// <summary>Acts once each time the finger enters.</summary>
    /// <param name="trace_ok">The finger is on it and may trace it.</param>
    public void UpdateBlock(bool trace_ok)
    {
        if (trace_ok && !isTouched && IsNormal)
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
        isGuided = true;
        ChangeCharaFace(CharaFaceType.WINK);
        board.AddTraceList(this);
        SpriteGuide.Enabled = false;
        Trace = true;
    }

    public void TraceOff()
    {
        if (!Trace)
            return;
        SpriteGuide.Enabled = isGuided;
        SpriteSelect.Enabled = SpriteTraceBg.Enabled = false;
        ChangeCharaFace(CharaFaceType.NORMAL);
        DisableCurrentAnim();
        HideIncomingLine();
        Trace = false;
    }

    public void SetCheckTouch(bool enable)
    {
        TouchEnable = enable;
        isTouched &= enable;
        SpriteTraceBg.Enabled = false;
    }

    /// <summary>Marks an idol whom the trace can reach; nothing else is ever marked.</summary>
    public void SetBackGuide(bool enable) => SpriteGuide.Enabled = isGuided = enable && IsNormal;

    /// <summary>The way from a cell to this piece.</summary>
    public BlockTraceDir GetTraceDir(int fx, int fy) =>
        (fx < Px ? BlockTraceDir.RIGHT : fx > Px ? BlockTraceDir.LEFT : 0) | (fy < Py ? BlockTraceDir.DOWN : fy > Py ? BlockTraceDir.UP : 0);

    /// <summary>Draws the line from the piece that was traced before.</summary>
    public void ActiveTraceLine(PazzleBlock? from)
    {
        if (from != null && (from.Px, from.Py) != (Px, Py))
        {
            from.ActiveTraceLine(GetTraceDir(from.Px, from.Py));
            previousTraced = from;
        }
        SpriteSelect.Enabled = true;
    }

    /// <summary>Draws a line to the next piece. Its picture leads downward from the upper left.</summary>
    public void ActiveTraceLine(BlockTraceDir dir)
    {
        lineDirection = dir;
        int half = SpriteLine.Width / 2, inner = half - SpriteLine.Width / 8;
        var (x, y, angle, length) = dir switch
        {
            BlockTraceDir.UP => (half, 0, 180, 1),
            BlockTraceDir.DOWN => (-half, 0, 0, 1),
            BlockTraceDir.RIGHT => (0, -half, 90, 1),
            BlockTraceDir.LEFT => (0, half, -90, 1),
            BlockTraceDir.RIGHT_UP => (inner, -inner, 135, 1.5f),
            BlockTraceDir.RIGHT_DOWN => (-inner, -inner, 45, 1.5f),
            BlockTraceDir.LEFT_UP => (inner, inner, -135, 1.5f),
            BlockTraceDir.LEFT_DOWN => (-inner, inner, -45, 1.5f),
            _ => (0, 0, 0, 1),
        };
        SpriteLine.Self.Position = new Vector3(x, y, 0);
        SpriteLine.Self.Angles = new Vector3(0, 0, angle);
        SpriteLine.Self.Scale = new Vector3(1, length, 1);
        SpriteLine.Enabled = SpriteSelect.Enabled = true;
    }

    /// <param name="from_clear">Also the line that leads here.</param>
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
            previousTraced.DisableTraceLine(false);
        previousTraced = null;
    }
}
