using System.Numerics;

namespace Velmira;

/// <summary>A panel with a card's stats, skills, piece bonuses and image.</summary>
public class CharacterWindow : Component
{
    public Label LabelName;
    public Label LabelLevel;

    public Label LabelLuck;

    /// <summary>Icon shown if the stage's special attack raises the card's luck.</summary>
    public SceneObject LuckUp;

    public Label LabelIine;
    public Label LabelSkill;
    public Label LabelSkillDesc;
    public Label LabelMaking;
    public Label LabelMakingDesc;
    public Panel PanelTexChara;
    public Picture TexChara;
    public Sprite SpriteChara;
    public SceneObject SpriteMaxLevel;
    public SceneObject SpriteMaxLuck;
    public SceneObject SpriteBefore;
    public SceneObject SpriteAfter;
    public SceneObject SpriteBeforeEvo;
    public SceneObject SpriteAfterEvo;
    public FriendPieceSlot[] FriendArray = [];
    public SceneObject ObjStatusWindow;
    public TweenAlpha SkillAlpha;
    public TweenAlpha MakingAlpha;

    /// <summary>Whether to include the bonuses from the current stage's special attack.</summary>
    public bool IsPazzle;

    readonly List<CharacterFriendData> friendList = [];
    SkillTextSwitcher? skillTexts;
    SceneObject? glitterEffect;

    /// <summary>Image of the previous card, which may still be sliding out.</summary>
    Picture? previousImage;

    CharacterCardData m_chara;
    Action? m_chara_callback;
    Action? m_back_callback;

    public CharacterCardData Chara => m_chara;

    /// <summary>Percentage bonus that every card gets for its own character's pieces.</summary>
    public static int OwnPieceBonus => GameConfig.GetInt("chara_peace_bonus", 50);

    public void SetCharaCallback(Action? func) => m_chara_callback = func;

    public void SetBackCallback(Action? func) => m_back_callback = func;

    public void PushChara() => m_chara_callback?.Invoke();

    public void PushBack() => m_back_callback?.Invoke();

    /// <summary>Shows a card at level 1. The player doesn't need to own it.</summary>
    public void Setup(string card_id, CharacterData.CharaTexType tex_type) => Setup(CharacterData.CreateNewCard(card_id), tex_type);

    public void Setup(CharacterCardData chara, CharacterData.CharaTexType tex_type)
    {
        m_chara = chara;
        LabelName.Text = chara.Name;

        bool isIdol = !chara.SynthesisOnly && chara.Id > 0;
        SetupStats(chara, isIdol);
        ShowSkill(isIdol ? chara.Skill : "", LabelSkill, LabelSkillDesc);
        ShowSkill(isIdol ? chara.Making : "", LabelMaking, LabelMakingDesc);
        RestartSkillTexts();

        SetupPieceBonuses(chara);
        SetupImage(chara, tex_type);
        SetupGlitterEffect(chara.EffectType);
    }

    /// <summary>Shows another card. Its image slides in while the previous one slides out.</summary>
    public void SlideTo(Action showCard, bool fromRight)
    {
        var outgoingImage = TexChara;
        var incomingImage = previousImage != null ? previousImage : CloneImage();
        TexChara = incomingImage;
        previousImage = outgoingImage;

        // This shows the card in the new TexChara.
        showCard();

        // Hide the new image until its animation starts, which shows it again.
        incomingImage.Enabled = false;
        incomingImage.Get<AnimPlayer>().Play(fromRight ? "in_right" : "in_left");
        outgoingImage.Get<AnimPlayer>().Play(fromRight ? "out_left" : "out_right");
    }

    protected override void OnEnable() => RestartSkillTexts();

    protected override void OnStart()
    {
        const float ImageOffsetY = 10;
        if (PanelTexChara == null)
            return;

        PanelTexChara.Self.Position += new Vector3(0, ImageOffsetY, 0);
        var outer = Self.Parent == null ? null : Self.Parent.Get<Panel>();
        if (outer != null)
            PanelTexChara.Depth = outer.Depth + 1;
    }

    protected override void OnFrame()
    {
        if (skillTexts != null && LabelMaking.Text != "")
            skillTexts.Update();
    }

    /// <summary>Shows a skill's name and description. Removes line breaks because the labels wrap the text.</summary>
    internal static void ShowSkill(string id, Label name, Label desc)
    {
        var skill = id == "" ? null : PazzleSkill.Instance.GetData(id);
        name.Text = skill?.Name.Replace("\n", "") ?? "";
        desc.Text = skill?.Desc.Replace("\n", "") ?? "";
    }

    /// <summary>Creates a second image widget, so that two card images can be visible at the same time.</summary>
    Picture CloneImage()
    {
        var clone = TexChara.Self.Clone();
        clone.SetParent(TexChara.Self.Parent);
        foreach (var child in clone.Children)
            child.End();

        var image = clone.Get<Picture>();
        image.Texture = null;
        return image;
    }

    static void SetActiveIfNotNull(SceneObject target, bool active)
    {
        if (target != null)
            target.SetActive(active);
    }

    void RestartSkillTexts()
    {
        if (SkillAlpha == null || MakingAlpha == null)
            return;
        skillTexts ??= new SkillTextSwitcher(SkillAlpha, MakingAlpha);
        skillTexts.Restart();
    }

    void SetupStats(CharacterCardData chara, bool isIdol)
    {
        bool isBoosted = isIdol && IsPazzle && chara.SpAtkLuckRate > 1;

        LabelLevel.Text = isIdol ? $"{chara.Level}/{chara.LevelMax}" : "";
        LabelIine.Text = isIdol ? $"{chara.Power:N0}" : "";
        LabelLuck.Text = isIdol ? GetLuckText(chara, isBoosted) : "";

        SetActiveIfNotNull(SpriteMaxLevel, isIdol && chara.Level >= chara.LevelMax);
        SetActiveIfNotNull(SpriteMaxLuck, isIdol && chara.Luck >= chara.LuckMax);
        SetActiveIfNotNull(LuckUp, isBoosted);
    }

    static string GetLuckText(CharacterCardData chara, bool isBoosted)
    {
        if (!isBoosted)
            return $"[6d2164]{chara.Luck}/{chara.LuckMax}[-]";
        int luck = CharacterCardData.ApplyMultiplier(chara.Luck, chara.SpAtkLuckRate);
        return $"[ff0000]{luck}[6d2164]/{chara.LuckMax}[-]";
    }

    void SetupPieceBonuses(CharacterCardData chara)
    {
        CharacterCardData.CalcFriendPoint(chara, friendList, OwnPieceBonus, IsPazzle ? chara.SpAtkFriendRate : 1);
        FriendPieceSlot.ShowAll(FriendArray, friendList);
    }

    void SetupImage(CharacterCardData chara, CharacterData.CharaTexType tex_type)
    {
        bool isIcon = tex_type == CharacterData.CharaTexType.ICON;
        if (SpriteChara != null)
        {
            SpriteChara.Self.SetActive(isIcon);
            if (isIcon)
                chara.SetIconAtlas(SpriteChara);
        }

        if (TexChara == null)
            return;

        TexChara.Self.SetActive(!isIcon);
        if (!isIcon)
        {
            CharacterData.Instance.UnloadTexture(TexChara.Texture);
            TexChara.Texture = CharacterData.Instance.GetCharaTexture(chara, tex_type);
        }
    }

    /// <summary>Shows the card's glitter effect on top of its image.</summary>
    void SetupGlitterEffect(int type)
    {
        // Height of the card image for which the effects are designed.
        const float CardEffectHeight = 660;
        if (PanelTexChara == null)
            return;

        if (glitterEffect != null)
            glitterEffect.End();
        glitterEffect = type > 0 ? CommonResourceLoad.LoadPrefabPazzleStory($"CardEffect_{type:0000}") : null;
        if (glitterEffect == null)
            return;

        // If the image is shown, attach the effect to it, so that both slide together.
        glitterEffect.SetParent(TexChara.Self.Active ? TexChara.Self : PanelTexChara.Self);
        glitterEffect.Position = Vector3.Zero;
        glitterEffect.Scale *= TexChara.Height / CardEffectHeight;
        glitterEffect.SetActive(true);
    }
}
