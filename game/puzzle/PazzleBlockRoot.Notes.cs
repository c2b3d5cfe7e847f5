namespace Velmira;

/// <summary>Notes and the fever to which a full set of them leads, and the stage-drama piece.</summary>
public partial class PazzleBlockRoot
{
    const int StageBgmFade = 30;

    /// <summary>By the rank of the note, while the set is full.</summary>
    static readonly string[] fullNotes = ["piece_Comp_Trance", "piece_Comp_Silver", "piece_Comp_Gold", "piece_ferrimo_comp_button"];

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
    readonly List<PazzleBlock> m_list_bomb = new(m_initial_bomb_list_capacity);

    readonly List<int> m_list_bomb_trace_cnt = new(m_initial_bomb_list_capacity);

    PazzleBlock? m_bomb_last;

    /// <summary>Seconds until the next note goes off; 0 while none does.</summary>
    float bombEraseSec;

    bool bombEraseToFever;
    int m_erase_bomb_score;

    /// <summary>Seconds of fever left.</summary>
    float feverSec;

    /// <summary>Percent that a fever adds to the score.</summary>
    int BombScoreAddRate;

    /// <summary>Where the stage's music goes on after the fever.</summary>
    float bgmPauseTime;

    /// <summary>The stage-drama piece is wanted, or has been made.</summary>
    bool reqMDBorn, createdMD;

    PazzleBlock? mdBlock;

    public float FeverStartSec => m_fever_start_sec;

    static bool IsGlimtide => PazzleData.EnableGlimtide && PazzleData.SpattackCharaCnt > 0;

    public void SetFeverStartSec(float sec) => m_fever_start_sec = Math.Max(sec, 1);

    public bool IsFever() => feverSec > 0;

    public bool IsBombErase() => bombEraseSec > 0;

    void AddBomb(PazzleBlock block, int trace_cnt, int chain)
    {
        block.ChangeBlock(PazzleBlock.BlockType.BOMB, m_list_bomb.Count, trace_cnt);
        m_list_bomb.Add(block);
        m_list_bomb_trace_cnt.Add(chain);
        BombCompleteStartAction();
    }

    /// <summary>With the last note all of them begin to shine.</summary>
    void BombCompleteStartAction()
    {
        if (m_list_bomb.Count < BombBlockMax)
            return;
        int rate = 0;
        for (int i = 0; i < m_list_bomb.Count && i < BombPieceOverride.Length; i++)
        {
            int chain = m_list_bomb_trace_cnt[i];
            BombPiecePicture[i].SpriteName = fullNotes[Math.Clamp(GetBombChangeRank(chain), 0, BombChgTraceAddCnt.Length - 1)];
            m_list_bomb[i].SetOverrideObject(BombPieceOverride[i]);
            rate += chain - BlockEraseBomb;
        }
        BombScoreAddRate = (int)(rate * MasterDataBombScoreAddRate);
    }

    /// <summary>A tap on any note sets off all of them.</summary>
    void TriggerBlockBomb()
    {
        if (m_trace_cleared || nowTraceBlock != null || IsFever() || IsBombErase())
            return;
        bombEraseSec = BombEraseSec * 0.5f;
        m_erase_bomb_score = m_score.GetScoreAdd(m_list_bomb.Count, PazzleBlock.BlockType.BOMB, -1);
        bombEraseToFever = m_list_bomb.Count >= BombBlockMax;
        if (bombEraseToFever)
        {
            m_info.PlayFeverAnim(true);
            m_chara_deck.RootBg.SetActive(false);
            m_chara_deck.RootBgFeverEarly.SetActive(true);
            m_cutin.OnBombScoreUp(BombScoreAddRate);
        }
        OffHintGuide();
    }

    void UpdateBombErase()
    {
        if (!IsBombErase())
            return;
        bombEraseSec -= Clock.Delta;
        if (bombEraseSec > kx_ManageFps.TimeTolerance)
            return;
        if (m_list_bomb.Count > 0)
        {
            m_bomb_last = m_list_bomb[0];
            EraseBomb(m_bomb_last);
            m_list_bomb.RemoveAt(0);
            m_list_bomb_trace_cnt.RemoveAt(0);
            bombEraseSec = BombEraseSec;
            return;
        }
        if (bombEraseToFever)
            StartFever(true);
        if (m_erase_bomb_score != 0)
            m_front.PlayScoreAdd("", m_score.AddScore(m_erase_bomb_score), PlaceOf(m_bomb_last!));
        bombEraseSec = 0;
        reqReborn = true;
    }

    /// <summary>A note takes the pieces beside it along, unless all of them lead to a fever.</summary>
    void EraseBomb(PazzleBlock block)
    {
        if (block.Data.Type != PazzleBlock.BlockType.BOMB)
            return;
        if (!bombEraseToFever)
        {
            m_erase_bomb_score += EraseBeside(block, 0, 1) + EraseBeside(block, 0, -1) + EraseBeside(block, -1, 0) + EraseBeside(block, 1, 0);
            m_tension_gauge.AddValue(PazzleData.TensionGaugeAdd, true);
            m_front.PlayCombo(PlaceOf(block));
        }
        int slot = block.Data.Bomb;
        EraseBlock(block, true);
        m_effect.Play(PazzleEffect.EffectType.BURST, block.Self.Position);
        m_sound.PlaySe(noteSounds[slot]);
        kx_u.PRINT($"block.Data.Bomb={slot}");
    }

    int EraseBeside(PazzleBlock block, int dx, int dy) =>
        EraseBlockSpecify(out _, GetBlock(block.Px + dx, block.Py + dy), PazzleBlock.BlockType.BOMB, -1, true, true);

    // Fever

    /// <param name="play_cutin">It comes from notes, not from a skill with a cut-in of its own.</param>
    public void StartFever(bool play_cutin)
    {
        feverSec = m_fever_start_sec;
        m_fever_combo.SetActive(true);
        m_tension_gauge.ResetEraseSec();
        MainCamera.Clear = IsGlimtide ? BufferClearColorGlimtide : BufferClearColorFever;
        m_bg.SetFeverActive(true);
        m_chara_deck.SetBgActive(true);
        SetMdBlockActive(false);
        if (play_cutin)
        {
            m_cutin.Play(PazzleCutin.CutinType.EXCELLENT, 0, null, null);
            m_sound.PlaySe("FEVER_START");
            m_sound.PlayVoice(IsGlimtide && m_sound.GetVoiceIndex("VO_PAZ_BONUS_IN_EXT") >= 0 ? "VO_PAZ_BONUS_IN_EXT" : "VO_PAZ_BONUS_IN");
        }
        else
        {
            // With notes the house is on its feet before the fever begins.
            m_info.PlayFeverAnim(true);
        }
        bgmPauseTime = m_sound.Bgm.Time;
        m_sound.PlayBgm(IsGlimtide && m_sound.GetBgmIndex("PAZ_FEVER_EXT") >= 0 ? "PAZ_FEVER_EXT" : "PAZ_FEVER", false, FeverBgmFadeFrame);
        PazzleBlockGravity.AccelRate = FeverGravityRate;
        FeverCount++;
    }

    void UpdateFeverTime()
    {
        if (!IsFever() || m_cutin.IsPlay())
            return;
        m_cutin.OffBombScoreUp();
        feverSec -= Clock.Delta;
        if (feverSec <= kx_ManageFps.TimeTolerance)
            EndFever();
    }

    void EndFever()
    {
        feverSec = 0;
        MainCamera.Clear = BufferClearColorNormal;
        m_bg.SetFeverActive(false);
        m_chara_deck.SetBgActive(false);
        m_info.PlayFeverAnim(false);
        m_fever_combo.SetActive(false);
        SetMdBlockActive(true);
        PazzleBlockGravity.AccelRate = 1;
        if (nowTraceBlock != null)
            nowTraceBlock.TraceOff();
        ClearTrace();
        hintSec = HintDispSec;
        CheckEraseBlock();
        m_sound.PlayBgm(m_manager.BgmName, false, StageBgmFade);
        m_sound.Bgm.Time = bgmPauseTime;
    }

    /// <summary>The tapped piece goes with all of its kind that hang together.</summary>
    void EraseBlockFever()
    {
        var head = nowTraceBlock!;
        var (type, chara) = (head.Data.Type, head.Data.CharaType);
        int count = 0;
        int score = EraseBlockFever(head, ref count);
        PlayEraseVoice(count, type, chara);
        m_fever_combo.EntryBlock(head);
        score = m_score.AddScore(score + (int)((long)score * BombScoreAddRate / 100));
        m_front.PlayScoreAdd("", score, PlaceOf(head));
        m_sound.PlaySe("BLOCK_ERASE");
        reqReborn = true;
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
    public bool IsMdBornCheck() => !createdMD && !reqMDBorn;

    public void ReqBlockMdBorn()
    {
        if (createdMD)
            return;
        reqMDBorn = true;
        kx_u.PRINT("Req MD piece born");
    }

    void UpdateMdBlock()
    {
        if (!reqMDBorn || createdMD || nowTraceBlock != null || IsTouchInvalid || IsFever())
            return;
        mdBlock = BornMdBlock();
        if (mdBlock == null)
            return;
        (reqMDBorn, createdMD) = (false, true);
        kx_u.PRINT($"MD piece born={mdBlock.Self.Name}");
    }

    PazzleBlock? BornMdBlock()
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
    void SetMdBlockActive(bool active)
    {
        if (mdBlock == null || mdBlock.OverrideObj == null)
            return;
        mdBlock.OverrideObj.SetActive(active);
        mdBlock.SetSpriteCharaItem(false, !active);
    }

    void TriggerBlockMd(PazzleBlock block)
    {
        if (IsFever() || m_trace_cleared || nowTraceBlock != null || block != mdBlock)
            return;
        EraseBlock(block, true);
        reqReborn = true;
        m_chara_deck.PushMaking();
        mdBlock = null;
    }
}
