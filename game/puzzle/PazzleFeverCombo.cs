using System.Numerics;

namespace Velmira;

/// <summary>Watches in a fever whose pieces are tapped one after the other, and rewards the units that come together.</summary>
public class PazzleFeverCombo : Component
{
    /// <summary>Faces of the pieces in the chain.</summary>
    const int NormalFace = 1, WinkingFace = 5;

    static readonly Color nameColor = new(1, 1, 1), unitColor = new(1, 0.92f, 0.016f);

    /// <summary>Where the bonus sets out for the score.</summary>
    static readonly Vector2 bonusStartPos = new(0, 250);

    public SceneObject Root;
    public AnimPlayer AnimSuccess;

    /// <summary>Names pop up in them by turns; all have the same number of labels.</summary>
    public AnimPlayer[] AnimTelopArray = [];

    public Label LabelScoreAdd;
    public SceneObject RootSpriteChara;
    public SceneObject[] RootStepArray = [];
    public Sprite[] SpriteCharaArray = [];

    /// <summary>The units of play without login.</summary>
    public PazzleFeverComboData[] DebugComboArray = [];

    public float CharaDistance = 50;
    public int NameTelopFontSize = 30, CombTelopFontSize = 38;

    /// <summary>All units, and those that can come together in this fever.</summary>
    readonly List<PazzleFeverComboData> allUnits = [], possibleUnits = [];

    /// <summary>The characters tapped so far.</summary>
    readonly List<int> chain = [];

    Label[][] telopLabels = [];

    /// <summary>The success that is on the screen.</summary>
    AnimPlayer? playingSuccess;

    int pendingBonus, nextTelop;
    bool isActive;
    kx_SystemSound sound;
    PazzleLocus trails;
    PazzleScore score;
    PazzleBlockRoot board;
    PazzleBlockLot lottery;
    PazzleManager manager;

    protected override void OnCreate()
    {
        sound = kx_uo.GetSound();
        trails = SceneObject.Find<PazzleLocus>();
        score = SceneObject.Find<PazzleScore>();
        board = SceneObject.Find<PazzleBlockRoot>();
        lottery = SceneObject.Find<PazzleBlockLot>();
        manager = SceneObject.Find<PazzleManager>();
    }

    protected override void OnStart()
    {
        RecvServer();
        telopLabels = Array.ConvertAll(AnimTelopArray, static telop => telop.Self.GetAll<Label>(hidden: true));
        AnimSuccess.Self.SetActive(false);
        Root.SetActive(false);
    }

    protected override void OnLateFrame()
    {
        if (!isActive || playingSuccess == null || playingSuccess.NormalizedTime < 1)
            return;
        playingSuccess.Self.SetActive(false);
        playingSuccess = null;
        SetupCharaSprite(false);
        FlyBonusToScore();
    }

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
            if (!WebMasterData.CheckDataType(row.data_type))
                continue;
            string?[] ids = [row.character1_id, row.character2_id, row.character3_id, row.character4_id, row.character5_id, row.character6_id];
            allUnits.Add(new PazzleFeverComboData
            {
                Id = row.id,
                Name = row.name ?? "",
                Bonus = row.point,
                Pattern = [.. ids.Where(static id => !string.IsNullOrEmpty(id)).Select(static id => CharacterCardData.GetCharaNumber(id!))],
            });
        }
    }

    /// <summary>A fever begins or ends. A success that is still on the screen is lost with it.</summary>
    public void SetActive(bool active)
    {
        isActive = active;
        if (active)
        {
            CreateComboActiveList();
            ResetChain();
            SetupCharaSprite(false);
            foreach (var telop in AnimTelopArray)
                telop.Self.SetActive(false);
            nextTelop = 0;
        }
        else if (playingSuccess != null)
        {
            playingSuccess.Self.SetActive(false);
            playingSuccess = null;
        }
        Root.SetActive(active);
    }

    public bool IsActive() => isActive;

    /// <summary>A piece was tapped. The result is always 0.</summary>
    public int EntryBlock(PazzleBlock block)
    {
        if (!isActive || EntryPattern(block.Data.CharaType) is not { } success)
            return 0;
        LabelScoreAdd.Text = success.Bonus.ToString();
        PlayNameTelop(success.Name, unitColor, CombTelopFontSize);

        // The end of the fever would take the bonus of the one before, too.
        if (playingSuccess != null)
            FlyBonusToScore();
        pendingBonus = success.Bonus;
        playingSuccess = AnimSuccess;
        playingSuccess.Self.SetActive(true);
        playingSuccess.Play();
        if (sound != null)
            sound.PlaySe(manager.IsCollection ? "XMAS_BELL_2" : "FEVER_COMBO");
        return 0;
    }

    /// <summary>Adds a character to the chain; gives the unit that she completes, if there is one.</summary>
    public PazzleFeverComboData? EntryPattern(int chara_type)
    {
        if (!possibleUnits.Exists(data => data.Pattern.Contains(chara_type)))
        {
            ResetChain();
            SetupCharaSprite(false);
            return null;
        }
        AddChain(chara_type);
        if (chain.Count >= 2)
        {
            bool begun = false;
            foreach (var data in possibleUnits)
            {
                if (data.Pattern.Count(chain.Contains) != chain.Count)
                    continue;
                begun = true;
                if (chain.Count != data.Pattern.Length)
                    continue;
                SetupCharaSprite(true);
                ResetChain();
                return data;
            }
            if (!begun)
            {
                ResetChain();
                AddChain(chara_type);
            }
        }
        PlayNameTelop(CharacterPiece.Instance.GetPieceCharaName(chara_type), nameColor, NameTelopFontSize);
        SetupCharaSprite(false);
        return null;
    }

    void FlyBonusToScore()
    {
        int bonus = pendingBonus;
        trails.PlayScore(bonusStartPos, () => AddComboBonus(bonus));
    }

    public void AddComboBonus(int bonus)
    {
        score.AddScore(bonus);
        score.UpdateScoreLabel();
    }

    /// <summary>Finds the units whose pieces can fall or lie on the board.</summary>
    public void CreateComboActiveList()
    {
        if (lottery == null)
            return;
        possibleUnits.Clear();
        foreach (var data in allUnits)
        {
            if (CheckComboActiveLot(data, lottery.List) || (lottery.IsBusySub() && CheckComboActiveLot(data, lottery.ListSub)) || CheckComboActiveBlock(data))
                possibleUnits.Add(data);
        }
    }

    public static bool CheckComboActiveLot(PazzleFeverComboData data, List<PazzleBlockLotData> list) =>
        Array.TrueForAll(data.Pattern, chara => list.Exists(lot => lot.CharaType == chara));

    public bool CheckComboActiveBlock(PazzleFeverComboData data) =>
        Array.TrueForAll(data.Pattern, chara => Array.Exists(board.MainBlock, block => block.Data.CharaType == chara));

    public void AddChain(int chara_type)
    {
        chain.Add(chara_type);
        if (chain.Count <= RootStepArray.Length)
            RootStepArray[chain.Count - 1].SetActive(true);
    }

    public void ResetChain()
    {
        chain.Clear();
        foreach (var step in RootStepArray)
            step.SetActive(false);
    }

    public void PlayNameTelop(string name, Color colour, int font_size)
    {
        var telop = AnimTelopArray[nextTelop];
        telop.Self.SetActive(true);
        foreach (var label in telopLabels[nextTelop])
        {
            (label.Text, label.Color, label.FontSize) = (name, colour, font_size);
            label.Self.Position = label.Self.Position with { X = 10 * kx_u.Rand(0, 20) - 100 };
        }
        telop.Play("Play");
        nextTelop = (nextTelop + 1) % AnimTelopArray.Length;
    }

    /// <summary>Shows the pieces of the chain side by side.</summary>
    public void SetupCharaSprite(bool success)
    {
        int count = Math.Min(chain.Count, SpriteCharaArray.Length);
        for (int i = 0; i < SpriteCharaArray.Length; i++)
        {
            var sprite = SpriteCharaArray[i];
            sprite.Self.SetActive(i < count);
            if (i >= count)
                continue;
            CharacterPiece.Instance.SetupSprite(sprite, chain[i], success ? WinkingFace : NormalFace, PazzleData.GetExtraPiece(chain[i]));
            var anim = sprite.Get<AnimPlayer>();
            anim.Enabled = success;
            if (success)
            {
                anim.Play(anim.SetName);
                continue;
            }
            sprite.Alpha = 1;
            (sprite.Self.Scale, sprite.Self.Angles) = (Vector3.One, Vector3.Zero);
        }
        RootSpriteChara.SetActive(count > 0);
        if (count > 0)
            RootSpriteChara.Position = RootSpriteChara.Position with { X = (1 - count) * CharaDistance };
    }
}
