using System.Numerics;

namespace Velmira;

/// <summary>The likes that hits earn, and the words at the end of the song.</summary>
public class RhythmMessage : Component
{
    /// <summary>The points of one hit, for each <see cref="RhythmPart.SuccessT"/>.</summary>
    public class MetyaIineT
    {
        public SceneObject Obj;
        public TweenPosition TweenPos;
        public TweenAlpha TweenA;
        public Label Label;
    }

    /// <summary>A small text that drifts through the hall.</summary>
    public class IineTextT
    {
        public SceneObject Obj;
        public TweenPosition TweenPos;
    }

    const float HiddenScale = 0.01f;

    /// <summary>So far apart are the heights of two texts in a row.</summary>
    const int MinDistance = 200;

    const int GradeCount = (int)RhythmPart.SuccessT.CNT;
    const int GatherEventType = 1;
    const int BoxSpriteCount = 4;

    public SceneObject MetyaIineRoot;
    public SceneObject[] MetyaIines = [];
    public SceneObject MetyaIinesHideObj;

    /// <summary>Texts of each grade.</summary>
    public int IineTextCnt = 6;

    /// <summary>For each grade the parent of its texts, the first of which is the template.</summary>
    public SceneObject[] IineTextRoots = [];

    /// <summary>Greatest and least height.</summary>
    public int[] IineTextYRange = [0, 0];

    /// <summary>By finish tier, the perfect one first.</summary>
    public SceneObject[] FinishBonuses = [];

    public float FinishBonusDspTime = 1.5f;
    public float FinishBonusAlphaTime = 0.2f;

    /// <summary>Latest start of a text when many come at once.</summary>
    public float FinishBonusIineDelayTime = 0.5f;

    /// <summary>What a perfect play earns.</summary>
    public SceneObject FinishPerfectInfo;

    public Sprite FinishPerfectReward;

    public readonly IineTextT[][] IineText = new IineTextT[GradeCount][];

    /// <summary>The height of the text that started last.</summary>
    public int IineYPos;

    MetyaIineT[] popups = [];
    Vector3 popupPosition;

    public void Init()
    {
        for (int grade = 0; grade < GradeCount; grade++)
            IineText[grade] = CreateTexts(IineTextRoots[grade]);
        popups = Array.ConvertAll(MetyaIines, static obj => new MetyaIineT
        {
            Obj = obj,
            TweenPos = obj.Get<TweenPosition>(),
            TweenA = obj.Get<TweenAlpha>(),
            Label = obj.GetInChildren<Label>(true),
        });
        popupPosition = MetyaIineRoot.Position;
        MetyaIineRoot.Position = MetyaIinesHideObj.Position;
        MetyaIineRoot.Scale = new Vector3(HiddenScale, HiddenScale, 1);
        // Once out of sight, so that the first hit finds them ready.
        for (int grade = 0; grade < GradeCount; grade++)
            DspMetyaIine(999, (RhythmPart.SuccessT)grade, false);
        OffFinishBonus();
        InitFinishPerfectInfo();
    }

    /// <param name="re_pos">Puts it where players see it.</param>
    public void DspMetyaIine(int notes_score, RhythmPart.SuccessT success, bool re_pos)
    {
        if (re_pos)
        {
            MetyaIineRoot.Position = popupPosition;
            MetyaIineRoot.Scale = Vector3.One;
            OffMetyaIine();
        }
        var popup = popups[(int)success];
        popup.Obj.SetActive(true);
        popup.TweenPos.Restart();
        popup.TweenA.Restart();
        popup.Label.Text = $"{notes_score}いいね♥";
    }

    public void DspIineText(RhythmPart.SuccessT success)
    {
        if (Array.FindLast(IineText[(int)success], static text => !text.Obj.Active) is { } text)
            StartIineText(text, 0);
    }

    public void DspFinishBonus(int idx)
    {
        FinishBonuses[idx].SetActive(true);
        foreach (var element in FinishBonuses[idx].Children)
            StartDelayedFade(element);
        // Texts of the grades from the best down.
        var (big, middle, small) = idx switch
        {
            0 => (1f, 1f, 1f),
            1 => (0.8f, 0.8f, 0.8f),
            2 => (0.5f, 0.5f, 0.5f),
            3 => (0, 0.5f, 1),
            4 => (0, 0, 1),
            _ => (0, 0, 0),
        };
        StartTexts(RhythmPart.SuccessT.BIG, big);
        StartTexts(RhythmPart.SuccessT.MIDDLE, middle);
        StartTexts(RhythmPart.SuccessT.SMALL, small);
        if (idx == 0)
        {
            FinishPerfectInfo.SetActive(true);
            foreach (var element in FinishPerfectInfo.Children)
                StartDelayedFade(element);
        }
    }

    public void OffMetyaIine() => Array.ForEach(MetyaIines, static popup => popup.SetActive(false));

    public void OffFinishBonus() => Array.ForEach(FinishBonuses, static bonus => bonus.SetActive(false));

    /// <summary>Bound to the motions of texts and points.</summary>
    public void OnTweenFinish(SceneObject obj) => obj.SetActive(false);

    /// <summary>Bound to the fades inside the finish displays.</summary>
    public void OnTweenFinishBonus(SceneObject obj) => obj.Parent.SetActive(false);

    IineTextT[] CreateTexts(SceneObject root)
    {
        var template = root.Child(0);
        template.SetActive(false);
        for (int i = 1; i < IineTextCnt; i++)
            template.Clone().SetParent(root);
        return Array.ConvertAll(root.Children, static obj => new IineTextT { Obj = obj, TweenPos = obj.Get<TweenPosition>() });
    }

    void StartTexts(RhythmPart.SuccessT success, float ratio)
    {
        var texts = IineText[(int)success];
        for (int i = 0; i < (int)(texts.Length * ratio); i++)
        {
            if (!texts[i].Obj.Active)
                StartIineText(texts[i], FinishBonusIineDelayTime);
        }
    }

    void StartIineText(IineTextT text, float delay)
    {
        IineYPos = PickHeight();
        text.Obj.SetActive(true);
        text.TweenPos.From = text.TweenPos.From with { Y = IineYPos };
        text.TweenPos.To = text.TweenPos.To with { Y = IineYPos };
        text.TweenPos.Delay = Rng.Range(0, 100) / 100f * delay;
        text.TweenPos.Restart();
    }

    /// <summary>Far from the last text, or as far as the hall allows.</summary>
    int PickHeight()
    {
        const int MaxTries = 20;
        int top = IineTextYRange[0], bottom = IineTextYRange[1];
        for (int i = 0; i < MaxTries; i++)
        {
            int height = top - Rng.Range(0, top - bottom);
            if (Math.Abs(height - IineYPos) >= MinDistance)
                return height;
        }
        return Math.Abs(top - IineYPos) > Math.Abs(bottom - IineYPos) ? top : bottom;
    }

    /// <summary>Lets a part of a finish display go after its time.</summary>
    void StartDelayedFade(SceneObject element)
    {
        var tween = element.Get<TweenAlpha>();
        if (tween == null)
            return;
        (tween.From, tween.To) = (1, 0);
        tween.Duration = FinishBonusAlphaTime;
        tween.Delay = FinishBonusDspTime - FinishBonusAlphaTime;
        tween.Restart();
    }

    /// <summary>Shows the very thing that the server has promised for a perfect play.</summary>
    void InitFinishPerfectInfo()
    {
        FinishPerfectInfo.SetActive(false);
        if (!Logined.Instance.IsLogined || PazzleEntrance.ServerParam?.perfectReward is not { } reward)
            return;
        kx_u.PRINT($"----InitFinishPerfectInfo() rarity={reward.rarity} itemId={reward.itemId}");
        string name = IsGatherEvent() ? WebMasterData.Instance.GetItemPath(reward.itemId) : $"PZL_box_{Math.Clamp(reward.rarity - 1, 0, BoxSpriteCount - 1)}";
        if (name == "")
            return;
        // The board's atlas may know things that came after the program.
        var board = SceneObject.Find<PazzleBlockRoot>();
        FinishPerfectReward.Atlas = board != null && board.PieceAtlasAB is { } downloadedAtlas ? downloadedAtlas : Resources.Load<Atlas>("Atlas/Stage");
        FinishPerfectReward.SpriteName = name;
    }

    static bool IsGatherEvent()
    {
        var stage = SceneObject.Find<PazzleManager>();
        return stage != null && stage.GatherEvent is { Active: true, MasterData.event_type: GatherEventType };
    }
}
