using System.Numerics;
using net;

namespace Velmira;

/// <summary>Gives a bonus if the player taps all members of a unit one after the other during a fever.</summary>
public class PazzleFeverCombo : Component
{
    static readonly Color NameColor = new(1, 1, 1), UnitColor = new(1, 0.92f, 0.016f);

    /// <summary>Position from which the bonus flies to the score.</summary>
    static readonly Vector2 BonusStartPos = new(0, 250);

    public SceneObject Root;
    public AnimPlayer AnimSuccess;

    /// <summary>Banners that show the names of tapped characters and completed units. They are used in turn.</summary>
    public AnimPlayer[] AnimTelopArray = [];

    public Label LabelScoreAdd;
    public SceneObject RootSpriteChara;
    public SceneObject[] RootStepArray = [];
    public Sprite[] SpriteCharaArray = [];

    /// <summary>Sample units, used when the player isn't logged in.</summary>
    public PazzleFeverComboData[] DebugComboArray = [];

    public float CharaDistance = 50;
    public int NameTelopFontSize = 30, CombTelopFontSize = 38;

    // All units, and the units that can be completed in this fever.
    readonly List<PazzleFeverComboData> allUnits = [], possibleUnits = [];

    /// <summary>The characters that the player has tapped for the current unit.</summary>
    readonly List<int> tappedCharacters = [];

    Label[][] telopLabels = [];

    /// <summary>The success animation, or null if it isn't playing.</summary>
    AnimPlayer? playingAnimation;

    int pendingBonus, nextTelopIndex;
    bool isActive;
    kx_SystemSound sound;
    PazzleLocus trails;
    PazzleScore score;
    PazzleBlockRoot board;
    PazzleBlockLot piecePicker;
    PazzleManager manager;

    protected override void OnCreate()
    {
        sound = kx_uo.GetSound();
        trails = SceneObject.Find<PazzleLocus>();
        score = SceneObject.Find<PazzleScore>();
        board = SceneObject.Find<PazzleBlockRoot>();
        piecePicker = SceneObject.Find<PazzleBlockLot>();
        manager = SceneObject.Find<PazzleManager>();
    }

    protected override void OnStart()
    {
        RecvServer();
        telopLabels = Array.ConvertAll(AnimTelopArray, static telop => telop.Self.GetAll<Label>(includeHidden: true));
        AnimSuccess.Self.SetActive(false);
        Root.SetActive(false);
    }

    protected override void OnLateFrame()
    {
        if (!isActive || playingAnimation == null || playingAnimation.NormalizedTime < 1)
            return;

        playingAnimation.Self.SetActive(false);
        playingAnimation = null;
        // Replace the faces of the completed unit with those tapped since then, if any.
        SetupCharaSprite(success: false);
        SendBonusToScore();
    }

    /// <summary>Loads the units from the master data.</summary>
    public void RecvServer()
    {
        allUnits.Clear();

        if (!WebMasterData.Instance.IsRecv)
        {
            allUnits.AddRange(DebugComboArray.Where(static data => data.Active));
            return;
        }

        foreach (var row in WebMasterData.Instance.Master.masterCombo ?? [])
        {
            if (row.IsInUse)
                allUnits.Add(CreateUnit(row));
        }
    }

    static PazzleFeverComboData CreateUnit(MasterCombo row)
    {
        string?[] ids =
        [
            row.character1_id, row.character2_id, row.character3_id,
            row.character4_id, row.character5_id, row.character6_id,
        ];
        var members = ids.Where(static id => !string.IsNullOrEmpty(id));

        return new PazzleFeverComboData
        {
            Id = row.id,
            Name = row.name ?? "",
            Bonus = row.point,
            Pattern = [.. members.Select(static id => CharacterCardData.GetCharaNumber(id!))],
        };
    }

    /// <summary>Called when a fever starts or ends. A bonus still on display when the fever ends is lost.</summary>
    public void SetActive(bool active)
    {
        isActive = active;
        if (active)
        {
            CreateComboActiveList();
            ResetChain();
            SetupCharaSprite(success: false);

            foreach (var telop in AnimTelopArray)
                telop.Self.SetActive(false);
            nextTelopIndex = 0;
        }
        else if (playingAnimation != null)
        {
            playingAnimation.Self.SetActive(false);
            playingAnimation = null;
        }

        Root.SetActive(active);
    }

    public bool IsActive() => isActive;

    /// <summary>Called when a piece is tapped. Always returns 0.</summary>
    public int EntryBlock(PazzleBlock block)
    {
        if (isActive && EntryPattern(block.Data.CharaType) is { } completed)
            ShowBonus(completed);
        return 0;
    }

    void ShowBonus(PazzleFeverComboData unit)
    {
        LabelScoreAdd.Text = unit.Bonus.ToString();
        PlayNameTelop(unit.Name, UnitColor, CombTelopFontSize);

        // Add the previous bonus to the score now. This usually happens at the end of its animation, but the animation
        // restarts for the new bonus.
        if (playingAnimation != null)
            SendBonusToScore();

        pendingBonus = unit.Bonus;
        playingAnimation = AnimSuccess;
        playingAnimation.Self.SetActive(true);
        playingAnimation.Play();

        if (sound != null)
            sound.PlaySe(manager.IsCollection ? "XMAS_BELL_2" : "FEVER_COMBO");
    }

    /// <summary>Called when a character is tapped. Returns the unit that is now complete, or null.</summary>
    public PazzleFeverComboData? EntryPattern(int chara_type)
    {
        bool isInAnyUnit = possibleUnits.Exists(unit => unit.Pattern.Contains(chara_type));
        if (!isInAnyUnit)
        {
            ResetChain();
            SetupCharaSprite(success: false);
            return null;
        }

        AddChain(chara_type);
        if (FindCompletedUnit() is { } completed)
        {
            SetupCharaSprite(success: true);
            ResetChain();
            return completed;
        }

        bool canContinue = possibleUnits.Exists(IsInProgress);
        if (!canContinue)
        {
            // Start over with the current character.
            ResetChain();
            AddChain(chara_type);
        }

        PlayNameTelop(CharacterPiece.Instance.GetPieceCharaName(chara_type), NameColor, NameTelopFontSize);
        SetupCharaSprite(success: false);
        return null;
    }

    /// <summary>Returns the unit whose members have all been tapped, or null. A single idol isn't a unit.</summary>
    PazzleFeverComboData? FindCompletedUnit()
    {
        int count = tappedCharacters.Count;
        return count < 2 ? null : possibleUnits.Find(unit => unit.Pattern.Length == count && IsInProgress(unit));
    }

    /// <summary>Returns whether the tapped characters are distinct members of the given unit.</summary>
    bool IsInProgress(PazzleFeverComboData unit) => unit.Pattern.Count(tappedCharacters.Contains) == tappedCharacters.Count;

    void SendBonusToScore()
    {
        int bonus = pendingBonus;
        trails.PlayScore(BonusStartPos, () => AddComboBonus(bonus));
    }

    public void AddComboBonus(int bonus)
    {
        score.AddScore(bonus);
        score.UpdateScoreLabel();
    }

    /// <summary>Finds the units whose members are all on the board, or can all drop onto it.</summary>
    public void CreateComboActiveList()
    {
        if (piecePicker == null)
            return;

        possibleUnits.Clear();
        foreach (var unit in allUnits)
        {
            bool isPossible = CanAllMembersAppear(unit) || CheckComboActiveBlock(unit);
            if (isPossible)
                possibleUnits.Add(unit);
        }
    }

    /// <summary>Returns whether all members of a unit can drop onto the board.</summary>
    bool CanAllMembersAppear(PazzleFeverComboData unit)
    {
        if (CheckComboActiveLot(unit, piecePicker.List))
            return true;
        return piecePicker.IsBusySub() && CheckComboActiveLot(unit, piecePicker.ListSub);
    }

    /// <summary>Returns whether a list contains all members of a unit.</summary>
    public static bool CheckComboActiveLot(PazzleFeverComboData data, List<PazzleBlockLotData> list) =>
        Array.TrueForAll(data.Pattern, chara => list.Exists(lot => lot.CharaType == chara));

    /// <summary>Returns whether all members of a unit are on the board.</summary>
    public bool CheckComboActiveBlock(PazzleFeverComboData data) =>
        Array.TrueForAll(data.Pattern, chara => Array.Exists(board.MainBlock, block => block.Data.CharaType == chara));

    /// <summary>Adds a tapped character and lights up the next step of the display.</summary>
    public void AddChain(int chara_type)
    {
        tappedCharacters.Add(chara_type);
        if (tappedCharacters.Count <= RootStepArray.Length)
            RootStepArray[tappedCharacters.Count - 1].SetActive(true);
    }

    public void ResetChain()
    {
        tappedCharacters.Clear();
        foreach (var step in RootStepArray)
            step.SetActive(false);
    }

    public void PlayNameTelop(string name, Color color, int font_size)
    {
        // The labels appear at random positions up to this distance from the center.
        const int MaxOffset = 100, OffsetStep = 10;

        var telop = AnimTelopArray[nextTelopIndex];
        telop.Self.SetActive(true);

        foreach (var label in telopLabels[nextTelopIndex])
        {
            label.Text = name;
            label.Color = color;
            label.FontSize = font_size;

            int x = OffsetStep * kx_u.Rand(0, 2 * MaxOffset / OffsetStep) - MaxOffset;
            label.Self.Position = label.Self.Position with { X = x };
        }

        telop.Play("Play");
        nextTelopIndex = (nextTelopIndex + 1) % AnimTelopArray.Length;
    }

    /// <summary>Shows the faces of the tapped characters side by side.</summary>
    public void SetupCharaSprite(bool success)
    {
        int count = Math.Min(tappedCharacters.Count, SpriteCharaArray.Length);
        for (int i = 0; i < SpriteCharaArray.Length; i++)
        {
            SpriteCharaArray[i].Self.SetActive(i < count);
            if (i < count)
                SetupCharaSprite(SpriteCharaArray[i], tappedCharacters[i], success);
        }

        RootSpriteChara.SetActive(count > 0);
        if (count > 0)
            RootSpriteChara.Position = RootSpriteChara.Position with { X = (1 - count) * CharaDistance };
    }

    static void SetupCharaSprite(Sprite sprite, int chara, bool success)
    {
        var face = success ? PazzleBlock.CharaFaceType.WINK : PazzleBlock.CharaFaceType.NORMAL;
        CharacterPiece.Instance.SetupSprite(sprite, chara, (int)face, PazzleData.GetExtraPiece(chara));

        var anim = sprite.Get<AnimPlayer>();
        anim.Enabled = success;

        if (success)
        {
            anim.Play(anim.SetName);
            return;
        }

        sprite.Alpha = 1;
        sprite.Self.Scale = Vector3.One;
        sprite.Self.Angles = Vector3.Zero;
    }
}
