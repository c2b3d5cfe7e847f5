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
    bool backGuide;

    /// <summary>The finger is on it.</summary>
    bool m_touch;

    BlockTraceDir traceDir;

    /// <summary>The piece whose line leads here.</summary>
    PazzleBlock? m_trace_from;

    public bool TouchEnable { get; private set; }

    /// <summary>Part of the trace.</summary>
    public bool Trace { get; private set; }

    /// <summary>Acts once each time the finger enters.</summary>
    /// <param name="trace_ok">The finger is on it and may trace it.</param>
    public void UpdateBlock(bool trace_ok)
    {
        if (trace_ok && !m_touch && IsNormal)
        {
            if (Trace)
                m_root.RemoveTraceList(this);
            else
                TraceOn();
        }
        m_touch = trace_ok;
    }

    public void TraceOn()
    {
        if (Trace)
            return;
        backGuide = true;
        ChangeCharaFace(CharaFaceType.WINK);
        m_root.AddTraceList(this);
        SpriteGuide.Enabled = false;
        Trace = true;
    }

    public void TraceOff()
    {
        if (!Trace)
            return;
        SpriteGuide.Enabled = backGuide;
        SpriteSelect.Enabled = SpriteTraceBg.Enabled = false;
        ChangeCharaFace(CharaFaceType.NORMAL);
        DisableCurrentAnim();
        ForgetFrom();
        Trace = false;
    }

    public void SetCheckTouch(bool enable)
    {
        TouchEnable = enable;
        m_touch &= enable;
        SpriteTraceBg.Enabled = false;
    }

    /// <summary>Marks an idol whom the trace can reach; nothing else is ever marked.</summary>
    public void SetBackGuide(bool enable) => SpriteGuide.Enabled = backGuide = enable && IsNormal;

    /// <summary>The way from a cell to this piece.</summary>
    public BlockTraceDir GetTraceDir(int fx, int fy) =>
        (fx < Px ? BlockTraceDir.RIGHT : fx > Px ? BlockTraceDir.LEFT : 0) | (fy < Py ? BlockTraceDir.DOWN : fy > Py ? BlockTraceDir.UP : 0);

    /// <summary>Draws the line from the piece that was traced before.</summary>
    public void ActiveTraceLine(PazzleBlock? from)
    {
        if (from != null && (from.Px, from.Py) != (Px, Py))
        {
            from.ActiveTraceLine(GetTraceDir(from.Px, from.Py));
            m_trace_from = from;
        }
        SpriteSelect.Enabled = true;
    }

    /// <summary>Draws a line to the next piece. Its picture leads downward from the upper left.</summary>
    public void ActiveTraceLine(BlockTraceDir dir)
    {
        traceDir = dir;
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
        if (traceDir != BlockTraceDir.NONE)
        {
            SpriteLine.Enabled = false;
            traceDir = BlockTraceDir.NONE;
        }
        if (from_clear)
            ForgetFrom();
    }

    public void SetTraceBg(bool active, int idx)
    {
        SpriteTraceBg.Enabled = active;
        if (active)
            SpriteTraceBg.SpriteName = TraceBgSpriteName[idx];
    }

    void ForgetFrom()
    {
        if (m_trace_from != null)
            m_trace_from.DisableTraceLine(false);
        m_trace_from = null;
    }
}
