using System.Numerics;

namespace Velmira;

/// <summary>The finger on the board: it traces pieces that are alike and touch each other.</summary>
public partial class PazzleBlockRoot
{
    const int TraceSoundCount = 12;

    static readonly string[] traceSounds = [.. Enumerable.Range(1, TraceSoundCount).Select(static n => $"PAZ_TRACE_{n}")];

    /// <summary>Seconds in which the guides fade in, and for which they stay.</summary>
    public float GuideAlphaSec = 0.5f, GuideStaySec = 0.5f;

    /// <summary>The trace, the newest piece first.</summary>
    PazzleBlock[] tracedPieces = [];

    int traceLength;

    /// <summary>The newest piece of the trace; null without one.</summary>
    PazzleBlock? lastTraced;

    /// <summary>The finger is on a piece.</summary>
    bool isPieceTouched;

    /// <summary>A trace ended in this frame.</summary>
    bool isTraceCleared;

    /// <summary>By cell: pieces that are alike, and those of them that hang together.</summary>
    PazzleBlock?[] matchingPieces = [], group = [];

    /// <summary>The guides fade in, else they stay.</summary>
    bool isGuideFading;

    float guideTime;

    /// <summary>Where the finger was, and in which frame.</summary>
    Vector2 lastTouchPos;

    int lastTouchFrame;

    /// <summary>Where a finger went that came back before the pieces could be touched again.</summary>
    readonly List<Vector2> earlyPath = new(64);

    /// <summary>The player's finger is on a piece, or traces.</summary>
    public bool IsTouchBlock() => isPieceTouched || lastTraced != null;

    /// <summary>From pixels to places on the board.</summary>
    public Vector2 CalcUIPos(Vector2 touch) => touch * unitsPerPixel - halfScreen;

    void UpdateTouch()
    {
        isPieceTouched = false;
        bool trigger = pad.CheckTrigger(kx_SystemPad.PAD_TOUCH);
        // The finger's last way belongs to the trace that its release ends.
        bool release = lastTraced != null && pad.CheckTrigger(kx_SystemPad.PAD_RELEASE);
        bool press = release || pad.CheckPress(kx_SystemPad.PAD_TOUCH);
        if (trigger || !press)
            earlyPath.Clear();
        if (!trigger && (!press || IsFever()))
        {
            SetTouchedBlock(null, false);
            return;
        }
        if (!IsTouchInvalid)
        {
            foreach (var place in earlyPath)
                FollowTouch(place, false);
            earlyPath.Clear();
        }
        foreach (var pixel in Input.Way)
        {
            var place = CalcUIPos(pixel);
            if (IsTouchInvalid)
            {
                earlyPath.Add(place);
                isPieceTouched |= FindBlockAt(place) != null;
                continue;
            }
            FollowTouch(place, trigger);
            trigger = false;
            if (IsFever())
                break;
        }
        if (release)
            SetTouchedBlock(null, false);
    }

    /// <summary>Takes the way from the last place in steps that leave out no piece, however fast the finger was.</summary>
    void FollowTouch(Vector2 position, bool isNewTouch)
    {
        const int StepsInCell = 8;
        var from = isNewTouch || lastTouchFrame < Clock.Frame - 1 ? position : lastTouchPos;
        int steps = (int)(Vector2.Distance(from, position) * StepsInCell / cellSize) + 1;
        for (int i = 1; i <= steps; i++)
        {
            var passed = Vector2.Lerp(from, position, (float)i / steps);
            var hit = FindBlockAt(passed);
            isPieceTouched |= hit != null;
            SetTouchedBlock(hit != null && (lastTraced == null || IsOnFace(hit, passed)) ? hit : null, isNewTouch);
        }
        (lastTouchPos, lastTouchFrame) = (position, Clock.Frame);
    }

    /// <summary>Null between the cells.</summary>
    PazzleBlock? FindBlockAt(Vector2 position)
    {
        float x = (position.X - firstCellX + cellSize / 2) / cellSize;
        float y = (firstCellY + cellSize / 2 - position.Y) / cellSize;
        float px = MathF.Floor(x), py = MathF.Floor(y);
        return x == px || y == py ? null : GetBlock((int)px, (int)py);
    }

    /// <summary>Faces are round: a finger that slides between two of them aslant does not touch the others with their corners.</summary>
    bool IsOnFace(PazzleBlock block, Vector2 position)
    {
        var middle = new Vector2(firstCellX + block.Px * cellSize, GetCellY(block.Py));
        return Vector2.Distance(middle, position) < cellSize * 0.5f;
    }

    void SetTouchedBlock(PazzleBlock? touched, bool isNewTouch)
    {
        foreach (var block in MainBlock)
        {
            if (block.Data.Type == PazzleBlock.BlockType.PRESENT || !block.TouchEnable)
                continue;
            bool touch = block == touched && CanTouch(block);
            bool tap = touch && isNewTouch && !block.IsNormal;
            // A chain may follow a click at once, but the second click of two sets nothing off.
            bool setsOff = tap && !Input.IsSecondTap;
            if (setsOff && block.Data.Type == PazzleBlock.BlockType.BOMB)
                TriggerNotes();
            else if (setsOff)
                UseDramaPiece(block);
            block.UpdateBlock(touch && !tap);
        }
    }

    /// <summary>Whether a piece may be touched now. Whether it is alike was decided when the trace began.</summary>
    bool CanTouch(PazzleBlock block)
    {
        // In a gap nobody can be touched: who comes next joins when she is to be seen.
        if (cutin.IsPlay() || IsBombErase() || IsTouchInvalid || !block.IsActive)
            return false;
        if (lastTraced == null)
            return true;
        return !IsFever() && time.IsMeasure() && block != lastTraced
            && Math.Abs(block.Px - lastTraced.Px) <= 1 && Math.Abs(block.Py - lastTraced.Py) <= 1;
    }

    public void AddTraceList(PazzleBlock trace)
    {
        if (IsFever())
        {
            if (lastTraced == null)
                PushTraced(trace);
            return;
        }
        if (lastTraced == null)
            StartTrace(trace);
        else if (!time.IsMeasure())
            return;
        OffHintGuide();
        trace.ActiveTraceLine(lastTraced);
        PushTraced(trace);
        sound.PlaySe(traceSounds[Math.Min(traceLength, TraceSoundCount) - 1]);
        UpdateTraceBg();
    }

    /// <summary>The finger came back to a piece of the trace.</summary>
    public void RemoveTraceList(PazzleBlock trace)
    {
        if (lastTraced == null || traceLength < 2)
        {
            foreach (var block in MainBlock)
            {
                if (block.Trace && block.Data.CharaType == trace.Data.CharaType)
                    block.TraceOff();
            }
        }
        else if (trace == tracedPieces[1])
        {
            lastTraced.TraceOff();
            traceLength--;
            Array.Copy(tracedPieces, 1, tracedPieces, 0, traceLength);
            lastTraced = tracedPieces[0];
        }
        UpdateTraceBg();
    }

    /// <summary>Only what is alike and hangs together with the first piece can be touched from now on.</summary>
    void StartTrace(PazzleBlock trace)
    {
        FindMatchingPieces(trace.Data.Type, trace.Data.CharaType);
        Array.Clear(group);
        CollectGroup(GetCellIndex(trace));
        foreach (var block in MainBlock)
        {
            if (group[GetCellIndex(block)] == block && !block.Trace)
                block.SetBackGuide(true);
            else
                block.SetCheckTouch(false);
        }
        (isGuideFading, guideTime) = (false, 0);
    }

    void PushTraced(PazzleBlock trace)
    {
        trace.PlayAnimTrace();
        Array.Copy(tracedPieces, 0, tracedPieces, 1, traceLength);
        tracedPieces[0] = lastTraced = trace;
        traceLength++;
    }

    int GetCellIndex(PazzleBlock block) => block.Px + block.Py * BlockLineX;

    void FindMatchingPieces(PazzleBlock.BlockType type, int chara_type)
    {
        Array.Clear(matchingPieces);
        foreach (var block in MainBlock)
        {
            if (block.Data.Type == type && block.Data.CharaType == chara_type)
                matchingPieces[GetCellIndex(block)] = block;
        }
    }

    /// <summary>Moves what hangs together with a cell over to the linked pieces.</summary>
    /// <returns>How many they are.</returns>
    int CollectGroup(int cell)
    {
        int count = 1;
        group[cell] = matchingPieces[cell];
        matchingPieces[cell] = null;
        int x = cell % BlockLineX, y = cell / BlockLineX;
        for (int px = Math.Max(x - 1, 0); px <= Math.Min(x + 1, BlockLineX - 1); px++)
        {
            for (int py = Math.Max(y - 1, 0); py <= Math.Min(y + 1, BlockLineY - 1); py++)
            {
                if (matchingPieces[px + py * BlockLineX] != null)
                    count += CollectGroup(px + py * BlockLineX);
            }
        }
        return count;
    }

    /// <summary>Shows which note the chain would leave.</summary>
    void UpdateTraceBg()
    {
        int rank = GetBombChangeRank(traceLength);
        for (int i = 0; i < traceLength; i++)
            tracedPieces[i].SetTraceBg(rank >= 0, rank);
    }

    void UpdateTrace()
    {
        isTraceCleared = false;
        if (lastTraced == null)
            return;
        bool trigger = pad.CheckTrigger(kx_SystemPad.PAD_TOUCH);
        if (IsFever())
        {
            if (trigger)
            {
                EraseBlockFever();
                ClearTrace();
            }
        }
        else if (!trigger && !pad.CheckPress(kx_SystemPad.PAD_TOUCH))
        {
            FinishTrace();
            ClearTrace();
        }
    }

    void FinishTrace()
    {
        if (traceLength >= GetBlockEraseMin())
        {
            EraseTrace();
            hintSec = 0;
            return;
        }
        for (int i = 0; i < traceLength; i++)
            tracedPieces[i].TraceOff();
        hintSec = HintDispSec;
    }

    void ClearTrace()
    {
        foreach (var block in MainBlock)
        {
            block.SetCheckTouch(true);
            block.SetBackGuide(false);
        }
        traceLength = 0;
        if (lastTraced != null)
        {
            lastTraced = null;
            isTraceCleared = true;
        }
    }

    void UpdateGuideAlpha()
    {
        guideTime += Clock.Delta;
        float alpha = isGuideFading ? Math.Min(guideTime / GuideAlphaSec, 1) : 1;
        if (guideTime > (isGuideFading ? GuideAlphaSec : GuideStaySec))
            (isGuideFading, guideTime) = (!isGuideFading, 0);
        foreach (var block in MainBlock)
        {
            if (block.SpriteGuide.Enabled)
                block.SpriteGuide.Alpha = alpha;
        }
    }
}
