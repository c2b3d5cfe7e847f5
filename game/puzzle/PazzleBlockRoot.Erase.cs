namespace Velmira;

/// <summary>Erases chains and single pieces.</summary>
public partial class PazzleBlockRoot
{
    // Ranks returned by GetBombChangeRank.
    const int GoldRank = 2, RainbowRank = 3;

    /// <summary>Number of the character whose voice is used for characters without their own.</summary>
    const int FallbackVoice = 1002;

    /// <summary>Minimum length of a chain.</summary>
    public int m_block_erase_min = 2;

    /// <summary>Minimum length of a chain that creates a note.</summary>
    public int BlockEraseBomb = 5;

    /// <summary>
    /// Number of pieces that a chain needs in addition to <see cref="BlockEraseBomb"/> to create a plain, silver, gold
    /// or rainbow note.
    /// </summary>
    public int[] BombChgTraceAddCnt = [];

    /// <summary>Number of erased pieces per character.</summary>
    public ErasePieceT[] ErasePiece = [.. Enumerable.Range(0, ERASE_PIECE_CNT).Select(static _ => new ErasePieceT())];

    // Totals for this stage: erased pieces, and gold and rainbow notes created by chains.
    public int ErasePieceCnt, BornBombGoldCnt, BornBombRainbowCnt;

    /// <summary>Minimum chain length set by a skill, or 0 if no such skill is in effect.</summary>
    int skillMinChainLength;

    float shortChainTimeLeft;
    Action? shortChainEndCallback;

    /// <summary>Number of upcoming chains that also erase the idols next to them. Set by a skill.</summary>
    int wideChainsLeft;

    Action? girthEndCallback;

    /// <summary>Reused buffer for the chain that is being erased.</summary>
    PazzleBlock[] chain = [];

    public int BlockEraseMin => m_block_erase_min;

    public void ChangeEraseMin(int val) => m_block_erase_min = Math.Max(val, 1);

    /// <summary>Returns the minimum length of a chain, including skill effects.</summary>
    public int GetBlockEraseMin() => skillMinChainLength >= 1 ? skillMinChainLength : m_block_erase_min;

    /// <summary>Changes the minimum chain length for <paramref name="sec"/> seconds.</summary>
    public void SetBlockEraseMin(int min, float sec, Action? func)
    {
        // Each use of a skill has its own callback, which its main and additional effects share. If this is another
        // use, report that the previous one has ended.
        bool isNewSkillUse = shortChainEndCallback != func;
        if (isNewSkillUse)
            shortChainEndCallback?.Invoke();

        skillMinChainLength = min;
        shortChainTimeLeft = sec;
        shortChainEndCallback = func;
    }

    /// <summary>Lets the given number of upcoming chains also erase all idols next to them.</summary>
    public void SetGirthCnt(int cnt, Action? func)
    {
        // Each use of a skill has its own callback, which its main and additional effects share. If this is another
        // use, report that the previous one has ended.
        bool isNewSkillUse = girthEndCallback != func;
        if (isNewSkillUse)
            girthEndCallback?.Invoke();

        wideChainsLeft = cnt;
        girthEndCallback = func;
    }

    /// <summary>
    /// Returns the rank of the note that a chain creates: 0 for plain, 1 for silver, 2 for gold, 3 for rainbow. Returns
    /// −1 if the chain is too short for a note.
    /// </summary>
    public int GetBombChangeRank(int trace_cnt)
    {
        int rank = BombChgTraceAddCnt.Length - 1;
        while (rank >= 0 && trace_cnt < BlockEraseBomb + BombChgTraceAddCnt[rank])
            rank--;
        return rank;
    }

    void UpdateShortChainSkill()
    {
        if (shortChainTimeLeft <= 0 || !time.IsRunning)
            return;

        shortChainTimeLeft -= Clock.Delta;
        if (shortChainTimeLeft > kx_ManageFps.TimeTolerance)
            return;

        skillMinChainLength = 0;
        shortChainTimeLeft = 0;
        Once.Run(ref shortChainEndCallback);
    }

    /// <summary>Erases the traced pieces and adds the score for them.</summary>
    void EraseTracedChain()
    {
        int length = CollectChain();

        // A traced piece whose type has changed is no longer part of the chain, so the chain may be too short now.
        // If the player has traced a changed piece again, the chain may also contain two types.
        if (length < GetBlockEraseMin() || !HasSingleType(length))
        {
            CancelChain(length);
            return;
        }

        bool hasSkillNeighbors = wideChainsLeft >= 1;
        if (hasSkillNeighbors)
        {
            length = AppendAllNeighbors(length);
            ConsumeWideChain();
        }

        var type = chain[0].Data.Type;
        int chara = chain[0].Data.CharaType;
        PlayEraseVoice(length, type, chara);

        int score = stageScore.AddScore(length, type, chara);
        stageScore.AddMoney(length, type);
        deck.EraseBlockAddCharge(length, type, is_fever: false);

        // Missions don't count notes from chains that a skill has widened.
        EraseChain(length, isNoteCounted: !hasSkillNeighbors);
        isRefillRequested = true;

        if (score != 0)
        {
            var position = GetPosition(lastTraced!);
            tensionGauge.AddValue(PazzleData.TensionGaugeAdd, combo_check: true);
            frontPanel.PlayCombo(position);
            frontPanel.PlayScoreAdd(head: "", score, position);
        }

        sound.PlaySe(tensionGauge.Combo > 1 ? "COMBO" : "BLOCK_ERASE");
    }

    /// <summary>Fills <see cref="chain"/> with the traced pieces. Returns their number.</summary>
    int CollectChain()
    {
        int length = 0;
        foreach (var block in MainBlock)
        {
            if (block.IsActive && block.Trace)
                chain[length++] = block;
        }

        return length;
    }

    /// <summary>Cancels the trace without erasing any pieces. Adds the score for a failed trace.</summary>
    void CancelChain(int length)
    {
        for (int i = 0; i < length; i++)
            chain[i].TraceOff();
        int score = stageScore.AddScoreFail();
        frontPanel.PlayScoreAdd(head: "Miss ", score);
    }

    bool HasSingleType(int length)
    {
        for (int i = 1; i < length; i++)
        {
            if (chain[i].Data.Type != chain[0].Data.Type)
                return false;
        }

        return true;
    }

    /// <summary>Adds all adjacent idols to the chain, regardless of their character. Returns the new length.</summary>
    int AppendAllNeighbors(int length)
    {
        int newLength = length;
        for (int i = 0; i < length; i++)
            newLength = AppendNeighbors(chain[i], newLength);
        return newLength;
    }

    int AppendNeighbors(PazzleBlock block, int length)
    {
        for (int dx = -1; dx <= 1; dx++)
        {
            for (int dy = -1; dy <= 1; dy++)
            {
                var neighbor = GetBlock(block.Px + dx, block.Py + dy);
                if (neighbor != null && neighbor.IsIdol && Array.IndexOf(chain, neighbor, 0, length) < 0)
                    chain[length++] = neighbor;
            }
        }

        return length;
    }

    /// <summary>
    /// Counts down the chains that also erase adjacent idols. Ends the skill's effect when none are left.
    /// </summary>
    void ConsumeWideChain()
    {
        wideChainsLeft--;
        if (wideChainsLeft == 0)
            Once.Run(ref girthEndCallback);
    }

    /// <summary>Erases the chain. If it is long enough, the piece that was traced last becomes a note.</summary>
    /// <param name="isNoteCounted">Whether the new note counts toward missions.</param>
    void EraseChain(int length, bool isNoteCounted)
    {
        bool createsNote = length >= BlockEraseBomb && notes.Count < BombBlockMax;

        for (int i = 0; i < length; i++)
        {
            var block = chain[i];
            bool becomesNote = createsNote && block == lastTraced;
            if (becomesNote)
            {
                CountErasedPiece(block);
                AddNote(block, length);
                if (isNoteCounted)
                    CountNote(GetBombChangeRank(length));
            }
            else
            {
                EraseBlock(block);
            }
        }
    }

    /// <summary>Removes an idol from the board until the next refill.</summary>
    void EraseBlock(PazzleBlock block)
    {
        CountErasedPiece(block);
        PlayEffectErase(block);
        block.SetOverrideObject(null);
        block.DisableTraceLine(from_clear: true);
        block.SetActive(false);
    }

    /// <summary>Removes a note or the stage-drama piece from the board until the next refill.</summary>
    void EraseSpecialPiece(PazzleBlock block)
    {
        PlayEffectErase(block);
        block.ClearMdPresentFlag();
        // Refills only replace idols, so turn the piece into one.
        block.ChangeBlock(piecePicker.LotBlock());
        block.SetActive(false);
    }

    void CountErasedPiece(PazzleBlock block)
    {
        ErasePieceCnt++;

        int chara = block.Data.CharaType;
        foreach (var entry in ErasePiece)
        {
            // Entries are filled in order, so reaching an unused one means that the character has no entry yet.
            bool isUnused = entry.CharaType == 0;
            if (isUnused || entry.CharaType == chara)
            {
                entry.CharaType = chara;
                entry.Cnt++;
                return;
            }
        }
    }

    void CountNote(int rank)
    {
        if (rank == GoldRank)
            BornBombGoldCnt++;
        else if (rank == RainbowRank)
            BornBombRainbowCnt++;
    }

    void PlayEraseVoice(int count, PazzleBlock.BlockType type, int chara_type)
    {
        const int MinVoicedLength = 3, MaxVoicedLength = 6;
        bool isIdol = type <= PazzleBlock.BlockType.NOUGHT;
        if (!isIdol)
            return;

        int voice = CharacterPiece.Instance.HasPieceCharaName(chara_type) ? chara_type : FallbackVoice;
        sound.PlayVoice($"VO_ERASE_{Math.Clamp(count, MinVoicedLength, MaxVoicedLength)}_{voice}");
    }
}
