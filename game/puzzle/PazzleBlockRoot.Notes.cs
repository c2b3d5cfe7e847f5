namespace Velmira;

/// <summary>Notes and the fever to which a full set of them leads, and the stage-drama piece.</summary>
public partial class PazzleBlockRoot
{
    const int StageBgmFadeFrames = 30;

    /// <summary>By the rank of the note, while the set is full.</summary>
    static readonly string[] fullSetSprites = ["piece_Comp_Trance", "piece_Comp_Silver", "piece_Comp_Gold", "piece_ferrimo_comp_button"];

    static readonly string[] noteSounds = ["DO", "RE", "MI", "FA", "SO", "LA", "SI", "DO_H"];

    /// <summary>Seconds between two notes that go off.</summary>
    public float BombEraseSec = 0.4f;

    /// <summary>What pieces fall faster by in a fever.</summary>
    public float FeverGravityRate = 1.5f;

    public int FeverBgmFadeFrame = 210;

    /// <summary>Most notes on the board.</summary>
    public int BombBlockMax = 4;

    /// <summary>Length of a fever.</summary>
    public float m_fever_start_sec = 10;

    /// <summary>What the lengths of the four chains are worth in the fever.</summary>
    public float MasterDataBombScoreAddRate = 1;

    public int FeverCount;

    /// <summary>The notes on the board, and the chains that left them.</summary>
    readonly List<PazzleBlock> notes = new(InitialNoteCapacity);

    readonly List<int> noteChainLengths = new(InitialNoteCapacity);

    PazzleBlock? lastNote;

    /// <summary>Seconds until the next note goes off; 0 while none does.</summary>
    float nextNoteTime;

    bool isFeverPending;
    int noteScore;

    /// <summary>Seconds of fever left.</summary>
    float feverTimeLeft;

    /// <summary>Percent that a fever adds to the score.</summary>
    int feverScoreBonus;

    /// <summary>Where the stage's music goes on after the fever.</summary>
    float stageBgmTime;

    /// <summary>The stage-drama piece is wanted, or has been made.</summary>
    bool isDramaPieceRequested, isDramaPieceCreated;

    PazzleBlock? dramaPiece;

    public float FeverStartSec => m_fever_start_sec;

    static bool IsGlimtide => PazzleData.EnableGlimtide && PazzleData.SpattackCharaCnt > 0;

    public void SetFeverStartSec(float sec) => m_fever_start_sec = Math.Max(sec, 1);

    public bool IsFever() => feverTimeLeft > 0;

    public bool IsBombErase() => nextNoteTime > 0;

    void AddNote(PazzleBlock block, int trace_cnt, int chainLength)
    {
        block.ChangeBlock(PazzleBlock.BlockType.BOMB, notes.Count, trace_cnt);
        notes.Add(block);
        noteChainLengths.Add(chainLength);
        ShowFullSet();
    }

    /// <summary>With the last note all of them begin to shine.</summary>
    void ShowFullSet()
    {
        if (notes.Count < BombBlockMax)
            return;
        int rate = 0;
        for (int i = 0; i < notes.Count && i < BombPieceOverride.Length; i++)
        {
            int chain = noteChainLengths[i];
            BombPiecePicture[i].SpriteName = fullSetSprites[Math.Clamp(GetBombChangeRank(chain), 0, BombChgTraceAddCnt.Length - 1)];
            notes[i].SetOverrideObject(BombPieceOverride[i]);
            rate += chain - BlockEraseBomb;
        }
        feverScoreBonus = (int)(rate * MasterDataBombScoreAddRate);
    }

    /// <summary>A tap on any note sets off all of them.</summary>
    void TriggerNotes()
    {
        if (isTraceCleared || lastTraced != null || IsFever() || IsBombErase())
            return;
        nextNoteTime = BombEraseSec * 0.5f;
        noteScore = stageScore.GetScoreAdd(notes.Count, PazzleBlock.BlockType.BOMB, -1);
        isFeverPending = notes.Count >= BombBlockMax;
        if (isFeverPending)
        {
            infoPanel.PlayFeverAnim(true);
            deck.RootBg.SetActive(false);
            deck.RootBgFeverEarly.SetActive(true);
            cutin.OnBombScoreUp(feverScoreBonus);
        }
        OffHintGuide();
    }

    void UpdateNotes()
    {
        if (!IsBombErase())
            return;
        nextNoteTime -= Clock.Delta;
        if (nextNoteTime > kx_ManageFps.TimeTolerance)
            return;
        if (notes.Count > 0)
        {
            lastNote = notes[0];
            EraseNote(lastNote);
            notes.RemoveAt(0);
            noteChainLengths.RemoveAt(0);
            nextNoteTime = BombEraseSec;
            return;
        }
        if (isFeverPending)
            StartFever(true);
        if (noteScore != 0)
            frontPanel.PlayScoreAdd("", stageScore.AddScore(noteScore), GetPosition(lastNote!));
        nextNoteTime = 0;
        isRefillRequested = true;
    }

    /// <summary>A note takes the pieces beside it along, unless all of them lead to a fever.</summary>
    void EraseNote(PazzleBlock block)
    {
        if (block.Data.Type != PazzleBlock.BlockType.BOMB)
            return;
        if (!isFeverPending)
        {
            noteScore += EraseNeighbor(block, 0, 1) + EraseNeighbor(block, 0, -1) + EraseNeighbor(block, -1, 0) + EraseNeighbor(block, 1, 0);
            tensionGauge.AddValue(PazzleData.TensionGaugeAdd, true);
            frontPanel.PlayCombo(GetPosition(block));
        }
        int slot = block.Data.Bomb;
        EraseBlock(block, true);
        effects.Play(PazzleEffect.EffectType.BURST, block.Self.Position);
        sound.PlaySe(noteSounds[slot]);
        kx_u.PRINT($"block.Data.Bomb={slot}");
    }

    int EraseNeighbor(PazzleBlock block, int dx, int dy) =>
        EraseBlockSpecify(out _, GetBlock(block.Px + dx, block.Py + dy), PazzleBlock.BlockType.BOMB, -1, true, true);

    // Fever

    /// <param name="play_cutin">It comes from notes, not from a skill with a cut-in of its own.</param>
    public void StartFever(bool play_cutin)
    {
        feverTimeLeft = m_fever_start_sec;
        feverCombo.SetActive(true);
        tensionGauge.ResetEraseSec();
        MainCamera.Clear = IsGlimtide ? BufferClearColorGlimtide : BufferClearColorFever;
        background.SetFeverActive(true);
        deck.SetBgActive(true);
        SetDramaPieceEnabled(false);
        if (play_cutin)
        {
            cutin.Play(PazzleCutin.CutinType.EXCELLENT, 0, null, null);
            sound.PlaySe("FEVER_START");
            sound.PlayVoice(IsGlimtide && sound.GetVoiceIndex("VO_PAZ_BONUS_IN_EXT") >= 0 ? "VO_PAZ_BONUS_IN_EXT" : "VO_PAZ_BONUS_IN");
        }
        else
        {
            // With notes the house is on its feet before the fever begins.
            infoPanel.PlayFeverAnim(true);
        }
        stageBgmTime = sound.Bgm.Time;
        sound.PlayBgm(IsGlimtide && sound.GetBgmIndex("PAZ_FEVER_EXT") >= 0 ? "PAZ_FEVER_EXT" : "PAZ_FEVER", false, FeverBgmFadeFrame);
        PazzleBlockGravity.AccelRate = FeverGravityRate;
        FeverCount++;
    }

    void UpdateFever()
    {
        if (!IsFever() || cutin.IsPlay())
            return;
        cutin.OffBombScoreUp();
        feverTimeLeft -= Clock.Delta;
        if (feverTimeLeft <= kx_ManageFps.TimeTolerance)
            EndFever();
    }

    void EndFever()
    {
        feverTimeLeft = 0;
        MainCamera.Clear = BufferClearColorNormal;
        background.SetFeverActive(false);
        deck.SetBgActive(false);
        infoPanel.PlayFeverAnim(false);
        feverCombo.SetActive(false);
        SetDramaPieceEnabled(true);
        PazzleBlockGravity.AccelRate = 1;
        if (lastTraced != null)
            lastTraced.TraceOff();
        ClearTrace();
        hintSec = HintDispSec;
        EnsureChain();
        sound.PlayBgm(manager.BgmName, false, StageBgmFadeFrames);
        sound.Bgm.Time = stageBgmTime;
    }

    /// <summary>The tapped piece goes with all of its kind that hang together.</summary>
    void EraseBlockFever()
    {
        var head = lastTraced!;
        var (type, chara) = (head.Data.Type, head.Data.CharaType);
        int count = 0;
        int score = EraseBlockFever(head, ref count);
        PlayEraseVoice(count, type, chara);
        feverCombo.EntryBlock(head);
        score = stageScore.AddScore(score + (int)((long)score * feverScoreBonus / 100));
        frontPanel.PlayScoreAdd("", score, GetPosition(head));
        sound.PlaySe("BLOCK_ERASE");
        isRefillRequested = true;
    }

    int EraseBlockFever(PazzleBlock block, ref int count)
    {
        if (block.Data.Type == PazzleBlock.BlockType.BOMB)
            return 0;
        int total = 0;
        for (int dx = -1; dx <= 1; dx++)
        {
            for (int dy = -1; dy <= 1; dy++)
            {
                var near = GetBlock(block.Px + dx, block.Py + dy);
                int score = EraseBlockSpecify(out _, near, block.Data.Type, block.Data.CharaType, false, true);
                if (score == 0)
                    continue;
                count++;
                total += score + EraseBlockFever(near!, ref count);
            }
        }
        return total;
    }

    // The stage-drama piece

    /// <summary>Whether it is still to be asked for.</summary>
    public bool IsMdBornCheck() => !isDramaPieceCreated && !isDramaPieceRequested;

    public void ReqBlockMdBorn()
    {
        if (isDramaPieceCreated)
            return;
        isDramaPieceRequested = true;
        kx_u.PRINT("Req MD piece born");
    }

    void UpdateDramaPiece()
    {
        if (!isDramaPieceRequested || isDramaPieceCreated || lastTraced != null || IsTouchInvalid || IsFever())
            return;
        dramaPiece = CreateDramaPiece();
        if (dramaPiece == null)
            return;
        (isDramaPieceRequested, isDramaPieceCreated) = (false, true);
        kx_u.PRINT($"MD piece born={dramaPiece.Self.Name}");
    }

    PazzleBlock? CreateDramaPiece()
    {
        int start = Rng.Range(0, MainBlock.Length);
        for (int i = 0; i < MainBlock.Length; i++)
        {
            var block = MainBlock[(start + i) % MainBlock.Length];
            if (!block.IsActive || !block.IsNormal)
                continue;
            block.ChangeBlock(PazzleBlock.BlockType.MD, 0, 0);
            block.SetOverrideObject(MdOverride);
            return block;
        }
        return null;
    }

    /// <summary>Without light it can't be used.</summary>
    void SetDramaPieceEnabled(bool enabled)
    {
        if (dramaPiece == null || dramaPiece.OverrideObj == null)
            return;
        dramaPiece.OverrideObj.SetActive(enabled);
        dramaPiece.SetSpriteCharaItem(false, !enabled);
    }

    void UseDramaPiece(PazzleBlock block)
    {
        if (IsFever() || isTraceCleared || lastTraced != null || block != dramaPiece)
            return;
        EraseBlock(block, true);
        isRefillRequested = true;
        deck.PushMaking();
        dramaPiece = null;
    }
}
