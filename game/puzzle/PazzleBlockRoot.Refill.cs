using System.Numerics;

namespace Velmira;

/// <summary>Refills the board, shows hints, and makes sure that the player can always find a chain.</summary>
public partial class PazzleBlockRoot
{
    /// <summary>Delay between two rows of new pieces, in seconds.</summary>
    public float BlockFallSec = 0.2f;

    /// <summary>Time after which a hint appears if the player doesn't trace any pieces, in seconds.</summary>
    public float HintDispSec = 3;

    /// <summary>Time for a full rotation of the hint marker, in seconds. 0 disables the rotation.</summary>
    public float HintRotateSec = 4;

    /// <summary>Time until a hint appears, in seconds. 0 if the timer is stopped.</summary>
    public float hintSec;

    bool isRefillRequested;

    /// <summary>Number of rows that haven't been refilled yet. Rows are refilled from the bottom up.</summary>
    int rowsToDrop;

    float timeUntilNextRow;
    Vector3 hintAngles;

    // Reused buffers for the column being refilled and the row being dropped.
    PazzleBlock[] column = [], droppedRow = [];

    /// <summary>The group found by <see cref="TryFindLargestGroup"/>, indexed by cell.</summary>
    PazzleBlock?[] largestGroup = [];

    /// <summary>Whether new pieces are still dropping onto the board.</summary>
    public bool IsBlockFall() => rowsToDrop > 0;

    void UpdateRefill()
    {
        if (isRefillRequested)
            StartRefill();

        if (rowsToDrop < 1)
            return;

        timeUntilNextRow -= Clock.Delta;
        if (timeUntilNextRow > kx_ManageFps.TimeTolerance)
            return;

        int count = DropNextRow();
        if (rowsToDrop >= 1)
            timeUntilNextRow += BlockFallSec;
        else
            FinishRefill(droppedRow.AsSpan(0, count));
    }

    void StartRefill()
    {
        CloseGaps();
        touchLockTimeLeft = FallTouchInvalidSec;
        hintSec = HintDispSec;
        rowsToDrop = BlockLineY;
        timeUntilNextRow = 0;
        isRefillRequested = false;
    }

    /// <summary>Drops the lowest row that has new pieces. Returns the number of new pieces.</summary>
    int DropNextRow()
    {
        int count = 0;
        while (count == 0 && rowsToDrop > 0)
        {
            rowsToDrop--;
            count = DropRow(rowsToDrop);
        }

        return count;
    }

    /// <summary>Drops the new pieces of a row. Returns the number of new pieces.</summary>
    int DropRow(int py)
    {
        int count = 0;
        foreach (var block in MainBlock)
        {
            if (block.IsActive || block.Py != py)
                continue;

            block.Self.Position = block.Self.Position with { Y = BlockFallY };
            block.SetActive(true);
            block.SetSpriteCharaItem(chara_enable: block.IsIdol, item_enable: !block.IsIdol && block.OverrideObj == null);

            // Reset the speed of pieces that were erased while falling.
            block.Gravity.Stop();
            block.StartGravityFall();
            block.StartFallAnim();
            droppedRow[count++] = block;
        }

        return count;
    }

    /// <summary>
    /// Called when the last row has dropped. If the banner contains a present, replaces a piece of that row with it.
    /// </summary>
    void FinishRefill(ReadOnlySpan<PazzleBlock> lastRow)
    {
        if (telop != null && HasReplaceablePiece(lastRow))
        {
            var present = telop.TakePresentBox();
            if (present != null)
                PlacePresent(lastRow, present, BlockLineY);
        }

        if (!IsFever())
            EnsureChain();
        piecePicker.DisableBlockPattern();
    }

    static bool HasReplaceablePiece(ReadOnlySpan<PazzleBlock> blocks)
    {
        foreach (var block in blocks)
        {
            if (block.IsIdol && !block.Trace)
                return true;
        }

        return false;
    }

    /// <summary>Moves pieces down to close all gaps. Erased pieces are reused as new pieces at the top.</summary>
    void CloseGaps()
    {
        MoveErasedPiecesUp();

        for (int px = 0; px < BlockLineX; px++)
        {
            CollectColumn(px);
            Array.Sort(column, heightComparer);
            bool hasOrderChanged = TryRemoveBottomPresents();
            if (hasOrderChanged)
                Array.Sort(column, heightComparer);

            for (int py = 0; py < column.Length; py++)
                MoveToCell(column[py], px, py);
        }
    }

    /// <summary>Moves all erased pieces above the board, where they wait to be reused as new pieces.</summary>
    void MoveErasedPiecesUp()
    {
        foreach (var block in MainBlock)
        {
            if (block.IsActive)
                continue;

            block.Self.Position = GetWaitingPos(block.Px, block.Py);

            // Replace idols with random ones. Keep presents and notes, which skills can create from waiting pieces.
            if (block.IsIdol)
                block.SetLotReserve(reserve: true);
        }
    }

    /// <summary>Fills <see cref="column"/> with the pieces of a column, in no particular order.</summary>
    void CollectColumn(int px)
    {
        int count = 0;
        foreach (var block in MainBlock)
        {
            if (block.Px == px)
                column[count++] = block;
        }
    }

    void MoveToCell(PazzleBlock block, int px, int py)
    {
        if (block.ChangePosNum(px, py))
            block.Gravity.SetTargetY(GetCellY(py));
        block.StartGravityFall();

        block.LotReserve();
        if (block.IsIdol)
            AddHintCandidate(block.Data.Type, block.Data.CharaType);
    }

    /// <summary>Removes all presents at the bottom of the column. Returns whether there were any.</summary>
    bool TryRemoveBottomPresents()
    {
        bool hasDropped = false;
        for (int i = column.Length - 1; i >= 0; i--)
        {
            var block = column[i];
            if (!block.IsActive)
                continue;
            if (block.Data.Type != PazzleBlock.BlockType.PRESENT)
                break;

            RemovePresent(block);
            hasDropped = true;
        }

        return hasDropped;
    }

    /// <summary>Removes a present from the board. A separate piece shows it falling to the bottom row.</summary>
    void RemovePresent(PazzleBlock block)
    {
        ShowFallingPresent(block);
        block.ClearMdPresentFlag();
        block.SetOverrideObject(null);
        block.DisableTraceLine(from_clear: true);
        block.SetActive(false);

        // Move the piece above all other waiting pieces, so that it drops last.
        var waitingPos = GetWaitingPos(block.Px, block.Py);
        block.Self.Position = waitingPos with { Y = waitingPos.Y + BlockOutScreenPos.Y };
        block.SetLotReserve(reserve: true);
    }

    void ShowFallingPresent(PazzleBlock block)
    {
        var falling = Array.Find(fallingPresents, static piece => !piece.IsActive);
        if (falling == null)
            return;

        int bottomRow = BlockLineY - 1;
        falling.SetActive(true);
        falling.Self.Position = block.Self.Position;
        falling.ChangeBlock(PazzleBlock.BlockType.PRESENT, (int)block.ItemBox.ItemType);
        falling.SetItemBox(block.ItemBox);

        falling.ChangePosNum(block.Px, bottomRow);
        falling.Gravity.SetTargetY(GetCellY(bottomRow));
        falling.Gravity.StartFall();
    }

    void UpdateFalling()
    {
        foreach (var block in MainBlock)
        {
            if (block.IsActive)
                block.UpdateGravity();
        }

        foreach (var present in fallingPresents)
        {
            if (present.IsActive)
                UpdateFallingPresent(present);
        }
    }

    /// <summary>Continues a present's fall to the bottom row. Collects the present when it lands.</summary>
    void UpdateFallingPresent(PazzleBlock present)
    {
        // Presents that were already in the bottom row don't fall, so collect them immediately.
        if (present.Gravity.FallExec)
        {
            bool hasLanded = present.UpdateGravityItemFall();
            if (!hasLanded)
                return;
        }

        items.GetPresentBlock(present);
        PlayEffectErase(present);
        present.SetActive(false);
    }

    // Hints

    public void OffHintGuide()
    {
        foreach (var block in MainBlock)
            block.SetHintGuide(false);
        hintSec = 0;
    }

    /// <summary>Hides the hint and restarts its timer. Called when pieces change, which may invalidate it.</summary>
    public void RestartHint()
    {
        OffHintGuide();
        hintSec = HintDispSec;
    }

    void UpdateHintTime()
    {
        if (IsTouchInvalid || IsFever() || IsBombErase() || hintSec <= 0)
            return;

        hintSec -= Clock.Delta;
        if (hintSec > kx_ManageFps.TimeTolerance)
            return;

        hintSec = 0;
        if (TryFindChain())
            ShowHint();
    }

    void ShowHint()
    {
        foreach (var block in largestGroup)
        {
            if (block != null)
                block.SetHintGuide(true);
        }
    }

    /// <summary>Allows hints to show chains of the given character.</summary>
    void AddHintCandidate(PazzleBlock.BlockType type, int chara)
    {
        foreach (var candidate in hintCandidates)
        {
            if (candidate.CharaType == chara)
                return;
        }

        hintCandidates.Add(new PazzleBlockLotData(chara, lot: 0) { Type = type });
    }

    /// <summary>
    /// Searches the board for a chain, starting with a random character. Stores the group that contains the chain in
    /// <see cref="largestGroup"/>. Returns false if there is no chain.
    /// </summary>
    bool TryFindChain()
    {
        int start = kx_u.Rand(0, hintCandidates.Count - 1);
        for (int i = 0; i < hintCandidates.Count; i++)
        {
            var candidate = hintCandidates[(start + i) % hintCandidates.Count];
            if (TryFindLargestGroup(candidate.Type, candidate.CharaType, m_block_erase_min))
                return true;
        }

        return false;
    }

    /// <summary>
    /// Finds a character's largest group of connected pieces. Only groups that contain a chain of
    /// <paramref name="minLength"/> pieces count. Returns false if there is none.
    /// </summary>
    bool TryFindLargestGroup(PazzleBlock.BlockType type, int chara_type, int minLength)
    {
        int largest = 0;
        Array.Clear(largestGroup);
        CollectMatchingPieces(type, chara_type);

        for (int cell = 0; cell < matchingPieces.Length; cell++)
        {
            if (matchingPieces[cell] == null)
                continue;

            Array.Clear(group);
            int size = FillGroup(cell);
            bool isLargest = size >= minLength && size > largest;
            if (isLargest && HasChainInGroup(minLength))
            {
                largest = size;
                Array.Copy(group, largestGroup, group.Length);
            }
        }

        return largest > 0;
    }

    /// <summary>
    /// Returns whether the group contains a chain of this length. Not every group is a chain: in a star of four pieces,
    /// the outer three are connected only through the middle one, which can't be traced twice.
    /// </summary>
    bool HasChainInGroup(int length)
    {
        for (int cell = 0; cell < group.Length; cell++)
        {
            if (group[cell] != null && HasChainFrom(cell, length))
                return true;
        }

        return false;
    }

    bool HasChainFrom(int cell, int length)
    {
        if (length <= 1)
            return true;

        // Remove the piece from the group during the search, so that the chain can't return to it.
        var block = group[cell];
        group[cell] = null;

        bool found = false;
        int x = cell % BlockLineX, y = cell / BlockLineX;
        for (int px = Math.Max(x - 1, 0); px <= Math.Min(x + 1, BlockLineX - 1); px++)
        {
            for (int py = Math.Max(y - 1, 0); py <= Math.Min(y + 1, BlockLineY - 1); py++)
            {
                int next = px + py * BlockLineX;
                if (!found && group[next] != null)
                    found = HasChainFrom(next, length - 1);
            }
        }

        group[cell] = block;
        return found;
    }

    void UpdateHintAngles()
    {
        if (HintRotateSec > 0)
            hintAngles.Z = (hintAngles.Z + Clock.Delta * 360 / HintRotateSec) % 360;
        foreach (var block in MainBlock)
        {
            if (block.SpriteHint.Enabled)
                block.TransformHint.Angles = hintAngles;
        }
    }

    // Boards without a chain

    /// <summary>Changes some pieces to create a chain if the board has none.</summary>
    void EnsureChain()
    {
        if (TryFindChain())
            return;

        foreach (var block in MainBlock)
        {
            if (!block.IsIdol)
                continue;

            var region = GetRegion(block);
            if (region.Count >= m_block_erase_min && TryCreateChain(region[0]))
                return;
        }
    }

    /// <summary>Returns all idol pieces that are connected to the given one, directly or through others.</summary>
    List<PazzleBlock> GetRegion(PazzleBlock block)
    {
        var region = new List<PazzleBlock>();
        AddNeighborsToRegion(block, region);
        return region;
    }

    /// <summary>Adds the neighbors of a piece to the region, then their neighbors, and so on.</summary>
    void AddNeighborsToRegion(PazzleBlock block, List<PazzleBlock> region)
    {
        for (int dx = -1; dx <= 1; dx++)
        {
            for (int dy = -1; dy <= 1; dy++)
            {
                var neighbor = GetBlock(block.Px + dx, block.Py + dy);
                if (neighbor == null || !neighbor.IsIdol || region.Contains(neighbor))
                    continue;

                region.Add(neighbor);
                AddNeighborsToRegion(neighbor, region);
            }
        }
    }

    /// <summary>
    /// Creates a chain from a piece by changing its neighbors to match. Returns false if there aren't enough neighbors,
    /// but doesn't undo the changes.
    /// </summary>
    bool TryCreateChain(PazzleBlock first)
    {
        var type = first.Data.Type;
        int chara = first.Data.CharaType;
        var last = first;

        for (int length = 1; length < m_block_erase_min; length++)
        {
            var next = FindDifferentNeighbor(last, type, chara);
            // In a corner, there may be no piece left to change.
            if (next == null)
                return false;

            next.ChangeBlock(type, chara);
            PlayEffectErase(next);
            last = next;
        }

        return true;
    }

    PazzleBlock? FindDifferentNeighbor(PazzleBlock block, PazzleBlock.BlockType type, int chara)
    {
        for (int dx = -1; dx <= 1; dx++)
        {
            for (int dy = -1; dy <= 1; dy++)
            {
                var neighbor = GetBlock(block.Px + dx, block.Py + dy);
                if (neighbor != null && neighbor.IsIdol && !IsMatching(neighbor, type, chara))
                    return neighbor;
            }
        }

        return null;
    }
}
