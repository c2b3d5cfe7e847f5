using System.Numerics;

namespace Velmira;

/// <summary>
/// The puzzle board. Positions are relative to the center of the screen. Cell (0, 0) is in the upper left corner.
/// </summary>
public partial class PazzleBlockRoot : Component
{
    /// <summary>Number of erased pieces of one character.</summary>
    public class ErasePieceT
    {
        /// <summary>0 if the entry is unused.</summary>
        public int CharaType;

        public int Cnt;
    }

    public const int ERASE_PIECE_CNT = 16;

    const int InitialNoteCapacity = 8;

    public int BlockLineX = 7, BlockLineY = 6;

    /// <summary>The cell size that the piece sprites are designed for.</summary>
    public int BlockSizeBase = 88;

    /// <summary>Position at which the piece for the upper left cell waits until it drops onto the board.</summary>
    public Vector3 BlockOutScreenPos;

    /// <summary>Left margin of the board.</summary>
    public int BlockStartPosAddX = 12;

    /// <summary>Y position from which new pieces fall.</summary>
    public int BlockFallY = 200;

    /// <summary>How long touches are ignored after a refill starts, in seconds.</summary>
    public float FallTouchInvalidSec = 0.5f;

    public Color BufferClearColorNormal = new(1, 1, 1), BufferClearColorFever = new(1, 1, 1), BufferClearColorGlimtide = new(1, 1, 1);

    public UiRoot RootObject;
    public SceneObject ObjectBlock;
    public UiCamera MainCamera;
    public SceneObject RootEffect, ObjectEffect;

    /// <summary>Objects shown in place of the notes when there are enough for a fever.</summary>
    public SceneObject[] BombPieceOverride = [];

    public Sprite[] BombPiecePicture = [];

    /// <summary>Object shown in place of the stage-drama piece.</summary>
    public SceneObject MdOverride;

    /// <summary>The kinds of pieces that a hint can show.</summary>
    readonly List<PazzleBlockLotData> hintCandidates = [];
    readonly PazzleBlockComparer heightComparer = new();

    /// <summary>Extra pieces that show presents falling to the bottom row, where they are collected.</summary>
    PazzleBlock[] fallingPresents = [];
    kx_UiSpriteAnim[] eraseEffects = [];
    int cellSize, firstCellX, firstCellY;
    float unitsPerPixel = 1;
    Vector2 halfScreen;
    float touchLockTimeLeft;

    kx_SystemPad pad;
    kx_SystemSound sound;
    PazzleScore stageScore;
    PazzlePanelInfo infoPanel;
    PazzlePanelFront frontPanel;
    PazzleEffect effects;
    PazzleCutin cutin;
    PazzleTensionGauge tensionGauge;
    PazzleBg background;
    PazzleTelop telop;
    PazzleCharaDeck deck;
    PazzleItem items;
    PazzleTime time;
    PazzleBlockLot piecePicker;
    PazzleFeverCombo feverCombo;
    PazzleManager manager;

    /// <summary>All pieces. The order never changes, even when the pieces move to other cells.</summary>
    public PazzleBlock[] MainBlock { get; private set; } = [];

    /// <summary>Downloaded atlas for all pieces that aren't idols, or null.</summary>
    public Atlas? PieceAtlasAB { get; private set; }

    /// <summary>Whether touches are ignored because the board is being refilled.</summary>
    public bool IsTouchInvalid => isRefillRequested || touchLockTimeLeft > kx_ManageFps.TimeTolerance;

    protected override void OnCreate()
    {
        pad = kx_uo.GetPad();
        sound = kx_uo.GetSound();

        stageScore = SceneObject.Find<PazzleScore>();
        infoPanel = SceneObject.Find<PazzlePanelInfo>();
        frontPanel = SceneObject.Find<PazzlePanelFront>();
        effects = SceneObject.Find<PazzleEffect>();
        cutin = SceneObject.Find<PazzleCutin>();
        tensionGauge = SceneObject.Find<PazzleTensionGauge>();
        background = SceneObject.Find<PazzleBg>();
        telop = SceneObject.Find<PazzleTelop>();
        deck = SceneObject.Find<PazzleCharaDeck>();
        items = SceneObject.Find<PazzleItem>();
        time = SceneObject.Find<PazzleTime>();
        piecePicker = SceneObject.Find<PazzleBlockLot>();
        feverCombo = SceneObject.Find<PazzleFeverCombo>();
        manager = SceneObject.Find<PazzleManager>();

        cellSize = BlockSizeBase;
    }

    protected override void OnStart()
    {
        foreach (var overrideObject in BombPieceOverride)
            overrideObject.SetActive(false);
        MdOverride.SetActive(false);

        BombBlockMax = manager.BombMax;
        MainCamera.Clear = BufferClearColorNormal;
        UpdateScreenScale();
        MasterDataBombScoreAddRate = GameConfig.GetInt("penlight_change_score_rate", 100) / 100f;
    }

    // Creating the board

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

    /// <summary>Creates a new board. Keeps the current size if the width or height is 0.</summary>
    public void InitBlock(int block_x, int block_y, int block_top_y)
    {
        if (IsFever())
            EndFever();
        if (block_x > 0 && block_y > 0)
            ResizeBoard(block_x, block_y, block_top_y);

        ResetState();
        DestroyBlocks();

        CreateBuffers();
        CreateBlocks();
        CreateFallingPresents();
        ObjectBlock.SetActive(false);
        CreateEraseEffects();
    }

    void ResetState()
    {
        isRefillRequested = false;
        isDramaPieceRequested = false;
        isDramaPieceCreated = false;
        isFeverPending = false;
        timeUntilNextNote = 0;
        feverTimeLeft = 0;
        FeverCount = 0;
        lastTraced = null;

        // The first pieces drop in the same way as in a refill.
        touchLockTimeLeft = FallTouchInvalidSec;
        rowsToDrop = BlockLineY;
        timeUntilNextRow = 0;

        // This field is static, so it keeps its value if the player leaves a stage during a fever.
        PazzleBlockGravity.AccelRate = 1;
    }

    /// <summary>Scales the pieces so that the longer side of the board keeps its length.</summary>
    void ResizeBoard(int columns, int rows, int topY)
    {
        int boardLength = Math.Max(BlockLineX, BlockLineY) * cellSize;
        int newCellSize = boardLength / Math.Max(columns, rows);
        ObjectBlock.Get<PazzleBlock>().SetSpriteSize((float)newCellSize / cellSize, newCellSize);

        float leftEdge = BlockStartPosAddX - RootObject.ManualWidth * 0.5f;
        // Center boards that are taller than they are wide.
        int centeringOffset = rows > columns ? newCellSize / 2 * (rows - columns) : 0;
        float firstColumnX = leftEdge + newCellSize / 2 + centeringOffset;

        BlockOutScreenPos.X = firstColumnX;
        BlockLineX = columns;
        BlockLineY = rows;
        cellSize = newCellSize;
        firstCellX = (int)firstColumnX;
        firstCellY = topY;
    }

    void DestroyBlocks()
    {
        foreach (var block in MainBlock)
        {
            block.SetOverrideObject(null);
            block.Self.End();
        }

        foreach (var block in fallingPresents)
            block.Self.End();
        foreach (var effect in eraseEffects)
            effect.Self.End();

        traceLength = 0;
        notes.Clear();
        noteChainLengths.Clear();
    }

    void CreateBuffers()
    {
        int count = BlockLineX * BlockLineY;
        MainBlock = new PazzleBlock[count];
        fallingPresents = new PazzleBlock[count];

        tracedPieces = new PazzleBlock[count];
        chain = new PazzleBlock[count];
        matchingPieces = new PazzleBlock?[count];
        group = new PazzleBlock?[count];
        largestGroup = new PazzleBlock?[count];

        column = new PazzleBlock[BlockLineY];
        droppedRow = new PazzleBlock[BlockLineX];
    }

    void CreateBlocks()
    {
        for (int i = 0; i < MainBlock.Length; i++)
        {
            var kind = piecePicker.LotBlock();
            MainBlock[i] = CreateBlock(i, kind);
            MainBlock[i].SetCheckTouch(true);

            if (!hintCandidates.Contains(kind))
                hintCandidates.Add(kind);
        }
    }

    void CreateFallingPresents()
    {
        for (int i = 0; i < fallingPresents.Length; i++)
        {
            var block = CreateBlock(i, piecePicker.LotBlock());
            block.Self.Name += "_item_fall";
            block.SetCheckTouch(false);
            block.ShowItemOnly();
            fallingPresents[i] = block;
        }
    }

    PazzleBlock CreateBlock(int cell, PazzleBlockLotData kind)
    {
        int px = cell % BlockLineX, py = cell / BlockLineX;
        var block = PazzleBlock.CreateBlock(this, piecePicker, ObjectBlock, px, py, kind.Type, kind.CharaType);
        block.Self.SetParent(Self);
        block.Self.Position = GetWaitingPos(px, py);
        block.SetActive(false);

        return block;
    }

    void CreateEraseEffects()
    {
        if (RootEffect == null || ObjectEffect == null)
            return;

        eraseEffects = new kx_UiSpriteAnim[BlockLineX * BlockLineY];
        for (int i = 0; i < eraseEffects.Length; i++)
        {
            var effect = ObjectEffect.Clone();
            effect.Name = $"{ObjectEffect.Name}{i / BlockLineY}_{i % BlockLineY}";
            effect.SetParent(RootEffect);
            effect.SetActive(true);
            eraseEffects[i] = effect.Get<kx_UiSpriteAnim>();
        }

        ObjectEffect.SetActive(false);
    }

    /// <summary>Calculates how pixels are converted to board units. See <see cref="CalcUIPos"/>.</summary>
    void UpdateScreenScale()
    {
        int width = RootObject.ManualWidth, height = RootObject.ManualHeight;
        if (RootObject.FitHeight)
        {
            unitsPerPixel = (float)height / Screen.Height;
            halfScreen = new Vector2(Screen.Width * unitsPerPixel * 0.5f, height / 2);
        }
        else
        {
            unitsPerPixel = (float)width / Screen.Width;
            halfScreen = new Vector2(width / 2, Screen.Height * unitsPerPixel * 0.5f);
        }
    }

    // Frame updates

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

        traceLength = 0;
        lastTraced = null;
        hintSec = 0;
    }

    /// <summary>Called once per frame, after <see cref="PazzleTime"/> has been updated.</summary>
    public void UpdateSub()
    {
        if (kx_u.GetPause())
            return;

        touchLockTimeLeft = Math.Max(touchLockTimeLeft - Clock.Delta, 0);
        UpdateShortChainSkill();
        UpdateNotes();
        UpdateFever();
        UpdateHintTime();

        bool isErasingArea = UpdateAutoErase();
        if (isErasingArea)
            return;

        UpdateTouch();
        UpdateTrace();
        UpdateDramaPiece();
        UpdateRefill();
        UpdateFalling();

        foreach (var block in MainBlock)
            block.UpdateOverrideObj();
        UpdateGuideAlpha();
        UpdateHintAngles();
    }

    // Cells

    /// <summary>Returns the piece in a cell, or null if the cell is outside the board.</summary>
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

    public float GetCellY(int py) => firstCellY - py * cellSize;

    Vector3 GetWaitingPos(int px, int py) => BlockOutScreenPos + new Vector3(px * cellSize, -py * cellSize, 0);

    public void PlayEffectErase(PazzleBlock block)
    {
        int cell = block.Py + block.Px * BlockLineY;
        if (cell >= eraseEffects.Length)
            return;
        eraseEffects[cell].Self.Position = block.Self.Position;
        eraseEffects[cell].Play();
    }

    /// <summary>Returns the sprite name for a present.</summary>
    /// <param name="item_type">A <see cref="PazzleItem.ItemType"/>.</param>
    public string GetItemSpriteName(int item_type) => (PazzleItem.ItemType)item_type switch
    {
        <= PazzleItem.ItemType.TIME_5 => $"PZL_item_{item_type}",
        >= PazzleItem.ItemType.PRESENT_N and <= PazzleItem.ItemType.PRESENT_W => $"PZL_box_{item_type - (int)PazzleItem.ItemType.PRESENT_N}",
        >= PazzleItem.ItemType.MOFU and <= PazzleItem.ItemType.HAM => OrnamentMascot.Find((PazzleItem.ItemType)item_type)!.PieceSprite,
        >= PazzleItem.ItemType.GATHER_1 and <= PazzleItem.ItemType.GATHER_5 =>
            manager.GatherEvent.ItemPieceName[item_type - (int)PazzleItem.ItemType.GATHER_1],
        >= PazzleItem.ItemType.GATHER_FAILURE_1 and <= PazzleItem.ItemType.GATHER_FAILURE_5 =>
            manager.GatherEvent.FailurePieceName[item_type - (int)PazzleItem.ItemType.GATHER_FAILURE_1],
        _ => "PZL_item_ageageCoin",
    };

    static Vector2 GetPosition(PazzleBlock block) => new(block.Self.Position.X, block.Self.Position.Y);

    static bool IsMatching(PazzleBlock block, PazzleBlock.BlockType type, int chara) =>
        block.Data.Type == type && block.Data.CharaType == chara;
}
