namespace Velmira;

/// <summary>The pictures that fill the screen for a moment and hold the stage meanwhile.</summary>
public class PazzleCutin : Component
{
    /// <summary>The first one is never played.</summary>
    public enum CutinType
    {
        FERRIMO, SINGLE, MAKING, EXCELLENT, VALUE,
    }

    const int SkillTextureSize = 840, DramaTextureSize = 800;

    /// <summary>By <see cref="CutinType"/>.</summary>
    public AnimPlayer[] AnimArray = [];

    public Picture TexSingleChara;
    public Label SkillName, SkillText;
    public Picture[] TexMakingCharaArray = [];
    public Picture TexMakingBg, TexMakingName, ExcellentTexObj;

    /// <summary>What the notes that go off will add in their fever.</summary>
    public SceneObject BombSign;
    public Label BombScoreUp;

    AnimPlayer? playing;
    Action? endCallback;
    Texture? excellentTexture;
    PazzleCharaDeck deck;

    protected override void OnCreate() => deck = SceneObject.Find<PazzleCharaDeck>();

    protected override void OnStart()
    {
        const string Name = "Character/PZL_cutin_excellent";
        if (PazzleData.EnableGlimtide && PazzleData.SpattackCharaCnt > 0)
            excellentTexture = CommonResourceLoad.LoadTextureBin(Name + "_ext", null, false);
        if (excellentTexture == null)
            excellentTexture = CommonResourceLoad.LoadTextureBin(Name, null, false);
        Common.SetTexture(ExcellentTexObj, excellentTexture);
        OffBombScoreUp();
    }

    protected override void OnLateFrame()
    {
        if (playing == null || playing.NormalizedTime < 1)
            return;
        playing.Self.SetActive(false);
        playing = null;
        Once.Run(ref endCallback);
    }

    /// <summary>Nothing happens while another one plays; its callback is forgotten.</summary>
    /// <param name="slot">Whose skill it is.</param>
    /// <param name="text">For the first label of the cut-in; null leaves it as it is.</param>
    public void Play(CutinType type, int slot, string? text, Action? callback)
    {
        if (IsPlay() || (int)type >= AnimArray.Length)
            return;
        playing = AnimArray[(int)type];
        playing.Self.SetActive(true);
        if (text != null && playing.Self.GetInChildren<Label>() is { } label)
            label.Text = text;
        if (type == CutinType.SINGLE)
            ShowSkill(slot);
        endCallback = callback;
    }

    public bool IsPlay() => playing != null;

    void ShowSkill(int num)
    {
        if (num < deck.ObjectDeckArray.Length)
            Common.SetTrimmingTexture(null, TexSingleChara, deck.GetWholeTexture(num), SkillTextureSize, 0, 0);
        if (PazzleSkill.Instance.GetSlotData((PazzleSkill.SkillSlotNum)num) is not { } skill)
            return;
        (SkillName.Text, SkillText.Text) = (skill.Name, skill.Desc);
    }

    /// <param name="making_id">Number of the team's stage drama.</param>
    public void SetupMaking(List<PazzleCharaData> chara_list, int making_id)
    {
        for (int i = 0; i < TexMakingCharaArray.Length && i < chara_list.Count; i++)
            Common.SetTrimmingTexture(null, TexMakingCharaArray[i], deck.GetWholeTexture(i), DramaTextureSize, 0, 0);
        string id = making_id.ToString("0000");
        TexMakingBg.Texture = CommonResourceLoad.LoadTextureMakingBg("mkg_bg_" + id);
        TexMakingName.Texture = CommonResourceLoad.LoadTextureMakingName("mkg_name_" + id);
    }

    /// <param name="up">Percent above the ordinary score.</param>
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
