using System.Numerics;

namespace Velmira;

/// <summary>Gaps close from above. A board without any chain gets one, and a player who waits is shown one.</summary>
public partial class PazzleBlockRoot
{
    /// <summary>Seconds between two rows that come in.</summary>
    public float BlockFallSec = 0.2f;

    /// <summary>Seconds without a touch until the hint shows.</summary>
    public float HintDispSec = 3;

    /// <summary>Seconds in which its mark turns once; with 0 it stands still.</summary>
    public float HintRotateSec = 4;

    /// <summary>Seconds until the hint shows; 0 while it is not wanted.</summary>
    public float hintSec;

    /// <summary>Gaps are to be closed.</summary>
    bool isRefillRequested;

    /// <summary>Rows that are still to come in.</summary>
    int rowsToDrop;

    float nextRowTime;
    Vector3 hintAngles;
    PazzleBlock[] column = [], droppedRow = [];

    /// <summary>The largest group that was found, by cell.</summary>
    PazzleBlock?[] largestGroup = [];

    /// <summary>Rows are still to come in.</summary>
    public bool IsBlockFall() => rowsToDrop > 0;

    void UpdateRefill()
    {
        if (isRefillRequested)
        {
            CloseGaps();
            touchLockTime = FallTouchInvalidSec;
            hintSec = HintDispSec;
            rowsToDrop = BlockLineY;
            nextRowTime = 0;
            isRefillRequested = false;
        }
        if (rowsToDrop < 1)
            return;
        nextRowTime -= Clock.Delta;
        if (nextRowTime > kx_ManageFps.TimeTolerance)
            return;
        int count = 0;
        while (count == 0 && rowsToDrop > 0)
            count = DropRow(--rowsToDrop);
        if (rowsToDrop >= 1)
        {
            nextRowTime += BlockFallSec;
            return;
        }
        if (telop != null && CanReplaceWithPresent(count) && telop.TakePresentBox() is { } box)
            PlacePresent(droppedRow, count, box, 0);
        if (!IsFever())
            EnsureChain();
        lottery.DisableBlockPattern();
    }

    /// <summary>Among the pieces that just came in. What the player is tracing already stays what it is.</summary>
    bool CanReplaceWithPresent(int count)
    {
        for (int i = 0; i < count; i++)
        {
            if (droppedRow[i].IsNormal && !droppedRow[i].Trace)
                return true;
        }
        return false;
    }

    /// <summary>Lets the new pieces of a row fall.</summary>
    int DropRow(int py)
    {
        int count = 0;
        foreach (var block in MainBlock)
        {
            if (block.IsActive || block.Py != py)
                continue;
            block.Self.Position = block.Self.Position with { Y = BlockFallY };
            block.SetActive(true);
            block.SetSpriteCharaItem(block.IsNormal, !block.IsNormal && block.OverrideObj == null);
            block.Gravity.Stop();
            block.StartGravityFall();
            block.StartFallAnim();
            droppedRow[count++] = block;
        }
        return count;
    }

    /// <summary>Gives every piece its new cell: erased ones come back at the top of their column as others.</summary>
    void CloseGaps()
    {
        foreach (var block in MainBlock)
        {
            if (block.IsActive)
                continue;
            block.Self.Position = GetWaitingPos(block.Px, block.Py);
            // A present or a note that still waits to come in is not lost.
            if (block.IsNormal)
                block.SetLotReserve(true);
        }
        for (int px = 0; px < BlockLineX; px++)
        {
            int count = 0;
            foreach (var block in MainBlock)
            {
                if (block.Px == px)
                    column[count++] = block;
            }
            SortColumn(count);
            for (int i = count - 1; i >= 0; i--)
            {
                var block = column[i];
                if (!block.IsActive)
                    continue;
                if (block.Data.Type != PazzleBlock.BlockType.PRESENT)
                    break;
                DropPresent(block);
            }
            SortColumn(count);
            for (int py = 0; py < count; py++)
                MoveToCell(column[py], px, py);
        }
    }

    void MoveToCell(PazzleBlock block, int px, int py)
    {
        if (block.ChangePosNum(px, py))
            block.Gravity.SetTargetY(GetCellY(py));
        block.StartGravityFall();
        block.LotReserve();
        if (block.IsNormal)
            AddHintCandidate(block.Data.Type, block.Data.CharaType);
    }

    /// <summary>Highest first. The few pieces are nearly in order.</summary>
    void SortColumn(int count)
    {
        for (int i = 1; i < count; i++)
        {
            for (int k = i; k > 0 && heightComparer.Compare(column[k - 1], column[k]) > 0; k--)
                kx_u.Swap(column, k - 1, k);
        }
    }

    /// <summary>A present at the bottom leaves the board; a spare piece shows how it falls out.</summary>
    void DropPresent(PazzleBlock block)
    {
        var spare = Array.Find(fallingPresents, static spare => !spare.IsActive);
        if (spare != null)
        {
            spare.SetActive(true);
            spare.Self.Position = block.Self.Position;
            spare.ChangeBlock(PazzleBlock.BlockType.PRESENT, (int)block.ItemBox.ItemType, 0);
            spare.SetItemBox(block.ItemBox);
            spare.ChangePosNum(block.Px, BlockLineY - 1);
            spare.Gravity.SetTargetY(GetCellY(BlockLineY - 1));
            spare.Gravity.StartFall();
        }
        block.ClearMdPresentFlag();
        block.SetOverrideObject(null);
        block.DisableTraceLine(true);
        block.SetActive(false);
        var wait = GetWaitingPos(block.Px, block.Py);
        // Higher than all that wait, so it comes in last.
        block.Self.Position = wait with { Y = wait.Y + BlockOutScreenPos.Y };
        block.SetLotReserve(true);
    }

    void UpdateFalling()
    {
        foreach (var block in MainBlock)
        {
            if (block.IsActive)
                block.UpdateGravity();
        }
        foreach (var spare in fallingPresents)
        {
            // One that lay at the very bottom has nowhere to fall.
            if (!spare.IsActive || (spare.Gravity.FallExec && !spare.UpdateGravityItemFall()))
                continue;
            items.GetPresentBlock(spare);
            PlayEffectErase(spare);
            spare.SetActive(false);
        }
    }

    /// <summary>Puts a present on one of the pieces.</summary>
    /// <param name="rowLimit">It must lie above this row; 0 is any row.</param>
    void PlacePresent(PazzleBlock[] candidates, int count, PazzleTelopBox box, int rowLimit)
    {
        int start = Rng.Range(0, count);
        for (int i = 0; i < count; i++)
        {
            var block = candidates[(start + i) % count];
            if (!block.IsNormal || block.Trace || (rowLimit > 0 && block.Py >= rowLimit) || (IsAutoErasePlay() && block.IsNextReserve()))
                continue;
            if (IsAutoErasePlay())
            {
                block.SetNextReserve(PazzleBlock.BlockType.PRESENT, (int)box.ItemType, true);
                kx_u.PRINT($"{block.Self.Name}:Change MD present={box.ItemType}");
            }
            else
            {
                block.ChangeBlock(PazzleBlock.BlockType.PRESENT, (int)box.ItemType, 0);
                PlayEffectErase(block);
                kx_u.PRINT($"{block.Self.Name}:Change present={box.ItemType}");
            }
            block.SetItemBox(box);
            return;
        }
    }

    // The hint

    public void OffHintGuide()
    {
        foreach (var block in MainBlock)
            block.SetHintGuide(false);
        hintSec = 0;
    }

    /// <summary>The chain that it shows may be none any more.</summary>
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
        if (hintSec <= kx_ManageFps.TimeTolerance)
        {
            hintSec = 0;
            GetHintBlockType(true);
        }
    }

    /// <summary>Looks for a chain of any character.</summary>
    /// <param name="sprite_on">Marks it.</param>
    /// <returns>Its colour; <see cref="PazzleBlock.BlockType.VALUE"/> when there is none.</returns>
    PazzleBlock.BlockType GetHintBlockType(bool sprite_on)
    {
        int start = kx_u.Rand(0, hintCandidates.Count - 1);
        for (int i = 0; i < hintCandidates.Count; i++)
        {
            var lot = hintCandidates[(start + i) % hintCandidates.Count];
            if (FindLargestGroup(lot.Type, lot.CharaType, m_block_erase_min) == 0)
                continue;
            foreach (var block in largestGroup)
            {
                if (block != null && sprite_on)
                    block.SetHintGuide(true);
            }
            return lot.Type;
        }
        return PazzleBlock.BlockType.VALUE;
    }

    /// <summary>Finds the largest group of a character through which a finger can trace a chain.</summary>
    /// <returns>Its size; 0 when there is none.</returns>
    int FindLargestGroup(PazzleBlock.BlockType type, int chara_type, int minLength)
    {
        int most = 0;
        Array.Clear(largestGroup);
        FindMatchingPieces(type, chara_type);
        for (int cell = 0; cell < matchingPieces.Length; cell++)
        {
            if (matchingPieces[cell] == null)
                continue;
            Array.Clear(group);
            int count = CollectGroup(cell);
            if (count < minLength || count <= most || !HasChain(minLength))
                continue;
            most = count;
            Array.Copy(group, largestGroup, group.Length);
        }
        return most;
    }

    /// <summary>Of four that hang together, three may all lie around the fourth: a finger visits only three of them.</summary>
    bool HasChain(int length)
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
        var block = group[cell];
        group[cell] = null;
        int x = cell % BlockLineX, y = cell / BlockLineX;
        bool found = false;
        for (int px = Math.Max(x - 1, 0); px <= Math.Min(x + 1, BlockLineX - 1); px++)
        {
            for (int py = Math.Max(y - 1, 0); py <= Math.Min(y + 1, BlockLineY - 1); py++)
                found = found || (group[px + py * BlockLineX] != null && HasChainFrom(px + py * BlockLineX, length - 1));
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

    // A board without a chain

    /// <summary>Changes some pieces when there is no chain at all.</summary>
    /// <returns>Whether it had to.</returns>
    bool EnsureChain()
    {
        if (GetHintBlockType(false) != PazzleBlock.BlockType.VALUE)
            return false;
        foreach (var block in MainBlock)
        {
            if (!block.IsNormal)
                continue;
            var region = GetRegion(block);
            if (region.Count < m_block_erase_min)
                continue;
            var lot = new PazzleBlockLotData(region[0].Data.CharaType, LotWeight);
            var next = region[0];
            for (int i = 1; i < m_block_erase_min && next != null; i++)
                next = ChangeNeighbor(next, lot);
            // In a corner it may have found no room.
            if (next != null)
                return true;
        }
        return false;
    }

    /// <summary>All idols that hang together with a piece, whoever they are.</summary>
    List<PazzleBlock> GetRegion(PazzleBlock block)
    {
        var list = new List<PazzleBlock>();
        AddRegion(block, list);
        return list;
    }

    void AddRegion(PazzleBlock block, List<PazzleBlock> region)
    {
        for (int dx = -1; dx <= 1; dx++)
        {
            for (int dy = -1; dy <= 1; dy++)
            {
                var near = GetBlock(block.Px + dx, block.Py + dy);
                if (near == null || !near.IsNormal || region.Contains(near))
                    continue;
                region.Add(near);
                AddRegion(near, region);
            }
        }
    }

    PazzleBlock? ChangeNeighbor(PazzleBlock block, PazzleBlockLotData lot)
    {
        for (int dx = -1; dx <= 1; dx++)
        {
            for (int dy = -1; dy <= 1; dy++)
            {
                var near = GetBlock(block.Px + dx, block.Py + dy);
                if (near == null || !near.IsNormal || (near.Data.Type == lot.Type && near.Data.CharaType == lot.CharaType))
                    continue;
                near.ChangeBlock(lot);
                PlayEffectErase(near);
                return near;
            }
        }
        return null;
    }
}
