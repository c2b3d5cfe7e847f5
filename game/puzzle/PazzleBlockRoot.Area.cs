using System.Diagnostics.CodeAnalysis;

namespace Velmira;

/// <summary>Skills that erase an area of the board or change its pieces.</summary>
public partial class PazzleBlockRoot
{
    public enum AutoErasePattern
    {
        ALL, LINE_X, LINE_Y, CROSS, SQUARE, RANDOM, VALUE,
    }

    const AutoErasePattern NoPattern = AutoErasePattern.VALUE;

    /// <summary>The area waiting to be erased, or <see cref="NoPattern"/>.</summary>
    public AutoErasePattern m_auto_erase = NoPattern;

    /// <summary>
    /// Parameters of the area, which depend on the pattern. LINE_X: first row, number of rows. LINE_Y: first column,
    /// number of columns. CROSS: number of rows, number of columns. SQUARE: width, height. RANDOM: number of pieces.
    /// </summary>
    public int m_auto_param_0, m_auto_param_1;

    /// <summary>Score added by a skill but not shown yet. It is shown together with the score for the area.</summary>
    int pendingSkillScore;

    int piecesErasedInArea;

    /// <summary>
    /// Index of the current skill's note, or null. The more pieces the skill erases, the higher the note's rank.
    /// </summary>
    int? skillNoteIndex;

    /// <summary>
    /// Erases an area as soon as no cut-in is playing. Does nothing if another area is already waiting to be erased.
    /// </summary>
    public void PlayAutoErase(AutoErasePattern pat, int p0 = 0, int p1 = 0)
    {
        if (IsAutoErasePlay())
            return;

        m_auto_erase = pat;
        m_auto_param_0 = p0;
        m_auto_param_1 = p1;
        pendingSkillScore = 0;
        OffHintGuide();
    }

    /// <summary>Whether an area is waiting to be erased.</summary>
    public bool IsAutoErasePlay() => m_auto_erase != NoPattern;

    /// <summary>
    /// Shows the score added by a skill. If the skill also erases an area, both scores are shown as one number.
    /// </summary>
    public void ShowSkillScore(int score)
    {
        if (IsAutoErasePlay())
            pendingSkillScore += score;
        else
            frontPanel.PlayScoreAdd(head: "", score);
    }

    /// <summary>
    /// Erases the area that a skill has selected, but not during a cut-in. Returns false if no area is selected.
    /// </summary>
    bool UpdateAutoErase()
    {
        if (!IsAutoErasePlay())
            return false;
        if (!cutin.IsPlay())
            EraseWaitingArea();
        return true;
    }

    void EraseWaitingArea()
    {
        piecesErasedInArea = 0;
        if (m_auto_erase == AutoErasePattern.ALL)
            EraseAll();
        else
            ErasePartOfBoard();
        UpgradeSkillNote();

        // ShowAreaScore also shows the skill's own score, but it is only called if idols were erased.
        if (pendingSkillScore > 0)
        {
            frontPanel.PlayScoreAdd(head: "", pendingSkillScore);
            pendingSkillScore = 0;
        }

        m_auto_erase = NoPattern;
        isRefillRequested = true;
    }

    /// <summary>Erases the area that a skill has selected and adds the score for it.</summary>
    void ErasePartOfBoard()
    {
        int score = m_auto_erase switch
        {
            AutoErasePattern.LINE_X => EraseRows(first: m_auto_param_0, count: m_auto_param_1),
            AutoErasePattern.LINE_Y => EraseColumns(first: m_auto_param_0, count: m_auto_param_1),
            AutoErasePattern.CROSS => EraseCross(rows: m_auto_param_0, columns: m_auto_param_1),
            AutoErasePattern.SQUARE => EraseCenter(width: m_auto_param_0, height: m_auto_param_1),
            _ => EraseRandom(count: m_auto_param_0),
        };

        bool isAreaEmpty = score <= 0;
        if (isAreaEmpty)
            return;

        int added = stageScore.AddScore(score);
        ShowAreaScore(added);
        effects.Play(PazzleEffect.EffectType.BURST_ALL);
        sound.PlaySe("BURST");
    }

    /// <summary>Returns the first row or column of an area that is centered on the board.</summary>
    internal static int GetCenteredStart(int boardSize, int areaSize) => Math.Max(boardSize / 2 - areaSize / 2, 0);

    /// <summary>Ranks the skill's note as if all pieces erased in the area had formed a single chain.</summary>
    void UpgradeSkillNote()
    {
        if (skillNoteIndex is not { } index)
            return;

        skillNoteIndex = null;
        if (index >= notes.Count)
            return;

        int chainLength = Math.Max(piecesErasedInArea, BlockEraseBomb);
        noteChainLengths[index] = chainLength;
        notes[index].SetupBlockBomb(index, chainLength);

        // The fever depends on the ranks of the notes, so prepare it again.
        if (CanStartFever)
            PrepareFever();
    }

    /// <summary>Raises the tension for an erased area and shows the combo and the score.</summary>
    void ShowAreaScore(int score)
    {
        tensionGauge.AddValue(PazzleData.TensionGaugeAdd, combo_check: true);
        frontPanel.PlayCombo();
        frontPanel.PlayScoreAdd(head: "", score + pendingSkillScore);
        pendingSkillScore = 0;
    }

    int EraseRows(int first, int count) => EraseRect(px: 0, py: first, width: BlockLineX, height: count);

    int EraseColumns(int first, int count) => EraseRect(px: first, py: 0, width: count, height: BlockLineY);

    int EraseCross(int rows, int columns)
    {
        int rowScore = EraseRows(GetCenteredStart(BlockLineY, rows), rows);
        int columnScore = EraseColumns(GetCenteredStart(BlockLineX, columns), columns);
        return rowScore + columnScore;
    }

    int EraseCenter(int width, int height) =>
        EraseRect(GetCenteredStart(BlockLineX, width), GetCenteredStart(BlockLineY, height), width, height);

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
        int score = 0;
        for (int i = 0; i < count; i++)
        {
            int px = kx_u.Rand(0, BlockLineX - 1);
            int py = kx_u.Rand(0, BlockLineY - 1);
            var block = GetBlock(px, py);

            // If this piece has already been erased, use the first one that hasn't.
            if (!CanErase(block))
                block = Array.Find(MainBlock, CanErase);
            if (block == null)
                break;

            score += EraseInArea(block);
        }

        return score;
    }

    int EraseInArea(PazzleBlock? block)
    {
        if (!CanErase(block))
            return 0;
        piecesErasedInArea++;
        return EraseAndGetScore(block, charge: false);
    }

    /// <summary>Erases all idols, including those that are still waiting above the board.</summary>
    void EraseAll()
    {
        int score = 0;
        foreach (var block in MainBlock)
        {
            if (!block.IsIdol)
                continue;

            int blockScore = EraseAndGetScore(block, charge: false);
            score += stageScore.AddScore(blockScore);
        }

        if (score > 0)
            ShowAreaScore(score);

        effects.Play(PazzleEffect.EffectType.BURST_ALL);
        sound.PlaySe("BLOCK_BURST");
    }

    /// <summary>Returns whether skills and notes can erase a piece. They only erase idols on the board.</summary>
    static bool CanErase([NotNullWhen(true)] PazzleBlock? block) => block is { IsActive: true, IsIdol: true };

    /// <summary>Erases an idol and adds its coins. Returns its score, which the caller must add to the total.</summary>
    /// <param name="charge">Whether the piece charges the team's skills.</param>
    int EraseAndGetScore(PazzleBlock block, bool charge)
    {
        EraseBlock(block);
        if (charge)
            deck.EraseBlockAddCharge(cnt: 1, block.Data.Type, IsFever());
        stageScore.AddMoney(erase_count: 1, block.Data.Type);
        return stageScore.GetScoreAdd(erase_count: 1, block.Data.Type, block.Data.CharaType);
    }

    // Changing pieces

    /// <summary>Turns random idols into notes.</summary>
    /// <param name="is_add_skill">
    /// Whether the skill also erases an area. The last note's rank then depends on the number of erased pieces.
    /// </param>
    public void ChangeBlockBomb(int count, bool is_add_skill)
    {
        for (int i = 0; i < count && notes.Count < BombBlockMax; i++)
        {
            var block = FindRandom(MainBlock, static block => block.IsIdol);
            if (block == null)
                continue;

            AddNote(block, BlockEraseBomb);
            skillNoteIndex = is_add_skill ? notes.Count - 1 : null;
            PlayEffectErase(block);
        }
    }

    /// <summary>Changes up to <paramref name="cnt"/> random idols into pieces of the given character.</summary>
    public void ChangeBlockPiece(int cnt, int piece_id)
    {
        var idols = Array.FindAll(MainBlock, static block => block.IsIdol);
        Shuffle(idols);

        foreach (var block in idols.Take(cnt))
        {
            if (CanChange(block))
                Change(block, piece_id);
        }

        RestartHint();
    }

    /// <summary>Shuffles the pieces by swapping random pairs.</summary>
    static void Shuffle(PazzleBlock[] blocks)
    {
        // Enough to move almost every piece of a full board.
        const int SwapCount = 100;
        if (blocks.Length == 0)
            return;

        for (int i = 0; i < SwapCount; i++)
            kx_u.Swap(blocks, Rng.Range(0, blocks.Length), Rng.Range(0, blocks.Length));
    }

    /// <summary>Turns random idols into pieces of the given characters, using each character in turn.</summary>
    /// <param name="array">The characters, followed by zeros.</param>
    public void ChangeBlockChara(int[]? array, int count)
    {
        if (array is null or [] or [0, ..])
            return;

        int[] characters = Array.FindAll(array, static chara => chara != 0);
        for (int i = 0; i < count; i++)
        {
            if (FindRandom(MainBlock, CanChange) is { } block)
                Change(block, characters[i % characters.Length]);
        }
    }

    /// <summary>Turns random idols in the top rows into presents.</summary>
    public void ChangeBlockPresent(int count)
    {
        const int TopRows = 2;
        for (int i = 0; i < count; i++)
        {
            var present = telop.TakeSkillPresent();
            PlacePresent(MainBlock, present, TopRows);
        }
    }

    /// <summary>Turns random idols above the bottom row into presents that contain an item.</summary>
    public void ChangeBlockItem(PazzleItem.ItemType type, int count)
    {
        bool takesEffectInStage = type <= PazzleItem.ItemType.COIN;
        if (!takesEffectInStage)
            return;

        int rowsAboveBottom = Math.Max(BlockLineY - 1, 1);
        int itemCount = Math.Clamp(count, 1, BlockLineX * BlockLineY / 2);
        for (int i = 0; i < itemCount; i++)
            PlacePresent(MainBlock, new PazzleTelopBox(type, num: 0), rowsAboveBottom);
    }

    /// <summary>
    /// Returns whether a skill can change a piece. While an area is waiting to be erased, a piece can only be changed
    /// once.
    /// </summary>
    bool CanChange(PazzleBlock block)
    {
        bool isChangeScheduled = IsAutoErasePlay() && block.IsNextReserve();
        return block.IsIdol && !isChangeScheduled;
    }

    /// <summary>Turns a piece into a piece of the given character.</summary>
    void Change(PazzleBlock block, int chara)
    {
        var type = PazzleBlockLotData.GetBlockType(chara);
        if (IsAutoErasePlay())
        {
            // The skill is about to erase the board, including this piece, so schedule the change for the refill.
            block.SetNextReserve(type, chara, md_present: false);
        }
        else
        {
            block.ChangeBlock(type, chara);
            PlayEffectErase(block);
        }

        AddHintCandidate(type, chara);
    }

    /// <summary>Turns a random idol in the top rows into a present.</summary>
    /// <param name="topRows">Number of rows to consider, from the top.</param>
    void PlacePresent(ReadOnlySpan<PazzleBlock> candidates, PazzleTelopBox present, int topRows)
    {
        var block = FindRandom(candidates, block => CanChange(block) && !block.Trace && block.Py < topRows);
        if (block == null)
            return;

        if (IsAutoErasePlay())
        {
            // A stage drama ("MD") is about to erase the board, so schedule its present for the refill.
            block.SetNextReserve(PazzleBlock.BlockType.PRESENT, (int)present.ItemType, md_present: true);
            kx_u.PRINT($"{block.Self.Name}:Change MD present={present.ItemType}");
        }
        else
        {
            block.ChangeBlock(PazzleBlock.BlockType.PRESENT, (int)present.ItemType);
            PlayEffectErase(block);
            kx_u.PRINT($"{block.Self.Name}:Change present={present.ItemType}");
        }

        block.SetItemBox(present);
    }

    /// <summary>Returns a random piece that matches the condition, or null if there is none.</summary>
    static PazzleBlock? FindRandom(ReadOnlySpan<PazzleBlock> blocks, Predicate<PazzleBlock> match)
    {
        int start = kx_u.Rand(0, blocks.Length - 1);
        for (int i = 0; i < blocks.Length; i++)
        {
            var block = blocks[(start + i) % blocks.Length];
            if (match(block))
                return block;
        }

        return null;
    }
}
