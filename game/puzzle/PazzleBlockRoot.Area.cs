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
    int areaBonus;

    /// <summary>Pieces that the area held.</summary>
    int eraseBlockCnt;

    /// <summary>The note that the same skill made.</summary>
    int addSkillBomIdx = NoNote;

    int[] skillChgBlockArray = [];

    /// <summary>Erases an area as soon as no cut-in plays; nothing while another one waits.</summary>
    public void PlayAutoErase(AutoErasePattern pat, int p0, int p1)
    {
        if (IsAutoErasePlay())
            return;
        (m_auto_erase, m_auto_param_0, m_auto_param_1, areaBonus) = (pat, p0, p1, 0);
        OffHintGuide();
    }

    /// <summary>An area is about to be erased.</summary>
    public bool IsAutoErasePlay() => m_auto_erase != AutoErasePattern.VALUE;

    /// <summary>Shows what a skill added to the score. While its area waits to be erased, one number will tell both.</summary>
    public void ShowSkillScore(int score)
    {
        if (IsAutoErasePlay())
            areaBonus += score;
        else
            m_front.PlayScoreAdd("", score);
    }

    /// <returns>Whether the rest of the board waits in this frame.</returns>
    bool UpdateAutoErase()
    {
        if (!IsAutoErasePlay())
            return false;
        if (m_cutin.IsPlay())
            return true;
        eraseBlockCnt = 0;
        int score = EraseArea(m_auto_param_0, m_auto_param_1);
        if (addSkillBomIdx != NoNote)
            SetSkillNoteRank();
        if (score > 0)
        {
            ShowAreaScore(m_score.AddScore(score));
            m_effect.Play(PazzleEffect.EffectType.BURST_ALL);
            m_sound.PlaySe("BURST");
        }
        reqReborn = true;
        m_auto_erase = AutoErasePattern.VALUE;
        // An area without a single idol has no number of its own.
        if (areaBonus > 0)
            ShowSkillScore(areaBonus);
        return true;
    }

    int EraseArea(int p0, int p1)
    {
        switch (m_auto_erase)
        {
            case AutoErasePattern.ALL:
                EraseBlockAll(PazzleBlock.BlockType.BOMB, true, false);
                return 0;
            case AutoErasePattern.LINE_X:
                return EraseBlockLineX(p0, p1);
            case AutoErasePattern.LINE_Y:
                return EraseBlockLineY(p0, p1);
            case AutoErasePattern.CROSS:
                return EraseBlockLineX(Middle(BlockLineY, p0), p0) + EraseBlockLineY(Middle(BlockLineX, p1), p1);
            case AutoErasePattern.SQUARE:
                return EraseBlockSquare(p0, p1);
            default:
                return EraseBlockRandom(p0);
        }
    }

    /// <summary>Where so many rows or columns begin when they lie in the middle.</summary>
    static int Middle(int line, int count) => Math.Max(line / 2 - count / 2, 0);

    /// <summary>The note is worth as much as a chain of all that the skill erased.</summary>
    void SetSkillNoteRank()
    {
        if (addSkillBomIdx < m_list_bomb.Count)
        {
            int chain = Math.Max(eraseBlockCnt, BlockEraseBomb);
            m_list_bomb_trace_cnt[addSkillBomIdx] = chain;
            m_list_bomb[addSkillBomIdx].SetupBlockBomb(addSkillBomIdx, chain);
            BombCompleteStartAction();
        }
        addSkillBomIdx = NoNote;
    }

    void ShowAreaScore(int score)
    {
        m_tension_gauge.AddValue(PazzleData.TensionGaugeAdd, true);
        m_front.PlayCombo();
        m_front.PlayScoreAdd("", score + areaBonus);
        areaBonus = 0;
    }

    int EraseBlockLineX(int sy, int count) => EraseBlockRect(0, sy, BlockLineX, count);

    int EraseBlockLineY(int sx, int count) => EraseBlockRect(sx, 0, count, BlockLineY);

    int EraseBlockSquare(int cx, int cy) => EraseBlockRect(Middle(BlockLineX, cx), Middle(BlockLineY, cy), cx, cy);

    int EraseBlockRect(int px, int py, int width, int height)
    {
        int score = 0;
        for (int y = py; y < py + height; y++)
        {
            for (int x = px; x < px + width; x++)
                score += EraseBlockOfArea(GetBlock(x, y));
        }
        return score;
    }

    int EraseBlockRandom(int count)
    {
        int total = 0;
        for (; count > 0; count--)
        {
            int score = EraseBlockOfArea(GetBlock(kx_u.Rand(0, BlockLineX - 1), kx_u.Rand(0, BlockLineY - 1)));
            for (int i = 0; score == 0 && i < MainBlock.Length; i++)
                score = EraseBlockOfArea(MainBlock[i]);
            if (score == 0)
                break;
            total += score;
        }
        return total;
    }

    int EraseBlockOfArea(PazzleBlock? block)
    {
        int score = EraseBlockSpecify(out bool is_erase, block, PazzleBlock.BlockType.BOMB, -1, true, false);
        if (is_erase)
            eraseBlockCnt++;
        return score;
    }

    /// <summary>Erases every piece except presents and the stage drama's, also those that still wait to fall in.</summary>
    /// <inheritdoc cref="EraseBlockSpecify"/>
    void EraseBlockAll(PazzleBlock.BlockType type, bool ignore, bool charge)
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
                total += m_score.AddScore(1, data.Type, data.CharaType);
                m_score.AddMoney(1, data.Type);
                if (charge)
                    m_chara_deck.EraseBlockAddCharge(1, data.Type, IsFever());
            }
            EraseBlock(block, false);
        }
        if (notes > 0)
        {
            total += m_score.AddScore(notes, PazzleBlock.BlockType.BOMB, -1);
            m_score.AddMoney(notes, PazzleBlock.BlockType.BOMB);
        }
        if (total > 0)
            ShowAreaScore(total);
        m_effect.Play(PazzleEffect.EffectType.BURST_ALL);
        m_sound.PlaySe("BLOCK_BURST");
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
            m_chara_deck.EraseBlockAddCharge(1, kind, IsFever());
        m_score.AddMoney(1, kind);
        return m_score.GetScoreAdd(1, kind, chara);
    }

    // Changes

    /// <summary>Turns pieces into notes.</summary>
    /// <param name="is_add_skill">The same skill erases an area, whose size decides the note's rank.</param>
    public void ChangeBlockBomb(int count, bool is_add_skill)
    {
        for (; count > 0 && m_list_bomb.Count < BombBlockMax; count--)
        {
            addSkillBomIdx = is_add_skill ? m_list_bomb.Count : NoNote;
            ChangeBlockBombArray();
        }
    }

    void ChangeBlockBombArray()
    {
        int start = kx_u.Rand(0, MainBlock.Length - 1);
        for (int i = 0; i < MainBlock.Length; i++)
        {
            var block = MainBlock[(start + i) % MainBlock.Length];
            if (!block.IsNormal)
                continue;
            AddBomb(block, 0, BlockEraseBomb);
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
                skillChgBlockArray[count++] = i;
        }
        for (int i = 0; i < 100 && count > 0; i++)
            kx_u.Swap(skillChgBlockArray, Rng.Range(0, count), Rng.Range(0, count));
        var type = PazzleBlockLotData.GetBlockType(piece_id);
        for (int i = 0; i < Math.Min(cnt, count); i++)
            ChangeOrReserve(MainBlock[skillChgBlockArray[i]], type, piece_id);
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
            ChangeBlockCharaArray(array[next]);
            count--;
        }
    }

    void ChangeBlockCharaArray(int chara)
    {
        var type = PazzleBlockLotData.GetBlockType(chara);
        int start = kx_u.Rand(0, MainBlock.Length - 1);
        for (int i = 0; i < MainBlock.Length; i++)
        {
            var block = MainBlock[(start + i) % MainBlock.Length];
            if (block.IsNormal && ChangeOrReserve(block, type, chara))
                return;
        }
    }

    /// <summary>While an area waits to be erased the change waits for the refill, so that it is not erased with it.</summary>
    /// <returns>False for a piece that has a change waiting already.</returns>
    bool ChangeOrReserve(PazzleBlock block, PazzleBlock.BlockType type, int chara)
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
        KnowChara(type, chara);
        return true;
    }

    /// <summary>The hint looks only for characters that it knows.</summary>
    void KnowChara(PazzleBlock.BlockType type, int chara)
    {
        foreach (var lot in m_list_put)
        {
            if (lot.CharaType == chara)
                return;
        }
        m_list_put.Add(new PazzleBlockLotData(chara, LotWeight) { Type = type });
    }

    public void ChangeBlockPresent(int count)
    {
        for (; count > 0; count--)
            ChangeBlockPresentArray(MainBlock, MainBlock.Length, m_telop.TakeSkillPresent(), 2);
    }

    public void ChangeBlockItem(PazzleItem.ItemType type, int count)
    {
        if (type > PazzleItem.ItemType.COIN)
            return;
        for (count = Math.Clamp(count, 1, BlockLineX * BlockLineY / 2); count > 0; count--)
            ChangeBlockPresentArray(MainBlock, MainBlock.Length, new PazzleTelopBox(type, 0), BlockLineY - 1);
    }
}
