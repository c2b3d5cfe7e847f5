using System.Numerics;

namespace Velmira;

/// <summary>Watches in a fever whose pieces are tapped one after the other, and rewards the units that come together.</summary>
public class PazzleFeverCombo : Component
{
    /// <summary>Faces of the pieces in the chain.</summary>
    const int NormalFace = 1, WinkingFace = 5;

    static readonly Color nameColor = new(1, 1, 1), unitColor = new(1, 0.92f, 0.016f);

    /// <summary>Where the bonus sets out for the score.</summary>
    static readonly Vector2 bonusPos = new(0, 250);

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
    readonly List<PazzleFeverComboData> m_list_base = [], m_list = [];

    /// <summary>The characters tapped so far.</summary>
    readonly List<int> m_chain = [];

    Label[][] AnimTelopLabel = [];

    /// <summary>The success that is on the screen.</summary>
    AnimPlayer? m_anim;

    int m_bonus_score, m_telop_num;
    bool m_active;
    kx_SystemSound m_sound;
    PazzleLocus m_locus;
    PazzleScore m_score;
    PazzleBlockRoot m_block;
    PazzleBlockLot m_lot;
    PazzleManager m_manager;

    protected override void OnCreate()
    {
        m_sound = kx_uo.GetSound();
        m_locus = SceneObject.Find<PazzleLocus>();
        m_score = SceneObject.Find<PazzleScore>();
        m_block = SceneObject.Find<PazzleBlockRoot>();
        m_lot = SceneObject.Find<PazzleBlockLot>();
        m_manager = SceneObject.Find<PazzleManager>();
    }

    protected override void OnStart()
    {
        RecvServer();
        AnimTelopLabel = Array.ConvertAll(AnimTelopArray, static telop => telop.Self.GetAll<Label>(hidden: true));
        AnimSuccess.Self.SetActive(false);
        Root.SetActive(false);
    }

    protected override void OnLateFrame()
    {
        if (!m_active || m_anim == null || m_anim.NormalizedTime < 1)
            return;
        m_anim.Self.SetActive(false);
        m_anim = null;
        SetupCharaSprite(false);
        SendBonus();
    }

    public void RecvServer()
    {
        m_list_base.Clear();
        if (!WebMasterData.Instance.IsRecv)
        {
            m_list_base.AddRange(DebugComboArray.Where(static data => data.Active));
            return;
        }
        foreach (var row in WebMasterData.Instance.Master.masterCombo ?? [])
        {
            if (!WebMasterData.CheckDataType(row.data_type))
                continue;
            string?[] ids = [row.character1_id, row.character2_id, row.character3_id, row.character4_id, row.character5_id, row.character6_id];
            m_list_base.Add(new PazzleFeverComboData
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
        m_active = active;
        if (active)
        {
            CreateComboActiveList();
            ResetChain();
            SetupCharaSprite(false);
            foreach (var telop in AnimTelopArray)
                telop.Self.SetActive(false);
            m_telop_num = 0;
        }
        else if (m_anim != null)
        {
            m_anim.Self.SetActive(false);
            m_anim = null;
        }
        Root.SetActive(active);
    }

    public bool IsActive() => m_active;

    /// <summary>A piece was tapped. The result is always 0.</summary>
    public int EntryBlock(PazzleBlock block)
    {
        if (!m_active || EntryPattern(block.Data.CharaType) is not { } success)
            return 0;
        LabelScoreAdd.Text = success.Bonus.ToString();
        PlayNameTelop(success.Name, unitColor, CombTelopFontSize);

        // The end of the fever would take the bonus of the one before, too.
        if (m_anim != null)
            SendBonus();
        m_bonus_score = success.Bonus;
        m_anim = AnimSuccess;
        m_anim.Self.SetActive(true);
        m_anim.Play();
        if (m_sound != null)
            m_sound.PlaySe(m_manager.IsCollection ? "XMAS_BELL_2" : "FEVER_COMBO");
        return 0;
    }

    /// <summary>Adds a character to the chain; gives the unit that she completes, if there is one.</summary>
    public PazzleFeverComboData? EntryPattern(int chara_type)
    {
        if (!m_list.Exists(data => data.Pattern.Contains(chara_type)))
        {
            ResetChain();
            SetupCharaSprite(false);
            return null;
        }
        AddChain(chara_type);
        if (m_chain.Count >= 2)
        {
            bool begun = false;
            foreach (var data in m_list)
            {
                if (data.Pattern.Count(m_chain.Contains) != m_chain.Count)
                    continue;
                begun = true;
                if (m_chain.Count != data.Pattern.Length)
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

    void SendBonus()
    {
        int bonus = m_bonus_score;
        m_locus.PlayScore(bonusPos, () => AddComboBonus(bonus));
    }

    public void AddComboBonus(int bonus)
    {
        m_score.AddScore(bonus);
        m_score.UpdateScoreLabel();
    }

    /// <summary>Finds the units whose pieces can fall or lie on the board.</summary>
    public void CreateComboActiveList()
    {
        if (m_lot == null)
            return;
        m_list.Clear();
        foreach (var data in m_list_base)
        {
            if (CheckComboActiveLot(data, m_lot.List) || (m_lot.IsBusySub() && CheckComboActiveLot(data, m_lot.ListSub)) || CheckComboActiveBlock(data))
                m_list.Add(data);
        }
    }

    public static bool CheckComboActiveLot(PazzleFeverComboData data, List<PazzleBlockLotData> list) =>
        Array.TrueForAll(data.Pattern, chara => list.Exists(lot => lot.CharaType == chara));

    public bool CheckComboActiveBlock(PazzleFeverComboData data) =>
        Array.TrueForAll(data.Pattern, chara => Array.Exists(m_block.MainBlock, block => block.Data.CharaType == chara));

    public void AddChain(int chara_type)
    {
        m_chain.Add(chara_type);
        if (m_chain.Count <= RootStepArray.Length)
            RootStepArray[m_chain.Count - 1].SetActive(true);
    }

    public void ResetChain()
    {
        m_chain.Clear();
        foreach (var step in RootStepArray)
            step.SetActive(false);
    }

    public void PlayNameTelop(string name, Color colour, int font_size)
    {
        var telop = AnimTelopArray[m_telop_num];
        telop.Self.SetActive(true);
        foreach (var label in AnimTelopLabel[m_telop_num])
        {
            (label.Text, label.Color, label.FontSize) = (name, colour, font_size);
            label.Self.Position = label.Self.Position with { X = 10 * kx_u.Rand(0, 20) - 100 };
        }
        telop.Play("Play");
        m_telop_num = (m_telop_num + 1) % AnimTelopArray.Length;
    }

    /// <summary>Shows the pieces of the chain side by side.</summary>
    public void SetupCharaSprite(bool success)
    {
        int count = Math.Min(m_chain.Count, SpriteCharaArray.Length);
        for (int i = 0; i < SpriteCharaArray.Length; i++)
        {
            var sprite = SpriteCharaArray[i];
            sprite.Self.SetActive(i < count);
            if (i >= count)
                continue;
            CharacterPiece.Instance.SetupSprite(sprite, m_chain[i], success ? WinkingFace : NormalFace, PazzleData.GetExtraPiece(m_chain[i]));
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
