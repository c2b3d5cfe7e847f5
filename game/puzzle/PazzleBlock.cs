using System.Numerics;

namespace Velmira;

/// <summary>A piece of the puzzle board. The board decides what happens to it.</summary>
public partial class PazzleBlock : Component
{
    /// <summary>The seven colours, then the pieces that are no idols.</summary>
    public enum BlockType
    {
        LOVELY, POP, COOL, PREMIUM, NATURAL, CEREBU, NOUGHT, BOMB, PRESENT, MD, VALUE,
    }

    public enum CharaFaceType
    {
        NONE, NORMAL, SHOCK, WEAK, SMILE, WINK, VALUE,
    }

    public const int NORMAL_BLOCK_COUNT = 7;

    static readonly string[] plainNoteSprites = ["piece_100_n1", "piece_101_n2", "piece_102_n3", "piece_103_n4"];
    static readonly string[] silverNoteSprites = ["piece_Silver_N1", "piece_Silver_N2", "piece_Silver_N3", "piece_Silver_N4"];
    static readonly string[] goldNoteSprites = ["piece_Gold_N1", "piece_Gold_N2", "piece_Gold_N3", "piece_Gold_N4"];
    static readonly string[] rainbowNoteSprites = ["piece_Rainbow_N1", "piece_Rainbow_N2", "piece_Rainbow_N3", "piece_Rainbow_N4"];

    public Sprite SpriteChara, SpriteItem, SpriteGuide, SpriteLine, SpriteSelect, SpriteHint, SpriteTraceBg;
    public SceneObject TransformHint;

    /// <summary>By the rank of the note that the chain would make.</summary>
    public string[] TraceBgSpriteName = [];

    /// <summary>The stage-drama piece while it can't be used.</summary>
    public Color MDDisableColor = new(0, 0, 0);

    readonly PazzleBlockData reserved = new();
    bool hasReserved, needsRandomKind, isDramaPresent;
    PazzleBlockRoot board;
    PazzleBlockLot lottery;
    AnimPlayer fallAnim, charaAnim, itemAnim;

    /// <summary>On the board; otherwise it waits to come back as another one.</summary>
    public bool IsActive { get; private set; }

    public int Px { get; private set; }

    public int Py { get; private set; }

    public PazzleBlockData Data { get; } = new();

    public PazzleBlockGravity Gravity { get; private set; }

    /// <summary>What a present holds.</summary>
    public PazzleTelopBox ItemBox { get; } = new(PazzleItem.ItemType.TENSION_UP, 0);

    /// <summary>Stands in the piece's place, or null.</summary>
    public SceneObject? OverrideObj { get; private set; }

    /// <summary>One of the idols.</summary>
    public bool IsNormal => Data.Type <= BlockType.NOUGHT;

    protected override void OnCreate()
    {
        fallAnim = Get<AnimPlayer>();
        Gravity = Get<PazzleBlockGravity>();
    }

    // Kind

    public static PazzleBlock CreateBlock(
        PazzleBlockRoot root, PazzleBlockLot lot, SceneObject template, int px, int py, BlockType type, int param)
    {
        var made = template.Clone();
        made.Name = $"{template.Name}{px}_{py}";
        // The first board hides the template.
        made.SetActive(true);
        var block = made.Get<PazzleBlock>();
        block.IsActive = true;
        (block.board, block.lottery) = (root, lot);
        block.charaAnim = block.SpriteChara.Get<AnimPlayer>();
        block.itemAnim = block.SpriteItem.Get<AnimPlayer>();
        block.SetupBlock(px, py, type, param);
        if (root.PieceAtlasAB != null)
        {
            block.SpriteItem.Atlas = root.PieceAtlasAB;
            block.SpriteItem.SpriteName = "PZL_box_0";
        }
        block.HideMarkers();
        block.SetSpriteCharaItem(true, false);
        return block;
    }

    public void SetupBlock(int px, int py, BlockType type, int param)
    {
        (Px, Py) = (px, py);
        Gravity.SetTargetY(board.GetCellY(py));
        SetupBlockType(type, param, 0);
    }

    /// <param name="param1">The character, the present or the slot of the note.</param>
    /// <param name="param2">For notes the length of the chain.</param>
    public void SetupBlockType(BlockType type, int param1, int param2)
    {
        switch (type)
        {
            case BlockType.MD:
                SetupBlockMd();
                break;
            case BlockType.PRESENT:
                SetupBlockPresent(param1);
                break;
            case BlockType.BOMB:
                SetupBlockBomb(param1, param2);
                break;
            default:
                Data.CharaType = param1;
                ChangeCharaFace(CharaFaceType.NORMAL);
                SetSpriteCharaItem(true, false);
                break;
        }
        DisableCurrentAnim();
        Data.Type = type;
    }

    public void SetupBlockBomb(int bomb_cnt, int trace_cnt)
    {
        string[] names = board.GetBombChangeRank(trace_cnt) switch
        {
            3 => rainbowNoteSprites,
            2 => goldNoteSprites,
            1 => silverNoteSprites,
            _ => plainNoteSprites,
        };
        Data.Bomb = bomb_cnt;
        ShowItem(names[Math.Clamp(bomb_cnt, 0, names.Length - 1)], new Color(1, 1, 1));
    }

    /// <param name="num">A <see cref="PazzleItem.ItemType"/>.</param>
    public void SetupBlockPresent(int num)
    {
        Data.Present = num;
        ShowItem(board.GetItemSpriteName(num), new Color(1, 1, 1));
    }

    public void SetupBlockMd() => ShowItem("piece_md", MDDisableColor);

    public void ChangeBlock(PazzleBlockLotData data) => ChangeBlock(data.Type, data.CharaType, 0);

    /// <inheritdoc cref="SetupBlockType"/>
    public void ChangeBlock(BlockType type, int param1, int param2)
    {
        SetOverrideObject(null);
        SetupBlockType(type, param1, param2);
        SetBackGuide(false);
        if (SpriteHint.Enabled)
            board.RestartHint();
        SpriteSelect.Enabled = SpriteTraceBg.Enabled = false;
        DisableTraceLine(true);
        Trace = isTouched = false;
    }

    public void ChangeCharaFace(CharaFaceType face) =>
        CharacterPiece.Instance.SetupSprite(SpriteChara, Data.CharaType, (int)face, PazzleData.GetExtraPiece(Data.CharaType));

    // Look

    public void SetActive(bool active)
    {
        IsActive = active;
        HideMarkers();
        // She may come in while the finger looks for pieces like her.
        SpriteGuide.Enabled = active && isGuided;
        SetSpriteCharaItem(active, false);
    }

    public void SetSpriteCharaItem(bool chara_enable, bool item_enable) =>
        (SpriteChara.Enabled, SpriteItem.Enabled) = (chara_enable, item_enable);

    /// <summary>Makes a spare piece of it, which shows how a present leaves the board.</summary>
    public void ShowItemOnly()
    {
        foreach (var sprite in new[] { SpriteChara, SpriteGuide, SpriteLine, SpriteSelect, SpriteHint, SpriteTraceBg })
            sprite.Self.SetActive(false);
    }

    /// <param name="rate">For the pictures, which have sizes of their own.</param>
    /// <param name="b_size">The size of a cell, for the marks.</param>
    public void SetSpriteSize(float rate, int b_size)
    {
        foreach (var sprite in new[] { SpriteChara, SpriteItem })
            (sprite.Width, sprite.Height) = ((int)(sprite.Width * rate), (int)(sprite.Height * rate));
        foreach (var sprite in new[] { SpriteGuide, SpriteLine, SpriteSelect, SpriteHint, SpriteTraceBg })
            sprite.Width = sprite.Height = b_size;
    }

    public void SetOverrideObject(SceneObject? override_obj)
    {
        if (override_obj != null)
        {
            OverrideObj = override_obj;
            OverrideObj.SetActive(true);
            SetSpriteCharaItem(false, false);
        }
        else if (OverrideObj != null)
        {
            OverrideObj.SetActive(false);
            OverrideObj = null;
            SetSpriteCharaItem(true, true);
        }
    }

    public void UpdateOverrideObj()
    {
        if (OverrideObj != null && OverrideObj.Active)
            OverrideObj.Position = Self.Position;
    }

    public void SetHintGuide(bool enable) => SpriteHint.Enabled = enable;

    public AnimPlayer? GetCurrentAnim() => SpriteChara.Enabled ? charaAnim : SpriteItem.Enabled ? itemAnim : null;

    public void DisableCurrentAnim()
    {
        var anim = GetCurrentAnim();
        if (anim == null)
            return;
        anim.Enabled = false;
        (anim.Self.Scale, anim.Self.Position) = (Vector3.One, Vector3.Zero);
    }

    public void PlayAnimTrace() => PlayAnim("piece_touch");

    public void PlayAnimLanding() => PlayAnim("piece_fall");

    public void StartFallAnim() => fallAnim.Play();

    // What the next refill makes of it

    /// <returns>Whether the cell is another one.</returns>
    public bool ChangePosNum(int px, int py)
    {
        bool changed = (px, py) != (Px, Py);
        (Px, Py) = (px, py);
        return changed;
    }

    /// <param name="md_present">A present that no lottery may replace.</param>
    public void SetNextReserve(BlockType type, int param, bool md_present)
    {
        (reserved.Type, reserved.CharaType) = (type, param);
        (hasReserved, needsRandomKind, isDramaPresent) = (true, false, md_present);
    }

    public bool IsNextReserve() => hasReserved;

    /// <summary>Wants a new kind out of the lottery, unless one is reserved.</summary>
    public void SetLotReserve(bool reserve)
    {
        if (!hasReserved && !isDramaPresent)
            needsRandomKind = reserve;
    }

    /// <summary>Takes the kind that waits for it.</summary>
    public void LotReserve()
    {
        if (needsRandomKind)
        {
            ChangeBlock(lottery.LotBlock(Px, Py));
            needsRandomKind = false;
        }
        else if (hasReserved)
        {
            ChangeBlock(reserved.Type, reserved.CharaType, 0);
            hasReserved = false;
        }
    }

    public void ClearMdPresentFlag() => isDramaPresent = false;

    public void SetItemBox(PazzleTelopBox box) =>
        (ItemBox.ItemType, ItemBox.ItemId, ItemBox.ItemNum) = (box.ItemType, box.ItemId, box.ItemNum);

    // Fall

    public void StartGravityFall()
    {
        if (Gravity.StartFall())
            ChangeCharaFace(board.IsFever() ? CharaFaceType.SHOCK : CharaFaceType.SMILE);
    }

    public void UpdateGravity()
    {
        if (!Gravity.FallExec)
            return;
        Gravity.UpdateSub();
        if (!Gravity.FallExec)
            ChangeCharaFace(Trace ? CharaFaceType.WINK : CharaFaceType.NORMAL);
        else if (Gravity.IsLanding)
            PlayAnimLanding();
    }

    /// <summary>For a present that leaves the board.</summary>
    /// <returns>Whether it landed in this frame.</returns>
    public bool UpdateGravityItemFall()
    {
        if (!Gravity.FallExec)
            return false;
        Gravity.UpdateSub();
        return Gravity.IsLanding;
    }

    void PlayAnim(string clip)
    {
        var anim = GetCurrentAnim();
        if (anim != null)
            anim.Play(clip);
    }

    void ShowItem(string sprite, Color color)
    {
        SpriteItem.SpriteName = sprite;
        SpriteItem.Color = color;
        SetSpriteCharaItem(false, true);
    }

    void HideMarkers() =>
        SpriteGuide.Enabled = SpriteLine.Enabled = SpriteSelect.Enabled = SpriteHint.Enabled = SpriteTraceBg.Enabled = false;
}
