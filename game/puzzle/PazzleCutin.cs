namespace Velmira;

/// <summary>Full-screen animations for skills, stage dramas and fevers. The stage waits while one is playing.</summary>
public class PazzleCutin : Component
{
    /// <summary>
    /// Cut-ins for an idol's skill (SINGLE), a stage drama (MAKING) and a fever (EXCELLENT). FERRIMO isn't used.
    /// </summary>
    public enum CutinType
    {
        FERRIMO, SINGLE, MAKING, EXCELLENT, VALUE,
    }

    const int SkillTextureSize = 840, DramaTextureSize = 800;

    /// <summary>The animations, by <see cref="CutinType"/>.</summary>
    public AnimPlayer[] AnimArray = [];

    public Picture TexSingleChara;
    public Label SkillName, SkillText;
    public Picture[] TexMakingCharaArray = [];
    public Picture TexMakingBg, TexMakingName, ExcellentTexObj;

    /// <summary>Shows the score bonus of the fever while the notes are bursting.</summary>
    public SceneObject BombSign;
    public Label BombScoreUp;

    AnimPlayer? playingAnim;
    Action? endCallback;
    Texture? excellentTexture;
    PazzleCharaDeck deck;

    protected override void OnCreate() => deck = SceneObject.Find<PazzleCharaDeck>();

    protected override void OnStart()
    {
        const string Name = "Character/PZL_cutin_excellent";
        if (PazzleData.HasSpecialFever)
            excellentTexture = CommonResourceLoad.LoadTextureBin(Name + "_ext", target: null, isEncrypted: false);
        if (excellentTexture == null)
            excellentTexture = CommonResourceLoad.LoadTextureBin(Name, target: null, isEncrypted: false);

        Common.SetTexture(ExcellentTexObj, excellentTexture);
        OffBombScoreUp();
    }

    protected override void OnLateFrame()
    {
        if (playingAnim == null || playingAnim.NormalizedTime < 1)
            return;
        playingAnim.Self.SetActive(false);
        playingAnim = null;
        Once.Run(ref endCallback);
    }

    /// <summary>Plays a cut-in. Does nothing if another one is playing; the callback is then never called.</summary>
    /// <param name="slot">The position of the idol who uses her skill.</param>
    /// <param name="text">Text for the first label of the cut-in. If null, the label keeps its text.</param>
    public void Play(CutinType type, int slot, string? text, Action? callback)
    {
        if (IsPlay() || (int)type >= AnimArray.Length)
            return;

        playingAnim = AnimArray[(int)type];
        playingAnim.Self.SetActive(true);

        if (text != null && playingAnim.Self.GetInChildren<Label>() is { } label)
            label.Text = text;
        if (type == CutinType.SINGLE)
            ShowSkill(slot);
        endCallback = callback;
    }

    public bool IsPlay() => playingAnim != null;

    void ShowSkill(int num)
    {
        if (num < deck.ObjectDeckArray.Length)
            Common.SetTrimmingTexture(holder: null, TexSingleChara, deck.GetWholeTexture(num), SkillTextureSize, offset_x: 0, offset_y: 0);

        if (PazzleSkill.Instance.GetSlotData((PazzleSkill.SkillSlotNum)num) is not { } skill)
            return;
        SkillName.Text = skill.Name;
        SkillText.Text = skill.Desc;
    }

    /// <summary>Loads the images for the cut-in of the team's stage drama.</summary>
    /// <param name="making_id">Number of the stage drama.</param>
    public void SetupMaking(List<PazzleCharaData> chara_list, int making_id)
    {
        for (int i = 0; i < TexMakingCharaArray.Length && i < chara_list.Count; i++)
            Common.SetTrimmingTexture(holder: null, TexMakingCharaArray[i], deck.GetWholeTexture(i), DramaTextureSize, offset_x: 0, offset_y: 0);
        string id = making_id.ToString("0000");
        TexMakingBg.Texture = CommonResourceLoad.LoadTextureMakingBg("mkg_bg_" + id);
        TexMakingName.Texture = CommonResourceLoad.LoadTextureMakingName("mkg_name_" + id);
    }

    /// <summary>Shows the score bonus of the fever.</summary>
    /// <param name="up">The bonus in percent.</param>
    public void OnBombScoreUp(int up)
    {
        BombScoreUp.Text = "いいね♥  " + (up + 100) + "%";
        BombSign.SetActive(true);
    }

    public void OffBombScoreUp() => BombSign.SetActive(false);

    public void Release()
    {
        foreach (var picture in (Picture[])[TexMakingBg, TexMakingName, ExcellentTexObj])
        {
            if (picture.Texture != null)
                picture.Texture.End();
            picture.Texture = null;
        }
    }
}
