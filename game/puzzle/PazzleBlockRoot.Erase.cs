namespace Velmira;

/// <summary>Erasing a traced chain, and single pieces.</summary>
public partial class PazzleBlockRoot
{
    /// <summary>Speaks for characters without a voice.</summary>
    const int FallbackVoice = 1002;

    /// <summary>Shortest chain.</summary>
    public int m_block_erase_min = 2;

    /// <summary>Shortest chain that leaves a note.</summary>
    public int BlockEraseBomb = 5;

    /// <summary>How much longer a chain must be for a plain, silver, gold and rainbow note.</summary>
    public int[] BombChgTraceAddCnt = [];

    /// <summary>Erased idols by character.</summary>
    public ErasePieceT[] ErasePiece = [.. Enumerable.Range(0, ERASE_PIECE_CNT).Select(static _ => new ErasePieceT())];

    /// <summary>Erased idols, and the gold and rainbow notes that chains have left.</summary>
    public int ErasePieceCnt, BornBombGoldCnt, BornBombRainbowCnt;

    /// <summary>A shorter chain that counts for a while; 0 none.</summary>
    int skillEraseMin;

    float skillEraseMinTimeLeft;
    Action? skillEraseMinEndCallback;

    /// <summary>Chains that still take their neighbours with them.</summary>
    int girthChainsLeft;

    Action? girthEndCallback;
    PazzleBlock[] chain = [], neighbors = [];

    public int BlockEraseMin => m_block_erase_min;

    public void ChangeEraseMin(int val) => m_block_erase_min = Math.Max(val, 1);

    /// <summary>The shortest chain that counts now.</summary>
    public int GetBlockEraseMin() => skillEraseMin >= 1 ? skillEraseMin : m_block_erase_min;

    /// <summary>Lets shorter chains count for a while.</summary>
    public void SetBlockEraseMin(int min, float sec, Action? func)
    {
        if (skillEraseMinEndCallback != func)
            skillEraseMinEndCallback?.Invoke();
        (skillEraseMin, skillEraseMinTimeLeft, skillEraseMinEndCallback) = (min, sec, func);
    }

    /// <summary>Lets the next chains take all their neighbours with them.</summary>
    public void SetGirthCnt(int cnt, Action? func)
    {
        if (girthEndCallback != func)
            girthEndCallback?.Invoke();
        (girthChainsLeft, girthEndCallback) = (cnt, func);
    }

    /// <summary>The note that a chain leaves: 0 plain, 1 silver, 2 gold, 3 rainbow; −1 none.</summary>
    public int GetBombChangeRank(int trace_cnt)
    {
        int rank = BombChgTraceAddCnt.Length - 1;
        while (rank >= 0 && trace_cnt < BlockEraseBomb + BombChgTraceAddCnt[rank])
            rank--;
        return rank;
    }

    void UpdateSkillEraseMin()
    {
        if (skillEraseMinTimeLeft <= 0 || !time.IsBusy(false, true))
            return;
        skillEraseMinTimeLeft -= Clock.Delta;
        if (skillEraseMinTimeLeft > kx_ManageFps.TimeTolerance)
            return;
        skillEraseMin = 0;
        skillEraseMinTimeLeft = 0;
        Once.Run(ref skillEraseMinEndCallback);
    }

    /// <summary>Erases the trace.</summary>
    /// <returns>The score that was added.</returns>
    int EraseTrace()
    {
        int total = 0;
        PazzleBlock? last = null;
        for (var color = PazzleBlock.BlockType.LOVELY; color <= PazzleBlock.BlockType.NOUGHT; color++)
        {
            int count = 0;
            foreach (var block in MainBlock)
            {
                if (block.IsActive && block.Trace && block.Data.Type == color)
                    chain[count++] = block;
            }
            if (count < GetBlockEraseMin())
            {
                for (int i = 0; i < count; i++)
                    chain[i].TraceOff();
                continue;
            }
            bool girth = girthChainsLeft >= 1;
            if (girth)
                count = AppendNeighbors(count);
            var head = lastTraced!.Data;
            PlayEraseVoice(count, head.Type, head.CharaType);
            total += stageScore.AddScore(stageScore.GetScoreAdd(count, color, chain[0].Data.CharaType));
            stageScore.AddMoney(count, color);
            deck.EraseBlockAddCharge(count, color, false);
            EraseChain(chain, count, girth);
            last = chain[count - 1];
            isRefillRequested = true;
        }
        if (total != 0)
        {
            tensionGauge.AddValue(PazzleData.TensionGaugeAdd, true);
            var place = GetPosition(lastTraced ?? last!);
            frontPanel.PlayCombo(place);
            frontPanel.PlayScoreAdd("", total, place);
        }
        if (!isRefillRequested)
        {
            total = stageScore.AddScoreFail();
            frontPanel.PlayScoreAdd("Miss ", total);
            return total;
        }
        sound.PlaySe(tensionGauge.Combo > 1 ? "COMBO" : "BLOCK_ERASE");
        ClearTrace();
        return total;
    }

    /// <summary>Appends all neighbours to the chain.</summary>
    /// <returns>Its new length.</returns>
    int AppendNeighbors(int count)
    {
        int girth = FindNeighbors(chain, count);
        Array.Copy(neighbors, 0, chain, count, girth);
        if (--girthChainsLeft == 0)
            Once.Run(ref girthEndCallback);
        return count + girth;
    }

    /// <summary>Fills in the idols around a chain, whoever they are.</summary>
    int FindNeighbors(PazzleBlock[] array, int array_cnt)
    {
        int count = 0;
        for (int i = 0; i < array_cnt; i++)
            count = AddBlockListGirth(array[i], array, array_cnt, count);
        return count;
    }

    int AddBlockListGirth(PazzleBlock block, PazzleBlock[] trace_array, int trace_cnt, int add_cnt)
    {
        for (int dx = -1; dx <= 1; dx++)
        {
            for (int dy = -1; dy <= 1; dy++)
            {
                var near = GetBlock(block.Px + dx, block.Py + dy);
                if (near != null && near.IsNormal && Array.IndexOf(trace_array, near, 0, trace_cnt) < 0
                    && Array.IndexOf(neighbors, near, 0, add_cnt) < 0)
                    neighbors[add_cnt++] = near;
            }
        }
        return add_cnt;
    }

    /// <summary>Erases a chain. When it is long enough, its last piece becomes a note.</summary>
    /// <param name="use_girth">Neighbours made it longer, so its note is not the player's merit.</param>
    void EraseChain(PazzleBlock[] array, int array_cnt, bool use_girth)
    {
        for (int i = 0; i < array_cnt; i++)
        {
            var block = array[i];
            if (block != lastTraced || array_cnt < BlockEraseBomb || notes.Count >= BombBlockMax)
            {
                EraseBlock(block, false);
                continue;
            }
            int rank = GetBombChangeRank(array_cnt);
            if (!use_girth && rank == 2)
                BornBombGoldCnt++;
            else if (!use_girth && rank == 3)
                BornBombRainbowCnt++;
            CountErasedPiece(block);
            AddNote(block, array_cnt, array_cnt);
        }
    }

    /// <summary>Takes a piece off the board. The next refill brings it back as another one.</summary>
    /// <param name="eraly_lot">It becomes that other one at once.</param>
    void EraseBlock(PazzleBlock block, bool eraly_lot)
    {
        if (block.IsNormal)
            CountErasedPiece(block);
        PlayEffectErase(block);
        if (eraly_lot)
        {
            block.ClearMdPresentFlag();
            block.ChangeBlock(lottery.LotBlock(0, 0));
        }
        else
        {
            block.SetOverrideObject(null);
            block.DisableTraceLine(true);
        }
        block.SetActive(false);
    }

    void CountErasedPiece(PazzleBlock block)
    {
        ErasePieceCnt++;
        foreach (var piece in ErasePiece)
        {
            // Records are taken in order, so the first free one ends the search.
            if (piece.CharaType != 0 && piece.CharaType != block.Data.CharaType)
                continue;
            piece.CharaType = block.Data.CharaType;
            piece.Cnt++;
            return;
        }
    }

    void PlayEraseVoice(int count, PazzleBlock.BlockType type, int chara_type)
    {
        if (type <= PazzleBlock.BlockType.NOUGHT)
            sound.PlayVoice($"VO_ERASE_{Math.Clamp(count, 3, 6)}_{(CharacterPiece.Instance.HasPieceCharaName(chara_type) ? chara_type : FallbackVoice)}");
    }
}
