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
    bool reqReborn;

    /// <summary>Rows that are still to come in.</summary>
    int m_fall_line_y;

    float m_fall_sec;
    Vector3 hintRotate;
    PazzleBlock[] replaceBlockArray = [], updateBlockFallArray = [];

    /// <summary>The largest group that was found, by cell.</summary>
    PazzleBlock?[] sameBlockLinkOut = [];

    /// <summary>Rows are still to come in.</summary>
    public bool IsBlockFall() => m_fall_line_y > 0;

    void UpdateReborn()
    {
        if (reqReborn)
        {
            ReplaceBlock();
            touchInvalidSec = FallTouchInvalidSec;
            hintSec = HintDispSec;
            m_fall_line_y = BlockLineY;
            m_fall_sec = 0;
            reqReborn = false;
        }
        if (m_fall_line_y < 1)
            return;
        m_fall_sec -= Clock.Delta;
        if (m_fall_sec > kx_ManageFps.TimeTolerance)
            return;
        int count = 0;
        while (count == 0 && m_fall_line_y > 0)
            count = BringIn(--m_fall_line_y);
        if (m_fall_line_y >= 1)
        {
            m_fall_sec += BlockFallSec;
            return;
        }
        if (m_telop != null && HasPlaceForPresent(count) && m_telop.TakePresentBox() is { } box)
            ChangeBlockPresentArray(updateBlockFallArray, count, box, 0);
        if (!IsFever())
            CheckEraseBlock();
        m_lot.DisableBlockPattern();
    }

    /// <summary>Among the pieces that just came in. What the player is tracing already stays what it is.</summary>
    bool HasPlaceForPresent(int count)
    {
        for (int i = 0; i < count; i++)
        {
            if (updateBlockFallArray[i].IsNormal && !updateBlockFallArray[i].Trace)
                return true;
        }
        return false;
    }

    /// <summary>Lets the new pieces of a row fall.</summary>
    int BringIn(int py)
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
            updateBlockFallArray[count++] = block;
        }
        return count;
    }

    /// <summary>Gives every piece its new cell: erased ones come back at the top of their column as others.</summary>
    void ReplaceBlock()
    {
        foreach (var block in MainBlock)
        {
            if (block.IsActive)
                continue;
            block.Self.Position = GetBlockOutScreenPos(block.Px, block.Py);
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
                    replaceBlockArray[count++] = block;
            }
            SortColumn(count);
            for (int i = count - 1; i >= 0; i--)
            {
                var block = replaceBlockArray[i];
                if (!block.IsActive)
                    continue;
                if (block.Data.Type != PazzleBlock.BlockType.PRESENT)
                    break;
                DropPresent(block);
            }
            SortColumn(count);
            for (int py = 0; py < count; py++)
                MoveTo(replaceBlockArray[py], px, py);
        }
    }

    void MoveTo(PazzleBlock block, int px, int py)
    {
        if (block.ChangePosNum(px, py))
            block.Gravity.SetTargetY(GetBlockPosY(py));
        block.StartGravityFall();
        block.LotReserve();
        if (block.IsNormal)
            KnowChara(block.Data.Type, block.Data.CharaType);
    }

    /// <summary>Highest first. The few pieces are nearly in order.</summary>
    void SortColumn(int count)
    {
        for (int i = 1; i < count; i++)
        {
            for (int k = i; k > 0 && blockComp.Compare(replaceBlockArray[k - 1], replaceBlockArray[k]) > 0; k--)
                kx_u.Swap(replaceBlockArray, k - 1, k);
        }
    }

    /// <summary>A present at the bottom leaves the board; a spare piece shows how it falls out.</summary>
    void DropPresent(PazzleBlock block)
    {
        var spare = Array.Find(itemFallBlock, static spare => !spare.IsActive);
        if (spare != null)
        {
            spare.SetActive(true);
            spare.Self.Position = block.Self.Position;
            spare.ChangeBlock(PazzleBlock.BlockType.PRESENT, (int)block.ItemBox.ItemType, 0);
            spare.SetItemBox(block.ItemBox);
            spare.ChangePosNum(block.Px, BlockLineY - 1);
            spare.Gravity.SetTargetY(GetBlockPosY(BlockLineY - 1));
            spare.Gravity.StartFall();
        }
        block.ClearMdPresentFlag();
        block.SetOverrideObject(null);
        block.DisableTraceLine(true);
        block.SetActive(false);
        var wait = GetBlockOutScreenPos(block.Px, block.Py);
        // Higher than all that wait, so it comes in last.
        block.Self.Position = wait with { Y = wait.Y + BlockOutScreenPos.Y };
        block.SetLotReserve(true);
    }

    void UpdateGravityFall()
    {
        foreach (var block in MainBlock)
        {
            if (block.IsActive)
                block.UpdateGravity();
        }
        foreach (var spare in itemFallBlock)
        {
            // One that lay at the very bottom has nowhere to fall.
            if (!spare.IsActive || (spare.Gravity.FallExec && !spare.UpdateGravityItemFall()))
                continue;
            m_item.GetPresentBlock(spare);
            PlayEffectErase(spare);
            spare.SetActive(false);
        }
    }

    /// <summary>Puts a present on one of the pieces.</summary>
    /// <param name="py">It must lie above this row; 0 is any row.</param>
    void ChangeBlockPresentArray(PazzleBlock[] array, int array_size, PazzleTelopBox box, int py)
    {
        int start = Rng.Range(0, array_size);
        for (int i = 0; i < array_size; i++)
        {
            var block = array[(start + i) % array_size];
            if (!block.IsNormal || block.Trace || (py > 0 && block.Py >= py) || (IsAutoErasePlay() && block.IsNextReserve()))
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
        int start = kx_u.Rand(0, m_list_put.Count - 1);
        for (int i = 0; i < m_list_put.Count; i++)
        {
            var lot = m_list_put[(start + i) % m_list_put.Count];
            if (GetMaxSameBlockLink(lot.Type, lot.CharaType, m_block_erase_min) == 0)
                continue;
            foreach (var block in sameBlockLinkOut)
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
    int GetMaxSameBlockLink(PazzleBlock.BlockType type, int chara_type, int min_cnt)
    {
        int most = 0;
        Array.Clear(sameBlockLinkOut);
        FindAlike(type, chara_type);
        for (int cell = 0; cell < sameBlockBase.Length; cell++)
        {
            if (sameBlockBase[cell] == null)
                continue;
            Array.Clear(sameBlockLink);
            int count = ChkSameBlock(cell);
            if (count < min_cnt || count <= most || !HasChain(min_cnt))
                continue;
            most = count;
            Array.Copy(sameBlockLink, sameBlockLinkOut, sameBlockLink.Length);
        }
        return most;
    }

    /// <summary>Of four that hang together, three may all lie around the fourth: a finger visits only three of them.</summary>
    bool HasChain(int length)
    {
        for (int cell = 0; cell < sameBlockLink.Length; cell++)
        {
            if (sameBlockLink[cell] != null && HasChainFrom(cell, length))
                return true;
        }
        return false;
    }

    bool HasChainFrom(int cell, int length)
    {
        if (length <= 1)
            return true;
        var block = sameBlockLink[cell];
        sameBlockLink[cell] = null;
        int x = cell % BlockLineX, y = cell / BlockLineX;
        bool found = false;
        for (int px = Math.Max(x - 1, 0); px <= Math.Min(x + 1, BlockLineX - 1); px++)
        {
            for (int py = Math.Max(y - 1, 0); py <= Math.Min(y + 1, BlockLineY - 1); py++)
                found = found || (sameBlockLink[px + py * BlockLineX] != null && HasChainFrom(px + py * BlockLineX, length - 1));
        }
        sameBlockLink[cell] = block;
        return found;
    }

    void UpdateHintRotate()
    {
        if (HintRotateSec > 0)
            hintRotate.Z = (hintRotate.Z + Clock.Delta * 360 / HintRotateSec) % 360;
        foreach (var block in MainBlock)
        {
            if (block.SpriteHint.Enabled)
                block.TransformHint.Angles = hintRotate;
        }
    }

    // A board without a chain

    /// <summary>Changes some pieces when there is no chain at all.</summary>
    /// <returns>Whether it had to.</returns>
    bool CheckEraseBlock()
    {
        if (GetHintBlockType(false) != PazzleBlock.BlockType.VALUE)
            return false;
        foreach (var block in MainBlock)
        {
            if (!block.IsNormal)
                continue;
            var region = GetNormalBlockLine(block);
            if (region.Count < m_block_erase_min)
                continue;
            var lot = new PazzleBlockLotData(region[0].Data.CharaType, LotWeight);
            var next = region[0];
            for (int i = 1; i < m_block_erase_min && next != null; i++)
                next = ChangeNearBlock(next, lot);
            // In a corner it may have found no room.
            if (next != null)
                return true;
        }
        return false;
    }

    /// <summary>All idols that hang together with a piece, whoever they are.</summary>
    List<PazzleBlock> GetNormalBlockLine(PazzleBlock block)
    {
        var list = new List<PazzleBlock>();
        AddNormalBlockLine(block, list);
        return list;
    }

    void AddNormalBlockLine(PazzleBlock block, List<PazzleBlock> list)
    {
        for (int dx = -1; dx <= 1; dx++)
        {
            for (int dy = -1; dy <= 1; dy++)
            {
                var near = GetBlock(block.Px + dx, block.Py + dy);
                if (near == null || !near.IsNormal || list.Contains(near))
                    continue;
                list.Add(near);
                AddNormalBlockLine(near, list);
            }
        }
    }

    PazzleBlock? ChangeNearBlock(PazzleBlock block, PazzleBlockLotData lot)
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
