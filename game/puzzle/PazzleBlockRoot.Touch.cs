using System.Numerics;

namespace Velmira;

/// <summary>Tracing: the player drags across adjacent pieces of the same character to form a chain.</summary>
public partial class PazzleBlockRoot
{
    const int TraceSoundCount = 12;

    static readonly string[] TraceSounds = [.. Enumerable.Range(1, TraceSoundCount).Select(static n => $"PAZ_TRACE_{n}")];

    // Duration of the guides' fade-in, and the time for which they then stay visible, in seconds.
    public float GuideAlphaSec = 0.5f, GuideStaySec = 0.5f;

    /// <summary>The traced pieces, starting with the most recent one.</summary>
    PazzleBlock[] tracedPieces = [];

    int traceLength;

    /// <summary>The most recently traced piece, or null if there is no trace.</summary>
    PazzleBlock? lastTraced;

    bool isPieceTouched;

    /// <summary>Whether a trace ended in this frame.</summary>
    bool hasTraceJustEnded;

    // Reused buffers: all pieces that show the same character, and a connected group of them. Both are indexed by cell.
    PazzleBlock?[] matchingPieces = [], group = [];

    /// <summary>Whether the guides are fading in. If not, they are fully visible.</summary>
    bool isGuideFadingIn;

    float guidePhaseTime;

    // The previous touch position, and the number of the frame in which it was handled.
    Vector2 lastTouchPos;

    int lastTouchFrame;

    /// <summary>
    /// Path of a touch made while a refill blocks touches. Processed as soon as touches are allowed again.
    /// </summary>
    readonly List<Vector2> pendingPath = new(64);

    /// <summary>Whether a fever tap that was blocked by a refill is handled in this frame.</summary>
    bool hasDelayedTap;

    /// <summary>Whether the player is touching a piece or tracing.</summary>
    public bool IsTouchBlock() => isPieceTouched || lastTraced != null;

    /// <summary>Converts a position from pixels to board units.</summary>
    public Vector2 CalcUIPos(Vector2 touch) => touch * unitsPerPixel - halfScreen;

    void UpdateTouch()
    {
        isPieceTouched = hasDelayedTap = false;

        if (pad.CheckTrigger(kx_SystemPad.PAD_TOUCH))
        {
            pendingPath.Clear();
            FollowPath(isNewTouch: true);
            return;
        }

        // During a fever, a tap counts even if it was released before the end of the refill.
        hasDelayedTap = IsFever() && pendingPath.Count > 0 && !IsTouchInvalid;
        if (hasDelayedTap)
        {
            FollowPendingPath();
            return;
        }

        // During a fever, only new touches count.
        bool canDrag = !IsFever();
        bool isHeld = pad.CheckPress(kx_SystemPad.PAD_TOUCH);

        // Movement in the frame of the release still belongs to the trace.
        bool isTraceReleased = lastTraced != null && pad.CheckTrigger(kx_SystemPad.PAD_RELEASE);
        if (canDrag && (isHeld || isTraceReleased))
            FollowPath(isNewTouch: false);
        else if (canDrag)
            pendingPath.Clear();

        bool isDragging = isHeld && canDrag;
        if (!isDragging)
        {
            // Reset the touch state of all pieces, so that they react to the next touch.
            HandleTouch(touched: null, isNewTouch: false);
        }
    }

    /// <summary>Follows the touch through all positions since the last frame.</summary>
    void FollowPath(bool isNewTouch)
    {
        if (!IsTouchInvalid)
            FollowPendingPath();

        // During a fever, only the start of a touch counts.
        bool canDrag = !IsFever();

        foreach (var pixel in Input.TouchPath)
        {
            var position = CalcUIPos(pixel);
            if (IsTouchInvalid)
            {
                // Store the position. FollowPendingPath handles it when touches are allowed again.
                pendingPath.Add(position);
                isPieceTouched |= FindBlockAt(position) != null;
                continue;
            }

            FollowTouch(position, isNewTouch);
            isNewTouch = false;
            if (!canDrag)
                break;
        }
    }

    void FollowPendingPath()
    {
        foreach (var position in pendingPath)
            FollowTouch(position, isNewTouch: false);
        pendingPath.Clear();
    }

    /// <summary>
    /// Traces along the line from the last position, in steps small enough to hit every piece on the way.
    /// </summary>
    void FollowTouch(Vector2 position, bool isNewTouch)
    {
        const int StepsPerCell = 8;
        bool continuesPath = !isNewTouch && lastTouchFrame >= Clock.Frame - 1;
        var start = continuesPath ? lastTouchPos : position;
        int steps = (int)(Vector2.Distance(start, position) * StepsPerCell / cellSize) + 1;

        for (int i = 1; i <= steps; i++)
        {
            var passed = Vector2.Lerp(start, position, (float)i / steps);
            var block = FindBlockAt(passed);
            isPieceTouched |= block != null;

            // A trace can start anywhere in a cell, but only continues on the face of a piece.
            bool mustHitFace = lastTraced != null;
            if (mustHitFace && block != null && !IsOnFace(block, passed))
                block = null;
            HandleTouch(block, isNewTouch);
        }

        lastTouchPos = position;
        lastTouchFrame = Clock.Frame;
    }

    /// <summary>Returns the piece at a position. Returns null for positions on the border between two cells.</summary>
    PazzleBlock? FindBlockAt(Vector2 position)
    {
        float xInCells = (position.X - firstCellX + cellSize / 2) / cellSize;
        float yInCells = (firstCellY + cellSize / 2 - position.Y) / cellSize;
        bool isOnBorder = float.IsInteger(xInCells) || float.IsInteger(yInCells);
        return isOnBorder ? null : GetBlock((int)MathF.Floor(xInCells), (int)MathF.Floor(yInCells));
    }

    /// <summary>
    /// Returns whether a position is on the round face of a piece. The corners of its cell don't count, so that
    /// diagonal swipes don't hit the pieces next to them.
    /// </summary>
    bool IsOnFace(PazzleBlock block, Vector2 position)
    {
        var middle = new Vector2(firstCellX + block.Px * cellSize, GetCellY(block.Py));
        return Vector2.Distance(middle, position) < cellSize * 0.5f;
    }

    /// <summary>Uses a special piece that was tapped, or updates the trace.</summary>
    /// <param name="touched">The piece that is touched now, or null.</param>
    void HandleTouch(PazzleBlock? touched, bool isNewTouch)
    {
        if (touched != null && !CanTouch(touched))
            touched = null;

        if (touched != null && !touched.IsIdol)
        {
            // The second click of a double-click may start a chain, but it must not trigger a note or the stage drama.
            if (isNewTouch && !Input.IsSecondTap)
                UseSpecialPiece(touched);
            touched = null;
        }

        foreach (var block in MainBlock)
            block.UpdateBlock(trace_ok: block == touched);
    }

    void UseSpecialPiece(PazzleBlock block)
    {
        if (block.Data.Type == PazzleBlock.BlockType.BOMB)
            TriggerNotes();
        else if (block.Data.Type == PazzleBlock.BlockType.MD)
            UseDramaPiece(block);
    }

    /// <summary>
    /// Returns whether a piece can be touched now. During a trace, pieces that don't match are disabled by
    /// <see cref="StartTrace"/>.
    /// </summary>
    bool CanTouch(PazzleBlock block)
    {
        if (cutin.IsPlay() || IsBombErase() || IsTouchInvalid)
            return false;

        // New pieces can't be touched until they drop onto the board.
        if (!block.IsActive || !block.TouchEnable)
            return false;
        if (lastTraced == null)
            return true;

        bool canContinueTrace = time.IsMeasure() && !IsFever();
        bool isAdjacent = Math.Abs(block.Px - lastTraced.Px) <= 1 && Math.Abs(block.Py - lastTraced.Py) <= 1;
        return canContinueTrace && isAdjacent && block != lastTraced;
    }

    /// <summary>Called when a piece has been traced. During a fever, each trace consists of only one piece.</summary>
    public void AddTraceList(PazzleBlock trace)
    {
        bool isFirst = lastTraced == null;
        if (IsFever())
        {
            if (isFirst)
                PushTraced(trace);
            return;
        }

        // Before the countdown starts, the player can only touch single pieces.
        bool hasCountdownStarted = time.IsMeasure();
        if (!isFirst && !hasCountdownStarted)
            return;

        if (isFirst)
            StartTrace(trace);
        OffHintGuide();

        trace.ActiveTraceLine(lastTraced);
        PushTraced(trace);
        sound.PlaySe(TraceSounds[Math.Min(traceLength, TraceSoundCount) - 1]);
        UpdateTraceBg();
    }

    /// <summary>
    /// Called when the touch returns to a traced piece. Returning to the second-to-last piece removes the last one.
    /// </summary>
    public void RemoveTraceList(PazzleBlock trace)
    {
        if (traceLength < 2)
        {
            // The trace can't have returned to a piece yet, so this one is still marked from an earlier trace. Remove
            // all marks of that trace, whose pieces show the same character.
            RemoveAllTraced(trace.Data.CharaType);
        }
        else
        {
            // The most recent piece comes first.
            var secondToLast = tracedPieces[1];
            if (trace == secondToLast)
                RemoveLastTraced();
        }

        UpdateTraceBg();
    }

    void RemoveAllTraced(int chara)
    {
        foreach (var block in MainBlock)
        {
            if (block.Trace && block.Data.CharaType == chara)
                block.TraceOff();
        }
    }

    void RemoveLastTraced()
    {
        tracedPieces[0].TraceOff();
        traceLength--;
        Array.Copy(tracedPieces, 1, tracedPieces, 0, traceLength);
        lastTraced = tracedPieces[0];
    }

    /// <summary>
    /// Called when the first piece is traced. Marks all connected pieces of the same character and disables touches on
    /// all other pieces.
    /// </summary>
    void StartTrace(PazzleBlock first)
    {
        CollectMatchingPieces(first.Data.Type, first.Data.CharaType);
        Array.Clear(group);
        FillGroup(GetCellIndex(first));

        foreach (var block in MainBlock)
        {
            bool isConnected = group[GetCellIndex(block)] == block;
            bool canBeTraced = isConnected && !block.Trace;
            if (canBeTraced)
                block.SetBackGuide(true);
            else
                block.SetCheckTouch(false);
        }

        isGuideFadingIn = false;
        guidePhaseTime = 0;
    }

    void PushTraced(PazzleBlock piece)
    {
        piece.PlayAnimTrace();
        Array.Copy(tracedPieces, 0, tracedPieces, 1, traceLength);
        tracedPieces[0] = lastTraced = piece;
        traceLength++;
    }

    int GetCellIndex(PazzleBlock block) => block.Px + block.Py * BlockLineX;

    /// <summary>Fills <see cref="matchingPieces"/> with all pieces of a character.</summary>
    void CollectMatchingPieces(PazzleBlock.BlockType type, int chara_type)
    {
        Array.Clear(matchingPieces);
        foreach (var block in MainBlock)
        {
            if (IsMatching(block, type, chara_type))
                matchingPieces[GetCellIndex(block)] = block;
        }
    }

    /// <summary>
    /// Moves a piece and all pieces connected to it from <see cref="matchingPieces"/> to <see cref="group"/>. Returns
    /// the number of pieces moved.
    /// </summary>
    int FillGroup(int cell)
    {
        int count = 1;
        group[cell] = matchingPieces[cell];
        matchingPieces[cell] = null;

        int x = cell % BlockLineX, y = cell / BlockLineX;
        for (int px = Math.Max(x - 1, 0); px <= Math.Min(x + 1, BlockLineX - 1); px++)
        {
            for (int py = Math.Max(y - 1, 0); py <= Math.Min(y + 1, BlockLineY - 1); py++)
            {
                int next = px + py * BlockLineX;
                if (matchingPieces[next] != null)
                    count += FillGroup(next);
            }
        }

        return count;
    }

    /// <summary>Uses the background of the traced pieces to show the rank of the note that they would create.</summary>
    void UpdateTraceBg()
    {
        int rank = GetBombChangeRank(traceLength);
        for (int i = 0; i < traceLength; i++)
            tracedPieces[i].SetTraceBg(rank >= 0, rank);
    }

    void UpdateTrace()
    {
        hasTraceJustEnded = false;
        if (lastTraced == null)
            return;

        bool isNewTouch = pad.CheckTrigger(kx_SystemPad.PAD_TOUCH);
        bool isReleased = !isNewTouch && !pad.CheckPress(kx_SystemPad.PAD_TOUCH);

        if (IsFever() && (isNewTouch || hasDelayedTap))
        {
            EraseTappedGroup();
            ClearTrace();
        }
        else if (!IsFever() && isReleased)
        {
            FinishTrace();
            ClearTrace();
        }
    }

    void FinishTrace()
    {
        if (traceLength >= GetBlockEraseMin())
        {
            EraseTracedChain();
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
            hasTraceJustEnded = true;
        }
    }

    void UpdateGuideAlpha()
    {
        guidePhaseTime += Clock.Delta;
        float duration = isGuideFadingIn ? GuideAlphaSec : GuideStaySec;
        float alpha = isGuideFadingIn ? Math.Min(guidePhaseTime / duration, 1) : 1;

        if (guidePhaseTime > duration)
        {
            isGuideFadingIn = !isGuideFadingIn;
            guidePhaseTime = 0;
        }

        foreach (var block in MainBlock)
        {
            if (block.SpriteGuide.Enabled)
                block.SpriteGuide.Alpha = alpha;
        }
    }
}
