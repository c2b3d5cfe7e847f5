using System.Numerics;

namespace Velmira;

/// <summary>The puzzle board. Positions are units from the middle of the screen, cells count from the upper left.</summary>
public partial class PazzleBlockRoot : Component
{
    /// <summary>Erased pieces of one character.</summary>
    public class ErasePieceT
    {
        /// <summary>0 while the record is free.</summary>
        public int CharaType;

        public int Cnt;
    }

    public const int ERASE_PIECE_CNT = 16;

    const int m_initial_bomb_list_capacity = 8;

    public int BlockLineX = 7, BlockLineY = 6;

    /// <summary>The cell for which the piece is drawn.</summary>
    public int BlockSizeBase = 88;

    /// <summary>Where the piece of the first cell waits, above all of the board.</summary>
    public Vector3 BlockOutScreenPos;

    /// <summary>Room at the left edge.</summary>
    public int BlockStartPosAddX = 12;

    /// <summary>From here new pieces fall.</summary>
    public int BlockFallY = 200;

    /// <summary>Seconds without touch after a refill began.</summary>
    public float FallTouchInvalidSec = 0.5f;

    public Color BufferClearColorNormal = new(1, 1, 1), BufferClearColorFever = new(1, 1, 1), BufferClearColorGlimtide = new(1, 1, 1);

    public UiRoot RootObject;
    public SceneObject ObjectBlock;
    public UiCamera MainCamera;
    public SceneObject RootEffect, ObjectEffect;

    /// <summary>Stand over the notes when there are as many as can be.</summary>
    public SceneObject[] BombPieceOverride = [];

    public Sprite[] BombPiecePicture = [];

    /// <summary>Stands over the stage-drama piece.</summary>
    public SceneObject MdOverride;

    readonly List<PazzleBlockLotData> m_list_put = [];
    readonly PazzleBlockComparer blockComp = new();
    PazzleBlock[] itemFallBlock = [];
    kx_UiSpriteAnim[] effectEraseAnim = [];
    int BlockSize, BlockTopX, BlockTopY;
    float screenRate = 1;
    Vector2 screenHalf;
    float touchInvalidSec;

    kx_SystemPad m_pad;
    kx_SystemSound m_sound;
    PazzleScore m_score;
    PazzlePanelInfo m_info;
    PazzlePanelFront m_front;
    PazzleEffect m_effect;
    PazzleCutin m_cutin;
    PazzleTensionGauge m_tension_gauge;
    PazzleBg m_bg;
    PazzleTelop m_telop;
    PazzleCharaDeck m_chara_deck;
    PazzleItem m_item;
    PazzleTime m_time;
    PazzleBlockLot m_lot;
    PazzleFeverCombo m_fever_combo;
    PazzleManager m_manager;

    /// <summary>All pieces. Their places in the array never change; their cells do.</summary>
    public PazzleBlock[] MainBlock { get; private set; } = [];

    /// <summary>A downloaded atlas for everything that is no idol.</summary>
    public Atlas? PieceAtlasAB { get; private set; }

    /// <summary>From the moment on at which gaps are to be closed until the new pieces are on their way.</summary>
    public bool IsTouchInvalid => reqReborn || touchInvalidSec > kx_ManageFps.TimeTolerance;

    protected override void OnCreate()
    {
        m_pad = kx_uo.GetPad();
        m_sound = kx_uo.GetSound();
        m_score = SceneObject.Find<PazzleScore>();
        m_info = SceneObject.Find<PazzlePanelInfo>();
        m_front = SceneObject.Find<PazzlePanelFront>();
        m_effect = SceneObject.Find<PazzleEffect>();
        m_cutin = SceneObject.Find<PazzleCutin>();
        m_tension_gauge = SceneObject.Find<PazzleTensionGauge>();
        m_bg = SceneObject.Find<PazzleBg>();
        m_telop = SceneObject.Find<PazzleTelop>();
        m_chara_deck = SceneObject.Find<PazzleCharaDeck>();
        m_item = SceneObject.Find<PazzleItem>();
        m_time = SceneObject.Find<PazzleTime>();
        m_lot = SceneObject.Find<PazzleBlockLot>();
        m_fever_combo = SceneObject.Find<PazzleFeverCombo>();
        m_manager = SceneObject.Find<PazzleManager>();
        BlockSize = BlockSizeBase;
    }

    protected override void OnStart()
    {
        foreach (var note in BombPieceOverride)
            note.SetActive(false);
        MdOverride.SetActive(false);
        BombBlockMax = m_manager.BombMax;
        MainCamera.Clear = BufferClearColorNormal;
        SetupScreenRate();
        MasterDataBombScoreAddRate = GameConfig.GetInt("penlight_change_score_rate", 100) / 100f;
    }

    // Building

    public void LoadPieceAtlasAB()
    {
        const string Name = "PZL_piece_AB";
        if (AssetBundleResource.IsEnable())
            PieceAtlasAB = AssetBundleLoader.GetInstance().Load<Atlas>(Name, Name);
    }

    public void Release() => PieceAtlasAB = null;

    /// <inheritdoc cref="InitBlock"/>
    public void Init(int block_top_y, int block_x, int block_y, int erase_min)
    {
        ChangeEraseMin(erase_min);
        InitBlock(block_x, block_y, block_top_y);
    }

    /// <summary>Makes a new board. Without a size it keeps the old one.</summary>
    public void InitBlock(int block_x, int block_y, int block_top_y)
    {
        if (IsFever())
            EndFever();
        if (block_x > 0 && block_y > 0)
        {
            ChangeBlockSize(block_x, block_y, block_top_y);
            (BlockLineX, BlockLineY) = (block_x, block_y);
        }
        reqReborn = reqMDBorn = createdMD = bombEraseToFever = false;
        touchInvalidSec = bombEraseSec = feverSec = FeverCount = 0;
        nowTraceBlock = null;
        // A stage that was left in its fever ends here.
        PazzleBlockGravity.AccelRate = 1;
        ClearBlock();
        CreateBlock();
        CreateBlockEffect();
    }

    /// <summary>The longer side keeps its extent.</summary>
    void ChangeBlockSize(int block_x, int block_y, int top_y)
    {
        int size = Math.Max(BlockLineX, BlockLineY) * BlockSize / Math.Max(block_x, block_y);
        ObjectBlock.Get<PazzleBlock>().SetSpriteSize((float)size / BlockSize, size);
        float x = BlockStartPosAddX - RootObject.ManualWidth * 0.5f + size / 2;
        if (block_y > block_x)
            x += size / 2 * (block_y - block_x);
        BlockOutScreenPos.X = x;
        (BlockSize, BlockTopX, BlockTopY) = (size, (int)x, top_y);
    }

    void ClearBlock()
    {
        foreach (var block in MainBlock)
        {
            block.SetOverrideObject(null);
            block.Self.End();
        }
        foreach (var block in itemFallBlock)
            block.Self.End();
        foreach (var effect in effectEraseAnim)
            effect.Self.End();
        int count = BlockLineX * BlockLineY;
        MainBlock = new PazzleBlock[count];
        itemFallBlock = new PazzleBlock[count];
        traceArray = new PazzleBlock[count + BlockLineX];
        checkTraceArray = new PazzleBlock[count];
        addGirthBlockArray = new PazzleBlock[count];
        sameBlockBase = new PazzleBlock?[count];
        sameBlockLink = new PazzleBlock?[count];
        sameBlockLinkOut = new PazzleBlock?[count];
        replaceBlockArray = new PazzleBlock[BlockLineY];
        updateBlockFallArray = new PazzleBlock[2 * BlockLineX];
        skillChgBlockArray = new int[count];
        traceArrayCnt = 0;
        m_list_bomb.Clear();
        m_list_bomb_trace_cnt.Clear();
    }

    void CreateBlock()
    {
        for (int i = 0; i < MainBlock.Length; i++)
        {
            var lot = m_lot.LotBlock(0, 0);
            MainBlock[i] = CreateBlock(i, lot);
            MainBlock[i].SetCheckTouch(true);
            if (!m_list_put.Contains(lot))
                m_list_put.Add(lot);
        }
        for (int i = 0; i < itemFallBlock.Length; i++)
        {
            var block = CreateBlock(i, m_lot.LotBlock(0, 0));
            block.Self.Name += "_item_fall";
            block.SetCheckTouch(false);
            block.ShowItemOnly();
            itemFallBlock[i] = block;
        }
        ObjectBlock.SetActive(false);
        touchInvalidSec = FallTouchInvalidSec;
        m_fall_line_y = BlockLineY;
        m_fall_sec = 0;
    }

    PazzleBlock CreateBlock(int cell, PazzleBlockLotData lot)
    {
        int px = cell % BlockLineX, py = cell / BlockLineX;
        var block = PazzleBlock.CreateBlock(this, m_lot, ObjectBlock, px, py, lot.Type, lot.CharaType);
        block.Self.SetParent(Self);
        block.Self.Position = GetBlockOutScreenPos(px, py);
        block.SetActive(false);
        return block;
    }

    void CreateBlockEffect()
    {
        if (RootEffect == null || ObjectEffect == null)
            return;
        effectEraseAnim = new kx_UiSpriteAnim[BlockLineX * BlockLineY];
        for (int i = 0; i < effectEraseAnim.Length; i++)
        {
            var effect = ObjectEffect.Clone();
            effect.Name = $"{ObjectEffect.Name}{i / BlockLineY}_{i % BlockLineY}";
            effect.SetParent(RootEffect);
            effect.SetActive(true);
            effectEraseAnim[i] = effect.Get<kx_UiSpriteAnim>();
        }
        ObjectEffect.SetActive(false);
    }

    void SetupScreenRate()
    {
        int width = RootObject.ManualWidth, height = RootObject.ManualHeight;
        screenRate = RootObject.FitHeight ? (float)height / Screen.Height : (float)width / Screen.Width;
        screenHalf = RootObject.FitHeight
            ? new Vector2(Screen.Width * screenRate * 0.5f, height / 2)
            : new Vector2(width / 2, Screen.Height * screenRate * 0.5f);
    }

    // The frame

    public void StartGame() => hintSec = HintDispSec;

    public void FinishGame()
    {
        foreach (var block in MainBlock)
        {
            block.TraceOff();
            block.SetCheckTouch(false);
            block.SetBackGuide(false);
            block.SetHintGuide(false);
        }
        traceArrayCnt = 0;
        nowTraceBlock = null;
        hintSec = 0;
    }

    /// <summary>Once a frame, after the clock.</summary>
    public void UpdateSub()
    {
        if (kx_u.GetPause())
            return;
        touchInvalidSec = Math.Max(touchInvalidSec - Clock.Delta, 0);
        UpdateBlockEraseMinTime();
        UpdateBombErase();
        UpdateFeverTime();
        UpdateHintTime();
        if (UpdateAutoErase())
            return;
        UpdateBlock();
        UpdateTrace();
        UpdateMdBlock();
        UpdateReborn();
        UpdateGravityFall();
        foreach (var block in MainBlock)
            block.UpdateOverrideObj();
        UpdateGuideAlpha();
        UpdateHintRotate();
    }

    // Cells

    /// <summary>Null outside the board.</summary>
    public PazzleBlock? GetBlock(int px, int py) => GetBlock(px, py, MainBlock);

    public static PazzleBlock? GetBlock(int px, int py, PazzleBlock[] list)
    {
        foreach (var block in list)
        {
            if (block.Px == px && block.Py == py)
                return block;
        }
        return null;
    }

    public float GetBlockPosY(int py) => BlockTopY - py * BlockSize;

    Vector3 GetBlockOutScreenPos(int px, int py) => BlockOutScreenPos + new Vector3(px * BlockSize, -py * BlockSize, 0);

    public void PlayEffectErase(PazzleBlock block)
    {
        int cell = block.Py + block.Px * BlockLineY;
        if (cell >= effectEraseAnim.Length)
            return;
        effectEraseAnim[cell].Self.Position = block.Self.Position;
        effectEraseAnim[cell].Play();
    }

    /// <summary>The picture of a present, by its <see cref="PazzleItem.ItemType"/>.</summary>
    public string GetItemSpriteName(int item_type) => (PazzleItem.ItemType)item_type switch
    {
        <= PazzleItem.ItemType.TIME_5 => $"PZL_item_{item_type}",
        >= PazzleItem.ItemType.PRESENT_N and <= PazzleItem.ItemType.PRESENT_W => $"PZL_box_{item_type - (int)PazzleItem.ItemType.PRESENT_N}",
        PazzleItem.ItemType.MOFU => "piece_mofu",
        PazzleItem.ItemType.USAGI => "piece_usagi",
        PazzleItem.ItemType.HIYOKO => "piece_hiyoko",
        PazzleItem.ItemType.NEKO => "piece_neko",
        PazzleItem.ItemType.HAM => "piece_ham",
        >= PazzleItem.ItemType.GATHER_1 and <= PazzleItem.ItemType.GATHER_5 =>
            m_manager.GatherEvent.ItemPieceName[item_type - (int)PazzleItem.ItemType.GATHER_1],
        >= PazzleItem.ItemType.GATHER_FAILURE_1 and <= PazzleItem.ItemType.GATHER_FAILURE_5 =>
            m_manager.GatherEvent.FailurePieceName[item_type - (int)PazzleItem.ItemType.GATHER_FAILURE_1],
        _ => "PZL_item_ageageCoin",
    };

    static Vector2 PlaceOf(PazzleBlock block) => new(block.Self.Position.X, block.Self.Position.Y);
}
