using System.Numerics;

namespace Velmira;

/// <summary>The result of an evolution. Shows how the card changes, then its new stats and skills.</summary>
public class SceneCharaEvolutionAnime : CardResultAnimation
{
    public Picture TexChara;
    public Picture TexCharaEvol;

    /// <summary>The main animation.</summary>
    public AnimPlayer AnimParam;

    public kx_UiAnimHelper AnimSuccessHelper;
    public SceneObject Bg;

    /// <summary>Panel at the end of the animation. Shown immediately if the player skips it.</summary>
    public SceneObject Dialog;

    public Label LabelLevel;
    public Label LabelLuck;
    public Label LabelIine;
    public Label LabelSkill;
    public Label LabelSkillDesc;
    public Label LabelMaking;
    public Label LabelMakingDesc;
    public TweenAlpha SkillAlpha;
    public TweenAlpha MakingAlpha;
    public FriendPieceSlot[] FriendArray = [];

    /// <summary>Decoration that becomes transparent when the player skips the animation.</summary>
    public TweenAlpha[] VanishAlpha = [];

    public SceneObject[] AnchorArray = [];

    readonly List<CharacterFriendData> friendList = [];
    SkillTextSwitcher skillTexts;
    float[] initialAlphas = [];
    bool isResultOpen;
    bool m_skip;
    bool areSkillsShown;

    bool IsAnimationFinished => m_skip || AnimParam.NormalizedTime >= 1;

    /// <param name="chara">The card before the evolution.</param>
    /// <param name="evol">The card after the evolution.</param>
    public void Setup(CharacterCardData chara, CharacterCardData evol)
    {
        Root.Self.SetActive(true);
        TexChara.Texture = chara.LoadTexCard();
        TexCharaEvol.Texture = evol.LoadTexCard();
        ShowStats(evol);
        RestartAnimation();
        isResultOpen = true;
    }

    public override void UnloadTexture()
    {
        CharacterData.Instance.UnloadTexture(TexChara.Texture);
        CharacterData.Instance.UnloadTexture(TexCharaEvol.Texture);
        TexChara.Texture = TexCharaEvol.Texture = null;
    }

    protected override void OnCreate()
    {
        skillTexts = new SkillTextSwitcher(SkillAlpha, MakingAlpha);
        initialAlphas = [.. VanishAlpha.Select(static alpha => alpha.Value)];
    }

    protected override void OnStart()
    {
        base.OnStart();
        foreach (var anchor in AnchorArray)
            Common.BringAnchorPosY(Root, anchor);
    }

    protected override void OnFrame()
    {
        if (isResultOpen && IsAnimationFinished)
            UpdateResult();
        if (areSkillsShown && LabelMaking.Text != "")
            skillTexts.Update();
    }

    /// <summary>Called every frame after the animation. Shows the skills and waits for a tap.</summary>
    void UpdateResult()
    {
        if (!areSkillsShown)
            ShowSkills();

        if (ScreenMain.IsScreenTapped)
        {
            isResultOpen = false;
            StartRoutine(Finish());
        }
    }

    protected override void PlaySample() => Setup(CharacterData.Instance.GetCharaGot(0)!, CharacterData.Instance.GetCharaGot(1)!);

    protected override void Skip()
    {
        AnimParam.Time = AnimParam.Clips[0].Length;
        foreach (var alpha in VanishAlpha)
            alpha.Value = 0;

        TexCharaEvol.Self.Scale = new Vector3(1, 1, 0);
        Bg.Scale = new Vector3(1, 1, 0);
        TexCharaEvol.Self.SetActive(true);
        Dialog.SetActive(true);

        m_skip = true;
        ShowSkills();
    }

    void ShowStats(CharacterCardData card)
    {
        LabelLevel.Text = card.Level.ToString();
        LabelLuck.Text = card.Luck.ToString();
        LabelIine.Text = $"{card.Power:N0}";

        CharacterWindow.ShowSkill(card.Skill, LabelSkill, LabelSkillDesc);
        CharacterWindow.ShowSkill(card.Making, LabelMaking, LabelMakingDesc);

        CharacterCardData.CalcFriendPoint(card, friendList, CharacterWindow.OwnPieceBonus, sp_atk_rate: 1);
        FriendPieceSlot.ShowAll(FriendArray, friendList);
    }

    void RestartAnimation()
    {
        AnimSuccessHelper.SeName = "EVL_SUCCESS";

        ShowSkippableParts();
        for (int i = 0; i < initialAlphas.Length; i++)
            VanishAlpha[i].Value = initialAlphas[i];
        Dialog.SetActive(false);

        AnimParam.Play();
        skillTexts.Restart();
        m_skip = false;
        areSkillsShown = false;
    }

    void ShowSkills()
    {
        SkipButton.SetActive(false);
        skillTexts.Restart();
        areSkillsShown = true;
    }
}
