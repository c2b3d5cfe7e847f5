namespace Velmira;

/// <summary>What skills do to the board. An area is erased only when the skill's cut-in is over.</summary>
public partial class PazzleBlockRoot
{
    public enum AutoErasePattern
    {
        ALL, LINE_X, LINE_Y, CROSS, SQUARE, RANDOM, VALUE,
    }

    const int LotWeight = 10;
    const int NoNote = -1;

    /// <summary>The area that waits to be erased; none is <see cref="AutoErasePattern.VALUE"/>.</summary>
    public AutoErasePattern m_auto_erase = AutoErasePattern.VALUE;

    /// <summary>Its measures; what they mean depends on the pattern.</summary>
    public int m_auto_param_0, m_auto_param_1;

    /// <summary>What the same skill has added to the score already.</summary>
    int pendingSkillScore;

    /// <summary>Pieces that the area held.</summary>
    int areaPieceCount;

    /// <summary>The note that the same skill made.</summary>
    int skillNoteIndex = NoNote;

    int[] changeCandidates = [];

    /// <summary>Erases an area as soon as no cut-in plays; nothing while another one waits.</summary>
    public void PlayAutoErase(AutoErasePattern pat, int p0, int p1)
    {
        if (IsAutoErasePlay())
            return;
        (m_auto_erase, m_auto_param_0, m_auto_param_1, pendingSkillScore) = (pat, p0, p1, 0);
        OffHintGuide();
    }

    /// <summary>An area is about to be erased.</summary>
    public bool IsAutoErasePlay() => m_auto_erase != AutoErasePattern.VALUE;

    /// <summary>Shows what a skill added to the score. While its area waits to be erased, one number will tell both.</summary>
    public void ShowSkillScore(int score)
    {
        if (IsAutoErasePlay())
            pendingSkillScore += score;
        else
            frontPanel.PlayScoreAdd("", score);
    }

    /// <returns>Whether the rest of the board waits in this frame.</returns>
    bool UpdateAutoErase()
    {
        if (!IsAutoErasePlay())
            return false;
        if (cutin.IsPlay())
            return true;
        areaPieceCount = 0;
        int score = EraseArea(m_auto_param_0, m_auto_param_1);
        if (skillNoteIndex != NoNote)
            UpdateSkillNoteRank();
        if (score > 0)
        {
            ShowAreaScore(stageScore.AddScore(score));
            effects.Play(PazzleEffect.EffectType.BURST_ALL);
            sound.PlaySe("BURST");
        }
        isRefillRequested = true;
        m_auto_erase = AutoErasePattern.VALUE;
        // An area without a single idol has no number of its own.
        if (pendingSkillScore > 0)
            ShowSkillScore(pendingSkillScore);
        return true;
    }

    int EraseArea(int p0, int p1)
    {
        switch (m_auto_erase)
        {
            case AutoErasePattern.ALL:
                EraseAll(PazzleBlock.BlockType.BOMB, true, false);
                return 0;
            case AutoErasePattern.LINE_X:
                return EraseRows(p0, p1);
            case AutoErasePattern.LINE_Y:
                return EraseColumns(p0, p1);
            case AutoErasePattern.CROSS:
                return EraseRows(GetCenteredStart(BlockLineY, p0), p0) + EraseColumns(GetCenteredStart(BlockLineX, p1), p1);
            case AutoErasePattern.SQUARE:
                return EraseCenter(p0, p1);
            default:
                return EraseRandom(p0);
        }
    }

    /// <summary>Where so many rows or columns begin when they lie in the middle.</summary>
    static int GetCenteredStart(int boardSize, int areaSize) => Math.Max(boardSize / 2 - areaSize / 2, 0);

    /// <summary>The note is worth as much as a chain of all that the skill erased.</summary>
    void UpdateSkillNoteRank()
    {
        if (skillNoteIndex < notes.Count)
        {
            int chain = Math.Max(areaPieceCount, BlockEraseBomb);
            noteChainLengths[skillNoteIndex] = chain;
            notes[skillNoteIndex].SetupBlockBomb(skillNoteIndex, chain);
            ShowFullSet();
        }
        skillNoteIndex = NoNote;
    }

    void ShowAreaScore(int score)
    {
        tensionGauge.AddValue(PazzleData.TensionGaugeAdd, true);
        frontPanel.PlayCombo();
        frontPanel.PlayScoreAdd("", score + pendingSkillScore);
        pendingSkillScore = 0;
    }

    int EraseRows(int first, int count) => EraseRect(0, first, BlockLineX, count);

    int EraseColumns(int first, int count) => EraseRect(first, 0, count, BlockLineY);

    int EraseCenter(int width, int height) => EraseRect(GetCenteredStart(BlockLineX, width), GetCenteredStart(BlockLineY, height), width, height);

    int EraseRect(int px, int py, int width, int height)
    {
        int score = 0;
        for (int y = py; y < py + height; y++)
        {
            for (int x = px; x < px + width; x++)
                score += EraseInArea(GetBlock(x, y));
        }
        return score;
    }

    int EraseRandom(int count)
    {
        int total = 0;
        for (; count > 0; count--)
        {
            int score = EraseInArea(GetBlock(kx_u.Rand(0, BlockLineX - 1), kx_u.Rand(0, BlockLineY - 1)));
            for (int i = 0; score == 0 && i < MainBlock.Length; i++)
                score = EraseInArea(MainBlock[i]);
            if (score == 0)
                break;
            total += score;
        }
        return total;
    }

    int EraseInArea(PazzleBlock? block)
    {
        int score = EraseBlockSpecify(out bool is_erase, block, PazzleBlock.BlockType.BOMB, -1, true, false);
        if (is_erase)
            areaPieceCount++;
        return score;
    }

    /// <summary>Erases every piece except presents and the stage drama's, also those that still wait to fall in.</summary>
    /// <inheritdoc cref="EraseBlockSpecify"/>
    void EraseAll(PazzleBlock.BlockType type, bool ignore, bool charge)
    {
        int total = 0, notes = 0;
        foreach (var block in MainBlock)
        {
            var data = block.Data;
            if (data.Type is PazzleBlock.BlockType.PRESENT or PazzleBlock.BlockType.MD || data.Type == type == ignore)
                continue;
            if (data.Type == PazzleBlock.BlockType.BOMB)
            {
                notes++;
            }
            else
            {
                total += stageScore.AddScore(1, data.Type, data.CharaType);
                stageScore.AddMoney(1, data.Type);
                if (charge)
                    deck.EraseBlockAddCharge(1, data.Type, IsFever());
            }
            EraseBlock(block, false);
        }
        if (notes > 0)
        {
            total += stageScore.AddScore(notes, PazzleBlock.BlockType.BOMB, -1);
            stageScore.AddMoney(notes, PazzleBlock.BlockType.BOMB);
        }
        if (total > 0)
            ShowAreaScore(total);
        effects.Play(PazzleEffect.EffectType.BURST_ALL);
        sound.PlaySe("BLOCK_BURST");
    }

    /// <summary>Erases a piece if it is of that kind.</summary>
    /// <param name="chara_type">Below 0 any character.</param>
    /// <param name="ignore">Erases what is not of that kind instead.</param>
    /// <param name="charge">It charges the idols.</param>
    /// <returns>Its score, which is still to be added.</returns>
    int EraseBlockSpecify(
        out bool is_erase, PazzleBlock? block, PazzleBlock.BlockType type, int chara_type, bool ignore, bool charge)
    {
        is_erase = false;
        if (block == null || !block.IsActive || block.Data.Type is PazzleBlock.BlockType.PRESENT or PazzleBlock.BlockType.MD)
            return 0;
        var (kind, chara) = (block.Data.Type, block.Data.CharaType);
        if (kind == type == ignore || (chara_type >= 0 && chara == chara_type == ignore))
            return 0;
        EraseBlock(block, false);
        is_erase = true;
        if (charge)
            deck.EraseBlockAddCharge(1, kind, IsFever());
        stageScore.AddMoney(1, kind);
        return stageScore.GetScoreAdd(1, kind, chara);
    }

    // Changes

    /// <summary>Turns pieces into notes.</summary>
    /// <param name="is_add_skill">The same skill erases an area, whose size decides the note's rank.</param>
    public void ChangeBlockBomb(int count, bool is_add_skill)
    {
        for (; count > 0 && notes.Count < BombBlockMax; count--)
        {
            skillNoteIndex = is_add_skill ? notes.Count : NoNote;
            CreateRandomNote();
        }
    }

    void CreateRandomNote()
    {
        int start = kx_u.Rand(0, MainBlock.Length - 1);
        for (int i = 0; i < MainBlock.Length; i++)
        {
            var block = MainBlock[(start + i) % MainBlock.Length];
            if (!block.IsNormal)
                continue;
            AddNote(block, 0, BlockEraseBomb);
            PlayEffectErase(block);
            return;
        }
    }

    /// <summary>Turns pieces into those of one character.</summary>
    public void ChangeBlockPiece(int cnt, int piece_id)
    {
        int count = 0;
        for (int i = 0; i < MainBlock.Length; i++)
        {
            if (MainBlock[i].IsNormal)
                changeCandidates[count++] = i;
        }
        for (int i = 0; i < 100 && count > 0; i++)
            kx_u.Swap(changeCandidates, Rng.Range(0, count), Rng.Range(0, count));
        var type = PazzleBlockLotData.GetBlockType(piece_id);
        for (int i = 0; i < Math.Min(cnt, count); i++)
            TryChange(MainBlock[changeCandidates[i]], type, piece_id);
        RestartHint();
    }

    /// <summary>Turns pieces into those of several characters, in turn. 0 is an empty place.</summary>
    public void ChangeBlockChara(int[]? array, int count)
    {
        if (array == null || array.Length == 0 || array[0] == 0)
            return;
        for (int next = 0; count > 0; next = (next + 1) % array.Length)
        {
            if (array[next] == 0)
                continue;
            ChangeRandomPiece(array[next]);
            count--;
        }
    }

    void ChangeRandomPiece(int chara)
    {
        var type = PazzleBlockLotData.GetBlockType(chara);
        int start = kx_u.Rand(0, MainBlock.Length - 1);
        for (int i = 0; i < MainBlock.Length; i++)
        {
            var block = MainBlock[(start + i) % MainBlock.Length];
            if (block.IsNormal && TryChange(block, type, chara))
                return;
        }
    }

    /// <summary>While an area waits to be erased the change waits for the refill, so that it is not erased with it.</summary>
    /// <returns>False for a piece that has a change waiting already.</returns>
    bool TryChange(PazzleBlock block, PazzleBlock.BlockType type, int chara)
    {
        if (!IsAutoErasePlay())
        {
            block.ChangeBlock(type, chara, 0);
            PlayEffectErase(block);
        }
        else if (!block.IsNextReserve())
        {
            block.SetNextReserve(type, chara, false);
        }
        else
        {
            return false;
        }
        AddHintCandidate(type, chara);
        return true;
    }

    /// <summary>The hint looks only for characters that it knows.</summary>
    void AddHintCandidate(PazzleBlock.BlockType type, int chara)
    {
        foreach (var lot in hintCandidates)
        {
            if (lot.CharaType == chara)
                return;
        }
        hintCandidates.Add(new PazzleBlockLotData(chara, LotWeight) { Type = type });
    }

    public void ChangeBlockPresent(int count)
    {
        for (; count > 0; count--)
            PlacePresent(MainBlock, MainBlock.Length, telop.TakeSkillPresent(), 2);
    }

    public void ChangeBlockItem(PazzleItem.ItemType type, int count)
    {
        if (type > PazzleItem.ItemType.COIN)
            return;
        for (count = Math.Clamp(count, 1, BlockLineX * BlockLineY / 2); count > 0; count--)
            PlacePresent(MainBlock, MainBlock.Length, new PazzleTelopBox(type, 0), BlockLineY - 1);
    }
}
