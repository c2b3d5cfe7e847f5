using System.Numerics;

namespace Velmira;

/// <summary>A piece on the puzzle board.</summary>
public partial class PazzleBlock : Component
{
    /// <summary>The seven idol colors, musical notes (BOMB), presents, and the stage-drama piece (MD).</summary>
    public enum BlockType
    {
        LOVELY, POP, COOL, PREMIUM, NATURAL, CEREBU, NOUGHT, BOMB, PRESENT, MD, VALUE,
    }

    public enum CharaFaceType
    {
        NONE, NORMAL, SHOCK, WEAK, SMILE, WINK, VALUE,
    }

    public const int NORMAL_BLOCK_COUNT = 7;

    /// <summary>Sprites for notes, indexed by rank, then by the order in which the notes were created.</summary>
    static readonly string[][] NoteSprites =
    [
        ["piece_100_n1", "piece_101_n2", "piece_102_n3", "piece_103_n4"],
        ["piece_Silver_N1", "piece_Silver_N2", "piece_Silver_N3", "piece_Silver_N4"],
        ["piece_Gold_N1", "piece_Gold_N2", "piece_Gold_N3", "piece_Gold_N4"],
        ["piece_Rainbow_N1", "piece_Rainbow_N2", "piece_Rainbow_N3", "piece_Rainbow_N4"],
    ];

    public Sprite SpriteChara, SpriteItem, SpriteGuide, SpriteLine, SpriteSelect, SpriteHint, SpriteTraceBg;
    public SceneObject TransformHint;

    /// <summary>Background sprites for traced pieces, indexed by the rank of the note that they would create.</summary>
    public string[] TraceBgSpriteName = [];

    /// <summary>Color of the stage-drama piece while it can't be used.</summary>
    public Color MDDisableColor = new(0, 0, 0);

    /// <summary>Type and subtype scheduled for the next refill, or null. See <see cref="SetupBlockType"/>.</summary>
    (BlockType Type, int Subtype)? nextType;

    bool willBeRandom, isDramaPresent;
    PazzleBlockRoot board;
    PazzleBlockLot piecePicker;
    AnimPlayer fallAnim, charaAnim, itemAnim;

    /// <summary>Whether the piece is on the board. If not, it waits above the board for the next refill.</summary>
    public bool IsActive { get; private set; }

    public int Px { get; private set; }

    public int Py { get; private set; }

    public PazzleBlockData Data { get; } = new();

    public PazzleBlockGravity Gravity { get; private set; }

    /// <summary>Contents of the piece if it is a present.</summary>
    public PazzleTelopBox ItemBox { get; } = new(PazzleItem.ItemType.TENSION_UP, 0);

    /// <summary>Object shown in place of the piece's own sprites, or null.</summary>
    public SceneObject? OverrideObj { get; private set; }

    public bool IsIdol => Data.Type <= BlockType.NOUGHT;

    protected override void OnCreate()
    {
        fallAnim = Get<AnimPlayer>();
        Gravity = Get<PazzleBlockGravity>();
    }

    // Type

    public static PazzleBlock CreateBlock(
        PazzleBlockRoot root, PazzleBlockLot lot, SceneObject template, int px, int py, BlockType type, int param)
    {
        var clone = template.Clone();
        clone.Name = $"{template.Name}{px}_{py}";
        // The template is hidden after the first board has been created, so later clones start hidden, too.
        clone.SetActive(true);

        var block = clone.Get<PazzleBlock>();
        block.IsActive = true;
        block.board = root;
        block.piecePicker = lot;
        block.charaAnim = block.SpriteChara.Get<AnimPlayer>();
        block.itemAnim = block.SpriteItem.Get<AnimPlayer>();
        block.SetupBlock(px, py, type, param);

        if (root.PieceAtlasAB != null)
        {
            block.SpriteItem.Atlas = root.PieceAtlasAB;
            block.SpriteItem.SpriteName = "PZL_box_0";
        }

        block.HideMarkers();
        block.SetSpriteCharaItem(chara_enable: true, item_enable: false);
        return block;
    }

    public void SetupBlock(int px, int py, BlockType type, int param)
    {
        Px = px;
        Py = py;
        Gravity.SetTargetY(board.GetCellY(py));
        SetupBlockType(type, param);
    }

    /// <param name="param1">The character number, the type of the present or the index of the note.</param>
    /// <param name="param2">For a note, the length of the chain that created it.</param>
    public void SetupBlockType(BlockType type, int param1, int param2 = 0)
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
                SetSpriteCharaItem(chara_enable: true, item_enable: false);
                break;
        }

        DisableCurrentAnim();
        Data.Type = type;
    }

    public void SetupBlockBomb(int bomb_cnt, int trace_cnt)
    {
        int rank = Math.Clamp(board.GetBombChangeRank(trace_cnt), 0, NoteSprites.Length - 1);
        string[] sprites = NoteSprites[rank];
        Data.Bomb = bomb_cnt;
        ShowItem(sprites[Math.Clamp(bomb_cnt, 0, sprites.Length - 1)], new Color(1, 1, 1));
    }

    /// <param name="num">The <see cref="PazzleItem.ItemType"/> of the present.</param>
    public void SetupBlockPresent(int num)
    {
        Data.Present = num;
        ShowItem(board.GetItemSpriteName(num), new Color(1, 1, 1));
    }

    public void SetupBlockMd() => ShowItem("piece_md", MDDisableColor);

    public void ChangeBlock(PazzleBlockLotData data) => ChangeBlock(data.Type, data.CharaType);

    /// <inheritdoc cref="SetupBlockType"/>
    public void ChangeBlock(BlockType type, int param1, int param2 = 0)
    {
        SetOverrideObject(null);
        SetupBlockType(type, param1, param2);
        SetBackGuide(false);
        if (SpriteHint.Enabled)
            board.RestartHint();

        SpriteSelect.Enabled = SpriteTraceBg.Enabled = false;
        DisableTraceLine(from_clear: true);
        Trace = isTouched = false;
    }

    public void ChangeCharaFace(CharaFaceType face) =>
        CharacterPiece.Instance.SetupSprite(SpriteChara, Data.CharaType, (int)face, PazzleData.GetExtraPiece(Data.CharaType));

    // Appearance

    public void SetActive(bool active)
    {
        IsActive = active;
        HideMarkers();
        // If a matching piece drops in during a trace, it must show its guide immediately.
        SpriteGuide.Enabled = active && matchesTrace;
        SetSpriteCharaItem(chara_enable: active, item_enable: false);
    }

    public void SetSpriteCharaItem(bool chara_enable, bool item_enable)
    {
        SpriteChara.Enabled = chara_enable;
        SpriteItem.Enabled = item_enable;
    }

    /// <summary>Hides all sprites except the item. Used for presents that are being collected.</summary>
    public void ShowItemOnly()
    {
        foreach (var sprite in new[] { SpriteChara, SpriteGuide, SpriteLine, SpriteSelect, SpriteHint, SpriteTraceBg })
            sprite.Self.SetActive(false);
    }

    /// <param name="rate">Scale factor for the idol and item sprites.</param>
    /// <param name="b_size">New cell size, which is also the width and height of all markers.</param>
    public void SetSpriteSize(float rate, int b_size)
    {
        foreach (var sprite in new[] { SpriteChara, SpriteItem })
        {
            sprite.Width = (int)(sprite.Width * rate);
            sprite.Height = (int)(sprite.Height * rate);
        }

        foreach (var sprite in new[] { SpriteGuide, SpriteLine, SpriteSelect, SpriteHint, SpriteTraceBg })
            sprite.Width = sprite.Height = b_size;
    }

    public void SetOverrideObject(SceneObject? override_obj)
    {
        if (override_obj != null)
        {
            OverrideObj = override_obj;
            OverrideObj.SetActive(true);
            SetSpriteCharaItem(chara_enable: false, item_enable: false);
        }
        else if (OverrideObj != null)
        {
            OverrideObj.SetActive(false);
            OverrideObj = null;
            // Show both sprites for now. The caller then changes or erases the piece, which hides the unneeded ones.
            SetSpriteCharaItem(chara_enable: true, item_enable: true);
        }
    }

    public void UpdateOverrideObj()
    {
        if (OverrideObj != null && OverrideObj.Active)
            OverrideObj.Position = Self.Position;
    }

    public void SetHintGuide(bool enable) => SpriteHint.Enabled = enable;

    public AnimPlayer? GetCurrentAnim()
    {
        if (SpriteChara.Enabled)
            return charaAnim;
        return SpriteItem.Enabled ? itemAnim : null;
    }

    public void DisableCurrentAnim()
    {
        var anim = GetCurrentAnim();
        if (anim == null)
            return;

        anim.Enabled = false;
        anim.Self.Scale = Vector3.One;
        anim.Self.Position = Vector3.Zero;
    }

    public void PlayAnimTrace() => PlayAnim("piece_touch");

    public void PlayAnimLanding() => PlayAnim("piece_fall");

    public void StartFallAnim() => fallAnim.Play();

    // Refills

    /// <summary>Sets the piece's cell. Returns whether the cell has changed.</summary>
    public bool ChangePosNum(int px, int py)
    {
        bool changed = px != Px || py != Py;
        Px = px;
        Py = py;
        return changed;
    }

    /// <summary>Changes the piece's type at the next refill.</summary>
    /// <param name="md_present">
    /// Whether the new type is a present from a stage drama. Refills keep this present until it has been collected.
    /// </param>
    public void SetNextReserve(BlockType type, int param, bool md_present)
    {
        nextType = (type, param);
        willBeRandom = false;
        isDramaPresent = md_present;
    }

    public bool IsNextReserve() => nextType != null;

    /// <summary>
    /// Sets whether the next refill turns this piece into a random one. Has no effect if the piece is a present from a
    /// stage drama or if another type has already been scheduled.
    /// </summary>
    public void SetLotReserve(bool reserve)
    {
        if (nextType == null && !isDramaPresent)
            willBeRandom = reserve;
    }

    /// <summary>Applies the change of type scheduled for this refill, if any.</summary>
    public void LotReserve()
    {
        if (willBeRandom)
        {
            ChangeBlock(piecePicker.LotBlock(Px, Py));
            willBeRandom = false;
        }
        else if (nextType is { } next)
        {
            ChangeBlock(next.Type, next.Subtype);
            nextType = null;
        }
    }

    public void ClearMdPresentFlag() => isDramaPresent = false;

    public void SetItemBox(PazzleTelopBox box) => ItemBox.CopyFrom(box);

    // Falling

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

    /// <summary>Continues a present's fall to the bottom row. Returns whether it landed in this frame.</summary>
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
        SetSpriteCharaItem(chara_enable: false, item_enable: true);
    }

    void HideMarkers() =>
        SpriteGuide.Enabled = SpriteLine.Enabled = SpriteSelect.Enabled = SpriteHint.Enabled = SpriteTraceBg.Enabled = false;
}
