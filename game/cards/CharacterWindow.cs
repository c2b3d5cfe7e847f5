using System.Numerics;

namespace Velmira;

/// <summary>The block that shows a card's numbers, skills, piece bonuses and picture.</summary>
public class CharacterWindow : Component
{
    public Label LabelName;
    public Label LabelLevel;

    public Label LabelLuck;

    /// <summary>Marks the luck that a stage raises.</summary>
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

    /// <summary>Inside the stage entrance: shows what the stage raises.</summary>
    public bool IsPazzle;

    readonly List<CharacterFriendData> friendList = [];
    SkillAlternation? texts;
    SceneObject? effect;

    /// <summary>The picture of the card before, which may still be leaving.</summary>
    Picture? lastPicture;

    CharacterCardData m_chara;
    Action? m_chara_callback;
    Action? m_back_callback;

    public CharacterCardData Chara => m_chara;

    /// <summary>The bonus of a card for the pieces of its own character.</summary>
    public static int CharaPieceBonus => GameConfig.GetInt("chara_peace_bonus", 50);

    public void SetCharaCallback(Action? func) => m_chara_callback = func;

    public void SetBackCallback(Action? func) => m_back_callback = func;

    public void PushChara() => m_chara_callback?.Invoke();

    public void PushBack() => m_back_callback?.Invoke();

    /// <summary>Shows a card that the player need not own, as it is when it is new.</summary>
    public void Setup(string card_id, CharacterData.CharaTexType tex_type) => Setup(CharacterData.MakeNewCard(card_id), tex_type);

    public void Setup(CharacterCardData chara, CharacterData.CharaTexType tex_type)
    {
        m_chara = chara;
        LabelName.Text = chara.Name;
        bool idol = !chara.SynthesisOnly && chara.Id > 0;
        SetupNumbers(chara, idol);
        SetupSkill(idol ? chara.Skill : "", LabelSkill, LabelSkillDesc);
        SetupSkill(idol ? chara.Making : "", LabelMaking, LabelMakingDesc);
        ResetTexts();
        SetupFriends(chara);
        SetupPicture(chara, tex_type);
        SetupEffect(chara.EffectType);
    }

    /// <summary>Shows another card, whose picture pushes that of the last one out.</summary>
    /// <param name="fromRight">The side from which it comes.</param>
    public void SlideTo(Action setup, bool fromRight)
    {
        if (lastPicture == null)
        {
            var spare = TexChara.Self.Clone();
            spare.SetParent(TexChara.Self.Parent);
            foreach (var glitter in spare.Children)
                glitter.End();
            lastPicture = spare.Get<Picture>();
            lastPicture.Texture = null;
        }
        (TexChara, lastPicture) = (lastPicture, TexChara);
        setup();
        TexChara.Enabled = false;
        TexChara.Get<AnimPlayer>().Play(fromRight ? "in_right" : "in_left");
        lastPicture.Get<AnimPlayer>().Play(fromRight ? "out_left" : "out_right");
    }

    protected override void OnEnable() => ResetTexts();

    protected override void OnStart()
    {
        if (PanelTexChara == null)
            return;
        PanelTexChara.Self.Position += new Vector3(0, 10, 0);
        var outer = Self.Parent == null ? null : Self.Parent.Get<Panel>();
        if (outer != null)
            PanelTexChara.Depth = outer.Depth + 1;
    }

    protected override void OnFrame()
    {
        if (texts != null && LabelMaking.Text != "")
            texts.Update();
    }

    /// <summary>Shows name and description of a skill, each on as many lines as its place has.</summary>
    internal static void SetupSkill(string id, Label name, Label desc)
    {
        var skill = id == "" ? null : PazzleSkill.Instance.GetData(id);
        name.Text = skill?.Name.Replace("\n", "") ?? "";
        desc.Text = skill?.Desc.Replace("\n", "") ?? "";
    }

    static void Show(SceneObject mark, bool on)
    {
        if (mark != null)
            mark.SetActive(on);
    }

    void ResetTexts()
    {
        if (SkillAlpha == null || MakingAlpha == null)
            return;
        texts ??= new SkillAlternation(SkillAlpha, MakingAlpha);
        texts.Reset();
    }

    void SetupNumbers(CharacterCardData chara, bool idol)
    {
        int luck = chara.Luck;
        bool boost = idol && IsPazzle && chara.SpAtkLuckRate > 1;
        if (boost)
            luck = (int)(chara.SpAtkLuckRate * chara.Luck + 0.005f);
        LabelLevel.Text = idol ? $"{chara.Level}/{chara.LevelMax}" : "";
        LabelIine.Text = idol ? $"{chara.Power:N0}" : "";
        LabelLuck.Text = !idol ? "" : boost ? $"[ff0000]{luck}[6d2164]/{chara.LuckMax}[-]" : $"[6d2164]{luck}/{chara.LuckMax}[-]";
        Show(SpriteMaxLevel, idol && chara.Level >= chara.LevelMax);
        Show(SpriteMaxLuck, idol && chara.Luck >= chara.LuckMax);
        Show(LuckUp, boost);
    }

    void SetupFriends(CharacterCardData chara)
    {
        CharacterCardData.CalcFriendPoint(chara, friendList, CharaPieceBonus, IsPazzle ? chara.SpAtkFriendRate : 1);
        FriendPieceSlot.ShowAll(FriendArray, friendList);
    }

    void SetupPicture(CharacterCardData chara, CharacterData.CharaTexType tex_type)
    {
        bool icon = tex_type == CharacterData.CharaTexType.ICON;
        if (SpriteChara != null)
        {
            SpriteChara.Self.SetActive(icon);
            if (icon)
                chara.SetIconAtlas(SpriteChara);
        }
        if (TexChara == null)
            return;
        TexChara.Self.SetActive(!icon);
        if (!icon)
        {
            CharacterData.Instance.UnloadTexture(TexChara.Texture);
            TexChara.Texture = CharacterData.Instance.GetCharaTexture(chara, tex_type);
        }
    }

    /// <summary>Puts the card's glitter over its picture.</summary>
    void SetupEffect(int type)
    {
        // The card that effects are drawn for.
        const float CardEffectHeight = 660;
        if (PanelTexChara == null)
            return;
        if (effect != null)
            effect.End();
        effect = type > 0 ? CommonResourceLoad.LoadPrefabPazzleStory($"CardEffect_{type:0000}") : null;
        if (effect == null)
            return;
        // A picture that slides in brings its glitter along.
        effect.SetParent(TexChara.Self.Active ? TexChara.Self : PanelTexChara.Self);
        effect.Position = Vector3.Zero;
        effect.Scale *= TexChara.Height / CardEffectHeight;
        effect.SetActive(true);
    }
}
