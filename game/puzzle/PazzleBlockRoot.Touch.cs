using System.Numerics;

namespace Velmira;

/// <summary>The finger on the board: it traces pieces that are alike and touch each other.</summary>
public partial class PazzleBlockRoot
{
    const int TraceSounds = 12;

    static readonly string[] traceSounds = [.. Enumerable.Range(1, TraceSounds).Select(static n => $"PAZ_TRACE_{n}")];

    /// <summary>Seconds in which the guides fade in, and for which they stay.</summary>
    public float GuideAlphaSec = 0.5f, GuideStaySec = 0.5f;

    /// <summary>The trace, the newest piece first.</summary>
    PazzleBlock[] traceArray = [];

    int traceArrayCnt;

    /// <summary>The newest piece of the trace; null without one.</summary>
    PazzleBlock? nowTraceBlock;

    /// <summary>The finger is on a piece.</summary>
    bool m_touch_block;

    /// <summary>A trace ended in this frame.</summary>
    bool m_trace_cleared;

    /// <summary>By cell: pieces that are alike, and those of them that hang together.</summary>
    PazzleBlock?[] sameBlockBase = [], sameBlockLink = [];

    /// <summary>The guides fade in, else they stay.</summary>
    bool guideFades;

    float guideSec;

    /// <summary>Where the finger was, and in which frame.</summary>
    Vector2 touchPos;

    int touchFrame;

    /// <summary>Where a finger went that came back before the pieces could be touched again.</summary>
    readonly List<Vector2> earlyWay = new(64);

    /// <summary>The player's finger is on a piece, or traces.</summary>
    public bool IsTouchBlock() => m_touch_block || nowTraceBlock != null;

    /// <summary>From pixels to places on the board.</summary>
    public Vector2 CalcUIPos(Vector2 touch) => touch * screenRate - screenHalf;

    void UpdateBlock()
    {
        m_touch_block = false;
        bool trigger = m_pad.CheckTrigger(kx_SystemPad.PAD_TOUCH);
        // The finger's last way belongs to the trace that its release ends.
        bool release = nowTraceBlock != null && m_pad.CheckTrigger(kx_SystemPad.PAD_RELEASE);
        bool press = release || m_pad.CheckPress(kx_SystemPad.PAD_TOUCH);
        if (trigger || !press)
            earlyWay.Clear();
        if (!trigger && (!press || IsFever()))
        {
            TouchBlocks(null, false);
            return;
        }
        if (!IsTouchInvalid)
        {
            foreach (var place in earlyWay)
                FollowFinger(place, false);
            earlyWay.Clear();
        }
        foreach (var pixel in Input.Way)
        {
            var place = CalcUIPos(pixel);
            if (IsTouchInvalid)
            {
                earlyWay.Add(place);
                m_touch_block |= FindTouched(place) != null;
                continue;
            }
            FollowFinger(place, trigger);
            trigger = false;
            if (IsFever())
                break;
        }
        if (release)
            TouchBlocks(null, false);
    }

    /// <summary>Takes the way from the last place in steps that leave out no piece, however fast the finger was.</summary>
    void FollowFinger(Vector2 place, bool trigger)
    {
        const int StepsInCell = 8;
        var from = trigger || touchFrame < Clock.Frame - 1 ? place : touchPos;
        int steps = (int)(Vector2.Distance(from, place) * StepsInCell / BlockSize) + 1;
        for (int i = 1; i <= steps; i++)
        {
            var passed = Vector2.Lerp(from, place, (float)i / steps);
            var hit = FindTouched(passed);
            m_touch_block |= hit != null;
            TouchBlocks(hit != null && (nowTraceBlock == null || IsOnFace(hit, passed)) ? hit : null, trigger);
        }
        (touchPos, touchFrame) = (place, Clock.Frame);
    }

    /// <summary>Null between the cells.</summary>
    PazzleBlock? FindTouched(Vector2 place)
    {
        float x = (place.X - BlockTopX + BlockSize / 2) / BlockSize;
        float y = (BlockTopY + BlockSize / 2 - place.Y) / BlockSize;
        float px = MathF.Floor(x), py = MathF.Floor(y);
        return x == px || y == py ? null : GetBlock((int)px, (int)py);
    }

    /// <summary>Faces are round: a finger that slides between two of them aslant does not touch the others with their corners.</summary>
    bool IsOnFace(PazzleBlock block, Vector2 place)
    {
        var middle = new Vector2(BlockTopX + block.Px * BlockSize, GetBlockPosY(block.Py));
        return Vector2.Distance(middle, place) < BlockSize * 0.5f;
    }

    void TouchBlocks(PazzleBlock? hit, bool trigger)
    {
        foreach (var block in MainBlock)
        {
            if (block.Data.Type == PazzleBlock.BlockType.PRESENT || !block.TouchEnable)
                continue;
            bool touch = block == hit && CheckBlockTrace(block);
            bool tap = touch && trigger && !block.IsNormal;
            // A chain may follow a click at once, but the second click of two sets nothing off.
            bool setsOff = tap && !Input.IsSecondTap;
            if (setsOff && block.Data.Type == PazzleBlock.BlockType.BOMB)
                TriggerBlockBomb();
            else if (setsOff)
                TriggerBlockMd(block);
            block.UpdateBlock(touch && !tap);
        }
    }

    /// <summary>Whether a piece may be touched now. Whether it is alike was decided when the trace began.</summary>
    bool CheckBlockTrace(PazzleBlock block)
    {
        // In a gap nobody can be touched: who comes next joins when she is to be seen.
        if (m_cutin.IsPlay() || IsBombErase() || IsTouchInvalid || !block.IsActive)
            return false;
        if (nowTraceBlock == null)
            return true;
        return !IsFever() && m_time.IsMeasure() && block != nowTraceBlock
            && Math.Abs(block.Px - nowTraceBlock.Px) <= 1 && Math.Abs(block.Py - nowTraceBlock.Py) <= 1;
    }

    public void AddTraceList(PazzleBlock trace)
    {
        if (IsFever())
        {
            if (nowTraceBlock == null)
                PutInFront(trace);
            return;
        }
        if (nowTraceBlock == null)
            BeginTrace(trace);
        else if (!m_time.IsMeasure())
            return;
        OffHintGuide();
        trace.ActiveTraceLine(nowTraceBlock);
        PutInFront(trace);
        m_sound.PlaySe(traceSounds[Math.Min(traceArrayCnt, TraceSounds) - 1]);
        SetTraceBg();
    }

    /// <summary>The finger came back to a piece of the trace.</summary>
    public void RemoveTraceList(PazzleBlock trace)
    {
        if (nowTraceBlock == null || traceArrayCnt < 2)
        {
            foreach (var block in MainBlock)
            {
                if (block.Trace && block.Data.CharaType == trace.Data.CharaType)
                    block.TraceOff();
            }
        }
        else if (trace == traceArray[1])
        {
            nowTraceBlock.TraceOff();
            traceArrayCnt--;
            Array.Copy(traceArray, 1, traceArray, 0, traceArrayCnt);
            nowTraceBlock = traceArray[0];
        }
        SetTraceBg();
    }

    /// <summary>Only what is alike and hangs together with the first piece can be touched from now on.</summary>
    void BeginTrace(PazzleBlock trace)
    {
        FindAlike(trace.Data.Type, trace.Data.CharaType);
        Array.Clear(sameBlockLink);
        ChkSameBlock(CellOf(trace));
        foreach (var block in MainBlock)
        {
            if (sameBlockLink[CellOf(block)] == block && !block.Trace)
                block.SetBackGuide(true);
            else
                block.SetCheckTouch(false);
        }
        (guideFades, guideSec) = (false, 0);
    }

    void PutInFront(PazzleBlock trace)
    {
        trace.PlayAnimTrace();
        Array.Copy(traceArray, 0, traceArray, 1, traceArrayCnt);
        traceArray[0] = nowTraceBlock = trace;
        traceArrayCnt++;
    }

    int CellOf(PazzleBlock block) => block.Px + block.Py * BlockLineX;

    void FindAlike(PazzleBlock.BlockType type, int chara_type)
    {
        Array.Clear(sameBlockBase);
        foreach (var block in MainBlock)
        {
            if (block.Data.Type == type && block.Data.CharaType == chara_type)
                sameBlockBase[CellOf(block)] = block;
        }
    }

    /// <summary>Moves what hangs together with a cell over to the linked pieces.</summary>
    /// <returns>How many they are.</returns>
    int ChkSameBlock(int idx)
    {
        int count = 1;
        sameBlockLink[idx] = sameBlockBase[idx];
        sameBlockBase[idx] = null;
        int x = idx % BlockLineX, y = idx / BlockLineX;
        for (int px = Math.Max(x - 1, 0); px <= Math.Min(x + 1, BlockLineX - 1); px++)
        {
            for (int py = Math.Max(y - 1, 0); py <= Math.Min(y + 1, BlockLineY - 1); py++)
            {
                if (sameBlockBase[px + py * BlockLineX] != null)
                    count += ChkSameBlock(px + py * BlockLineX);
            }
        }
        return count;
    }

    /// <summary>Shows which note the chain would leave.</summary>
    void SetTraceBg()
    {
        int rank = GetBombChangeRank(traceArrayCnt);
        for (int i = 0; i < traceArrayCnt; i++)
            traceArray[i].SetTraceBg(rank >= 0, rank);
    }

    void UpdateTrace()
    {
        m_trace_cleared = false;
        if (nowTraceBlock == null)
            return;
        bool trigger = m_pad.CheckTrigger(kx_SystemPad.PAD_TOUCH);
        if (IsFever())
        {
            if (trigger)
            {
                EraseBlockFever();
                ClearTrace();
            }
        }
        else if (!trigger && !m_pad.CheckPress(kx_SystemPad.PAD_TOUCH))
        {
            TouchOffTrace();
            ClearTrace();
        }
    }

    void TouchOffTrace()
    {
        if (traceArrayCnt >= GetBlockEraseMin())
        {
            CheckTrace();
            hintSec = 0;
            return;
        }
        for (int i = 0; i < traceArrayCnt; i++)
            traceArray[i].TraceOff();
        hintSec = HintDispSec;
    }

    void ClearTrace()
    {
        foreach (var block in MainBlock)
        {
            block.SetCheckTouch(true);
            block.SetBackGuide(false);
        }
        traceArrayCnt = 0;
        if (nowTraceBlock != null)
        {
            nowTraceBlock = null;
            m_trace_cleared = true;
        }
    }

    void UpdateGuideAlpha()
    {
        guideSec += Clock.Delta;
        float alpha = guideFades ? Math.Min(guideSec / GuideAlphaSec, 1) : 1;
        if (guideSec > (guideFades ? GuideAlphaSec : GuideStaySec))
            (guideFades, guideSec) = (!guideFades, 0);
        foreach (var block in MainBlock)
        {
            if (block.SpriteGuide.Enabled)
                block.SpriteGuide.Alpha = alpha;
        }
    }
}
