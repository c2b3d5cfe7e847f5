namespace Velmira;

/// <summary>
/// Musical notes, which are created by long chains. Tapping one bursts all of them. If the board contains the maximum
/// number of notes, a fever follows. During a fever, a single tap erases a whole group of pieces. This file also
/// contains the stage-drama piece.
/// </summary>
public partial class PazzleBlockRoot
{
    const int StageBgmFadeFrames = 30;

    /// <summary>Sprites for notes that can start a fever, by rank.</summary>
    static readonly string[] GlowingNoteSprites = ["piece_Comp_Trance", "piece_Comp_Silver", "piece_Comp_Gold", "piece_ferrimo_comp_button"];

    static readonly string[] NoteSounds = ["DO", "RE", "MI", "FA", "SO", "LA", "SI", "DO_H"];

    /// <summary>Delay between two bursting notes, in seconds.</summary>
    public float BombEraseSec = 0.4f;

    /// <summary>Multiplier for the acceleration of falling pieces during a fever.</summary>
    public float FeverGravityRate = 1.5f;

    public int FeverBgmFadeFrame = 210;

    /// <summary>Maximum number of notes on the board. With this many, tapping one starts a fever.</summary>
    public int BombBlockMax = 4;

    /// <summary>Duration of a fever, in seconds.</summary>
    public float m_fever_start_sec = 10;

    /// <summary>Multiplier for <see cref="feverScoreBonus"/>.</summary>
    public float MasterDataBombScoreAddRate = 1;

    public int FeverCount;

    readonly List<PazzleBlock> notes = new(InitialNoteCapacity);

    /// <summary>The lengths of the chains that created the notes.</summary>
    readonly List<int> noteChainLengths = new(InitialNoteCapacity);

    PazzleBlock? lastBurstNote;

    /// <summary>Time until the next note bursts, in seconds. 0 if no notes are bursting.</summary>
    float timeUntilNextNote;

    /// <summary>Whether a fever starts when the last note has burst.</summary>
    bool isFeverPending;

    /// <summary>Total score for the notes that are bursting.</summary>
    int noteScore;

    /// <summary>Time until the fever ends, in seconds. 0 if there is no fever.</summary>
    float feverTimeLeft;

    /// <summary>
    /// Score bonus during the fever, in percent. The longer the chains that created the notes, the higher the bonus.
    /// </summary>
    int feverScoreBonus;

    /// <summary>Playback position at which the stage's music resumes after the fever, in seconds.</summary>
    float stageBgmTime;

    bool isDramaPieceRequested, isDramaPieceCreated;

    PazzleBlock? dramaPiece;

    public float FeverStartSec => m_fever_start_sec;

    /// <summary>Whether there are enough notes for a fever.</summary>
    bool CanStartFever => notes.Count >= BombBlockMax;

    public void SetFeverStartSec(float sec) => m_fever_start_sec = Math.Max(sec, 1);

    public bool IsFever() => feverTimeLeft > 0;

    /// <summary>Whether the notes are bursting.</summary>
    public bool IsBombErase() => timeUntilNextNote > 0;

    /// <summary>Turns a piece into a note. The longer the chain that created the note, the higher its rank.</summary>
    void AddNote(PazzleBlock block, int chainLength)
    {
        int noteIndex = notes.Count;
        block.ChangeBlock(PazzleBlock.BlockType.BOMB, noteIndex, chainLength);
        notes.Add(block);
        noteChainLengths.Add(chainLength);

        if (CanStartFever)
            PrepareFever();
    }

    /// <summary>Makes the notes glow and calculates the score bonus for the fever.</summary>
    void PrepareFever()
    {
        int extraPieces = 0;
        for (int i = 0; i < notes.Count && i < BombPieceOverride.Length; i++)
        {
            ShowGlowingNote(i);
            extraPieces += noteChainLengths[i] - BlockEraseBomb;
        }

        feverScoreBonus = (int)(extraPieces * MasterDataBombScoreAddRate);
    }

    void ShowGlowingNote(int index)
    {
        int rank = Math.Clamp(GetBombChangeRank(noteChainLengths[index]), 0, BombChgTraceAddCnt.Length - 1);
        BombPiecePicture[index].SpriteName = GlowingNoteSprites[rank];
        notes[index].SetOverrideObject(BombPieceOverride[index]);
    }

    /// <summary>Starts bursting all notes, one after the other. A fever follows if there are enough notes.</summary>
    void TriggerNotes()
    {
        bool isTracing = hasTraceJustEnded || lastTraced != null;
        if (isTracing || IsFever() || IsBombErase())
            return;

        // The first note bursts sooner than the others.
        timeUntilNextNote = BombEraseSec * 0.5f;
        noteScore = stageScore.GetScoreAdd(notes.Count, PazzleBlock.BlockType.BOMB, chara_type: -1);

        isFeverPending = CanStartFever;
        if (isFeverPending)
        {
            infoPanel.PlayFeverAnim(is_start: true);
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

        timeUntilNextNote -= Clock.Delta;
        if (timeUntilNextNote > kx_ManageFps.TimeTolerance)
            return;

        if (notes.Count > 0)
        {
            BurstFirstNote();
            timeUntilNextNote = BombEraseSec;
        }
        else
        {
            FinishBurst();
        }
    }

    /// <summary>Called when all notes have burst. Adds their score, and starts a fever if there were enough.</summary>
    void FinishBurst()
    {
        timeUntilNextNote = 0;
        if (isFeverPending)
            StartFever(play_cutin: true);

        if (noteScore != 0)
        {
            int added = stageScore.AddScore(noteScore);
            frontPanel.PlayScoreAdd(head: "", added, GetPosition(lastBurstNote!));
        }

        isRefillRequested = true;
    }

    /// <summary>Erases the first note. If no fever follows, also erases the idols next to it.</summary>
    void BurstFirstNote()
    {
        var note = notes[0];
        notes.RemoveAt(0);
        noteChainLengths.RemoveAt(0);
        lastBurstNote = note;
        if (note.Data.Type != PazzleBlock.BlockType.BOMB)
            return;

        if (!isFeverPending)
            EraseNeighbors(note);

        int pitch = note.Data.Bomb;
        EraseSpecialPiece(note);
        effects.Play(PazzleEffect.EffectType.BURST, note.Self.Position);
        sound.PlaySe(NoteSounds[pitch]);
        kx_u.PRINT($"block.Data.Bomb={pitch}");
    }

    /// <summary>Erases the idols next to a bursting note and raises the tension.</summary>
    void EraseNeighbors(PazzleBlock note)
    {
        noteScore += EraseNeighbor(note, dx: 0, dy: 1);
        noteScore += EraseNeighbor(note, dx: 0, dy: -1);
        noteScore += EraseNeighbor(note, dx: -1, dy: 0);
        noteScore += EraseNeighbor(note, dx: 1, dy: 0);

        tensionGauge.AddValue(PazzleData.TensionGaugeAdd, combo_check: true);
        frontPanel.PlayCombo(GetPosition(note));
    }

    /// <summary>Erases the adjacent piece in a direction if it is an idol. Returns the score for it, or 0.</summary>
    int EraseNeighbor(PazzleBlock block, int dx, int dy)
    {
        var neighbor = GetBlock(block.Px + dx, block.Py + dy);
        return CanErase(neighbor) ? EraseAndGetScore(neighbor, charge: true) : 0;
    }

    // Fever

    /// <param name="play_cutin">Whether to play the fever's cut-in. False for skills, which have their own.</param>
    public void StartFever(bool play_cutin)
    {
        feverTimeLeft = m_fever_start_sec;
        feverCombo.SetActive(true);
        frontPanel.HideCountDown();
        tensionGauge.ResetEraseSec();

        MainCamera.Clear = PazzleData.HasSpecialFever ? BufferClearColorGlimtide : BufferClearColorFever;
        background.SetFeverActive(true);
        deck.SetBgActive(true);
        SetDramaPieceEnabled(false);

        if (play_cutin)
        {
            PlayFeverCutin();
        }
        else
        {
            // If the fever was started by notes, this animation already ran when they began to burst.
            infoPanel.PlayFeverAnim(is_start: true);
        }

        PlayFeverBgm();
        PazzleBlockGravity.AccelRate = FeverGravityRate;
        FeverCount++;
    }

    void PlayFeverCutin()
    {
        bool hasSpecialVoice = PazzleData.HasSpecialFever && sound.GetVoiceIndex("VO_PAZ_BONUS_IN_EXT") >= 0;
        cutin.Play(PazzleCutin.CutinType.EXCELLENT, slot: 0, text: null, callback: null);
        sound.PlaySe("FEVER_START");
        sound.PlayVoice(hasSpecialVoice ? "VO_PAZ_BONUS_IN_EXT" : "VO_PAZ_BONUS_IN");
    }

    void PlayFeverBgm()
    {
        bool hasSpecialBgm = PazzleData.HasSpecialFever && sound.GetBgmIndex("PAZ_FEVER_EXT") >= 0;
        stageBgmTime = sound.Bgm.Time;
        sound.PlayBgm(hasSpecialBgm ? "PAZ_FEVER_EXT" : "PAZ_FEVER", force_stop: false, FeverBgmFadeFrame);
    }

    void UpdateFever()
    {
        if (!IsFever() || cutin.IsPlay())
            return;

        // Hide the score bonus, which is only shown until the fever's cut-in has finished.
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

        infoPanel.PlayFeverAnim(is_start: false);
        feverCombo.SetActive(false);
        SetDramaPieceEnabled(true);
        PazzleBlockGravity.AccelRate = 1;

        if (lastTraced != null)
            lastTraced.TraceOff();
        ClearTrace();
        hintSec = HintDispSec;
        EnsureChain();

        sound.PlayBgm(manager.BgmName, force_stop: false, StageBgmFadeFrames);
        sound.Bgm.Time = stageBgmTime;
    }

    /// <summary>During a fever: erases the tapped piece and all matching pieces connected to it.</summary>
    void EraseTappedGroup()
    {
        var tapped = lastTraced!;
        var type = tapped.Data.Type;
        int chara = tapped.Data.CharaType;
        int count = EraseGroup(tapped);
        PlayEraseVoice(count, type, chara);
        feverCombo.EntryBlock(tapped);

        // Each piece scores as if it had been erased alone.
        int scorePerPiece = stageScore.GetScoreAdd(erase_count: 1, type, chara);
        int score = count * scorePerPiece;
        int bonus = (int)((long)score * feverScoreBonus / 100);
        int added = stageScore.AddScore(score + bonus);
        frontPanel.PlayScoreAdd(head: "", added, GetPosition(tapped));

        sound.PlaySe("BLOCK_ERASE");
        isRefillRequested = true;
    }

    /// <summary>Erases a piece and all matching pieces connected to it. Returns the number of erased pieces.</summary>
    int EraseGroup(PazzleBlock block)
    {
        EraseAndGetScore(block, charge: true);
        int count = 1;

        for (int dx = -1; dx <= 1; dx++)
        {
            for (int dy = -1; dy <= 1; dy++)
            {
                var neighbor = GetBlock(block.Px + dx, block.Py + dy);
                if (CanErase(neighbor) && IsMatching(neighbor, block.Data.Type, block.Data.CharaType))
                    count += EraseGroup(neighbor);
            }
        }

        return count;
    }

    // The stage-drama piece

    /// <summary>Returns whether the stage-drama piece hasn't been requested or created yet.</summary>
    public bool IsMdBornCheck() => !isDramaPieceCreated && !isDramaPieceRequested;

    public void ReqBlockMdBorn()
    {
        if (isDramaPieceCreated)
            return;
        isDramaPieceRequested = true;
        kx_u.PRINT("Req MD piece born");
    }

    /// <summary>Creates the requested stage-drama piece as soon as there is no trace, refill or fever.</summary>
    void UpdateDramaPiece()
    {
        if (!isDramaPieceRequested || lastTraced != null || IsTouchInvalid || IsFever())
            return;

        dramaPiece = FindRandom(MainBlock, static block => block.IsActive && block.IsIdol);
        if (dramaPiece == null)
            return;

        dramaPiece.ChangeBlock(PazzleBlock.BlockType.MD, param1: 0);
        dramaPiece.SetOverrideObject(MdOverride);
        isDramaPieceRequested = false;
        isDramaPieceCreated = true;
        kx_u.PRINT($"MD piece born={dramaPiece.Self.Name}");
    }

    /// <summary>Shows the stage-drama piece in its normal colors, or dark while it can't be used.</summary>
    void SetDramaPieceEnabled(bool enabled)
    {
        if (dramaPiece == null || dramaPiece.OverrideObj == null)
            return;

        // The override object has normal colors. The piece's own sprite is dark.
        dramaPiece.OverrideObj.SetActive(enabled);
        dramaPiece.SetSpriteCharaItem(chara_enable: false, item_enable: !enabled);
    }

    void UseDramaPiece(PazzleBlock block)
    {
        bool isTracing = hasTraceJustEnded || lastTraced != null;
        if (isTracing || IsFever() || block != dramaPiece)
            return;

        EraseSpecialPiece(block);
        isRefillRequested = true;
        deck.PushMaking();
        dramaPiece = null;
    }
}
