using System.Numerics;
using net;

namespace Velmira;

/// <summary>Shows the points for each hit, and the bonus at the end of the song.</summary>
public class RhythmMessage : Component
{
    /// <summary>A popup with the points for a hit. There is one for each <see cref="RhythmPart.SuccessT"/>.</summary>
    public class MetyaIineT
    {
        public SceneObject Obj;
        public TweenPosition TweenPos;
        public TweenAlpha TweenA;
        public Label Label;
    }

    /// <summary>A small label that floats across the screen.</summary>
    public class IineTextT
    {
        public SceneObject Obj;
        public TweenPosition TweenPos;
    }

    /// <summary>Tier of the finish bonus if every note was hit.</summary>
    public const int PerfectTier = 0;

    const float HiddenScale = 0.01f;

    /// <summary>Minimum vertical distance between consecutive floating labels.</summary>
    const int MinLabelDistance = 200;

    const int GradeCount = (int)RhythmPart.SuccessT.CNT;
    const int BoxSpriteCount = 4;

    public SceneObject MetyaIineRoot;
    public SceneObject[] MetyaIines = [];

    /// <summary>Off-screen position where the popups are loaded before the first hit.</summary>
    public SceneObject MetyaIinesHideObj;

    /// <summary>Number of floating labels for each grade.</summary>
    public int IineTextCnt = 6;

    /// <summary>Parents of the floating labels, by grade. The first child is the template for the others.</summary>
    public SceneObject[] IineTextRoots = [];

    /// <summary>Maximum and minimum Y position of the floating labels.</summary>
    public int[] IineTextYRange = [0, 0];

    /// <summary>Messages for the finish bonuses. The first one is for hitting every note.</summary>
    public SceneObject[] FinishBonuses = [];

    // Display time of the finish bonus and duration of its fade-out, in seconds.
    public float FinishBonusDspTime = 1.5f;
    public float FinishBonusAlphaTime = 0.2f;

    /// <summary>Maximum delay of the floating labels that appear with the finish bonus, in seconds.</summary>
    public float FinishBonusIineDelayTime = 0.5f;

    /// <summary>Shows the reward for hitting every note.</summary>
    public SceneObject FinishPerfectInfo;

    public Sprite FinishPerfectReward;

    public readonly IineTextT[][] IineText = new IineTextT[GradeCount][];

    /// <summary>Y position of the most recent floating label.</summary>
    public int IineYPos;

    MetyaIineT[] popups = [];
    Vector3 popupPosition;

    public void Init()
    {
        for (int grade = 0; grade < GradeCount; grade++)
            IineText[grade] = CreateFloatingLabels(IineTextRoots[grade]);

        popups = Array.ConvertAll(MetyaIines, static obj => new MetyaIineT
        {
            Obj = obj,
            TweenPos = obj.Get<TweenPosition>(),
            TweenA = obj.Get<TweenAlpha>(),
            Label = obj.GetInChildren<Label>(includeHidden: true),
        });

        WarmUpPopups();
        OffFinishBonus();
        InitFinishPerfectInfo();
    }

    /// <summary>Shows the popup with the points for a hit.</summary>
    /// <param name="re_pos">Whether to move the popups onto the screen.</param>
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

    /// <summary>Shows another label that floats across the screen, unless all of them are in use.</summary>
    public void DspIineText(RhythmPart.SuccessT success)
    {
        if (Array.FindLast(IineText[(int)success], static text => !text.Obj.Active) is { } text)
            StartIineText(text, maxDelay: 0);
    }

    /// <param name="idx">Index in <see cref="FinishBonuses"/>, from the highest bonus to the lowest.</param>
    public void DspFinishBonus(int idx)
    {
        ShowBriefly(FinishBonuses[idx]);
        if (idx == PerfectTier)
            ShowBriefly(FinishPerfectInfo);

        // Fractions of the floating labels to show with this bonus, by grade.
        var (bigRatio, middleRatio, smallRatio) = idx switch
        {
            PerfectTier => (1f, 1f, 1f),
            1 => (0.8f, 0.8f, 0.8f),
            2 => (0.5f, 0.5f, 0.5f),
            3 => (0, 0.5f, 1),
            4 => (0, 0, 1),
            _ => (0, 0, 0),
        };

        StartFloatingLabels(RhythmPart.SuccessT.BIG, bigRatio);
        StartFloatingLabels(RhythmPart.SuccessT.MIDDLE, middleRatio);
        StartFloatingLabels(RhythmPart.SuccessT.SMALL, smallRatio);
    }

    public void OffMetyaIine()
    {
        foreach (var popup in MetyaIines)
            popup.SetActive(false);
    }

    public void OffFinishBonus()
    {
        foreach (var bonus in FinishBonuses)
            bonus.SetActive(false);
    }

    /// <summary>Called when a label or popup has finished its animation.</summary>
    public void OnTweenFinish(SceneObject obj) => obj.SetActive(false);

    /// <summary>Called when a part of the finish bonus has faded out.</summary>
    public void OnTweenFinishBonus(SceneObject obj) => obj.Parent.SetActive(false);

    /// <summary>Shows the popups off screen once, so that they are loaded before the first hit.</summary>
    void WarmUpPopups()
    {
        const int SamplePoints = 999;
        popupPosition = MetyaIineRoot.Position;
        MetyaIineRoot.Position = MetyaIinesHideObj.Position;
        MetyaIineRoot.Scale = new Vector3(HiddenScale, HiddenScale, 1);

        for (int grade = 0; grade < GradeCount; grade++)
            DspMetyaIine(SamplePoints, (RhythmPart.SuccessT)grade, re_pos: false);
    }

    IineTextT[] CreateFloatingLabels(SceneObject root)
    {
        var template = root.Child(0);
        template.SetActive(false);
        for (int i = 1; i < IineTextCnt; i++)
            template.Clone().SetParent(root);
        return Array.ConvertAll(root.Children, static obj => new IineTextT { Obj = obj, TweenPos = obj.Get<TweenPosition>() });
    }

    void StartFloatingLabels(RhythmPart.SuccessT success, float ratio)
    {
        var texts = IineText[(int)success];
        for (int i = 0; i < (int)(texts.Length * ratio); i++)
        {
            if (!texts[i].Obj.Active)
                StartIineText(texts[i], FinishBonusIineDelayTime);
        }
    }

    void StartIineText(IineTextT text, float maxDelay)
    {
        IineYPos = PickLabelY();
        text.Obj.SetActive(true);
        text.TweenPos.From = text.TweenPos.From with { Y = IineYPos };
        text.TweenPos.To = text.TweenPos.To with { Y = IineYPos };
        text.TweenPos.Delay = Rng.Range(0, 100) / 100f * maxDelay;
        text.TweenPos.Restart();
    }

    /// <summary>Returns a random Y position that isn't too close to the previous label.</summary>
    int PickLabelY()
    {
        const int MaxTries = 20;
        int top = IineTextYRange[0], bottom = IineTextYRange[1];

        for (int i = 0; i < MaxTries; i++)
        {
            int y = top - Rng.Range(0, top - bottom);
            if (Math.Abs(y - IineYPos) >= MinLabelDistance)
                return y;
        }

        // The range may be too small, so use the end that is farther away.
        bool isTopFarther = Math.Abs(top - IineYPos) > Math.Abs(bottom - IineYPos);
        return isTopFarther ? top : bottom;
    }

    /// <summary>Shows a part of the finish bonus, then fades it out.</summary>
    void ShowBriefly(SceneObject part)
    {
        part.SetActive(true);
        foreach (var element in part.Children)
            StartDelayedFade(element);
    }

    void StartDelayedFade(SceneObject element)
    {
        var tween = element.Get<TweenAlpha>();
        if (tween == null)
            return;

        tween.From = 1;
        tween.To = 0;
        tween.Duration = FinishBonusAlphaTime;
        tween.Delay = FinishBonusDspTime - FinishBonusAlphaTime;
        tween.Restart();
    }

    /// <summary>Sets the image of the reward for hitting every note.</summary>
    void InitFinishPerfectInfo()
    {
        FinishPerfectInfo.SetActive(false);
        if (!Logined.Instance.IsLogined || PazzleEntrance.ServerParam?.perfectReward is not { } reward)
            return;

        kx_u.PRINT($"----InitFinishPerfectInfo() rarity={reward.rarity} itemId={reward.itemId}");
        int box = Math.Clamp(reward.rarity - 1, 0, BoxSpriteCount - 1);
        string name = IsItemGatherEvent() ? WebMasterData.Instance.GetItemPath(reward.itemId) : $"PZL_box_{box}";
        if (name == "")
            return;

        // Prefer the downloaded atlas, which can contain newer items than the built-in one.
        var board = SceneObject.Find<PazzleBlockRoot>();
        var downloadedAtlas = board == null ? null : board.PieceAtlasAB;
        FinishPerfectReward.Atlas = downloadedAtlas ?? Resources.Load<Atlas>("Atlas/Stage");
        FinishPerfectReward.SpriteName = name;
    }

    static bool IsItemGatherEvent()
    {
        var stage = SceneObject.Find<PazzleManager>();
        return stage != null && stage.GatherEvent is { Active: true, MasterData.event_type: GatherType.ByScore };
    }
}
