using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>
/// The result of a stage in a gather event, where players collect items for points. The first page lists the earned
/// points. The second one shows the progress toward the event's rewards. A tap skips the current animation.
/// </summary>
public partial class GatherResult : ScreenBase
{
    /// <summary>Objects that keep their distance from the screen edge.</summary>
    public SceneObject[] AnchorObj = [];

    public Picture Bg;

    public Sprite Dialog;

    public SceneObject Head;

    public SceneObject NextButton;

    /// <summary>Delay before the next row of the list appears, in seconds.</summary>
    public float BonusShowSpan;

    public SceneObject BonusRoot;
    public UiCamera BonusCamera;
    public Grid BonusGrid;

    /// <summary>The first row of the list. All other rows are cloned from it.</summary>
    public BonusRow BonusBanner;

    public SceneObject BonusTopLeft;
    public SceneObject BonusBottomRight;
    public SceneObject TotalBonus;
    public Label TotalValue;

    kx_SystemPad pad;

    /// <summary>True during fades, when taps are ignored.</summary>
    bool busy = true;

    /// <summary>Skips the current animation. Null if there is none.</summary>
    Action? skipAnimation;

    /// <summary>Called when the player taps the next button.</summary>
    Action onNextTapped;
    string eventId = "";
    bool isHighScoreGather;
    PazzleLog.GatherEventT resultData;
    List<PresentInfo> presents = [];
    int totalPoint;
    int previousPoints;

    /// <summary>Points for collected items and pieces, as counted by the client.</summary>
    int CollectedPoints => resultData.ItemPoint + resultData.PiecePoint;

    /// <summary>All points earned in the stage, as counted by the server.</summary>
    int EarnedPoints => totalPoint - previousPoints;

    /// <summary>Whether the player has closed the last page.</summary>
    public bool IsEnd { get; private set; }

    protected override void OnCreate()
    {
        pad = kx_uo.GetPad();
        onNextTapped = LeaveBonusPage;
        Common.AnchorDialog(Get<UiRoot>(), Dialog, Head, AnchorObj);
    }

    protected override void OnFrame()
    {
        if (busy || skipAnimation == null || !pad.CheckTrigger(kx_SystemPad.PAD_TAP))
            return;
        Common.PlaySe("SE_TAP");
        StopRoutines();
        skipAnimation();
    }

    /// <param name="present">Event rewards that the server added to the present box.</param>
    /// <param name="totalPoint">The player's points after the stage.</param>
    public void ShowGatherResult(
        string eventId, bool isHighScoreGather, PazzleLog.GatherEventT resultData, List<PresentInfo> present, int totalPoint, int prePoint)
    {
        this.eventId = eventId;
        this.isHighScoreGather = isHighScoreGather;
        this.resultData = resultData;
        this.totalPoint = totalPoint;
        previousPoints = prePoint;
        presents = present;

        if (WebMasterData.Instance.Master.masterAdvertisement?.Find(row => row.condition_value == eventId) is { } advertisement)
            Common.SetTexture(Bg, CommonResourceLoad.LoadTextureAdvertiseBg(advertisement.image_path + "_01"));

        InitializeBonus();
        InitializeProgress();
        StartRoutine(ShowBonus());
    }

    public void PushNext()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        onNextTapped();
    }

    // List of points

    void InitializeBonus()
    {
        int collectedPoints = CollectedPoints;

        // The server multiplies the collected points, but not the bonus points.
        bool hasServerMultiplied = EarnedPoints > resultData.TotalPoint;
        if (hasServerMultiplied)
            collectedPoints = EarnedPoints - resultData.BonusPoint;

        // The effect of special attacks gets its own row.
        if (hasServerMultiplied && PazzleData.SpattackEventRate != 1)
        {
            int pointsWithoutAttacks = RemoveSpecialAttackBonus(collectedPoints);
            AddSpecialAttackRow(collectedPoints - pointsWithoutAttacks);
            collectedPoints = pointsWithoutAttacks;
        }

        Fill(BonusBanner, "あつめたポイント", collectedPoints);
        foreach (var bonus in resultData.Bonus)
        {
            if (bonus is { Valid: true, Point: not 0 } && GetBonusText(bonus) is { } text)
                AddRow(text, bonus.Point);
        }

        ScrollViewGrid.InitView(BonusGrid, BonusCamera);
        HideRowsUntilAnimation();
    }

    void HideRowsUntilAnimation()
    {
        foreach (var row in BonusGrid.Self.Children)
            row.SetActive(false);
    }

    /// <summary>Removes the effect of special attacks from the points for collected items and pieces.</summary>
    /// <param name="multipliedPoints">The points after the server has applied all multipliers.</param>
    int RemoveSpecialAttackBonus(int multipliedPoints)
    {
        // If only the special attacks have multiplied the points, the game's own count is the exact result.
        bool hasStageMultiplier = PazzleData.GatherPointRate != 1 || isHighScoreGather;
        if (!hasStageMultiplier)
            return CollectedPoints;

        return (int)(multipliedPoints / PazzleData.SpattackEventRate);
    }

    void AddSpecialAttackRow(int points)
    {
        var red = new Color(1, 0, 0);
        var row = AddRow("特別カード効果", points);
        row.BonusName.Color = red;
        row.Value.Color = red;
        row.Point.Color = red;
    }

    BonusRow AddRow(string name, int points)
    {
        var row = BonusBanner.Self.Clone().Get<BonusRow>();
        row.Self.SetParent(BonusGrid.Self);
        Fill(row, name, points);
        return row;
    }

    static void Fill(BonusRow row, string name, int points)
    {
        row.BonusName.Text = name;
        row.Value.Text = $"{points:N0}";
    }

    /// <summary>Returns the event's text for a bonus, or null if there is none.</summary>
    string? GetBonusText(PazzleLog.GatherBonusT bonus)
    {
        string? text = FindBonusConfig(bonus)?.value1;
        if (text == null)
            return null;

        string unitOrCount = bonus.Type == PazzleLog.GatherBonusTypeT.SameUnit ? PazzleData.TeamUnitName : $"{bonus.Cnt}";
        var chara = WebMasterData.Instance.Master.masterCharacter?.Find(row => row.id == $"chr_{bonus.PieceId:0000}");
        string charaName = chara?.name ?? "○○";
        return text.Replace("{0}", unitOrCount).Replace("{1}", charaName);
    }

    MasterPuzzleConfig? FindBonusConfig(PazzleLog.GatherBonusT bonus)
    {
        string? configName = PazzleLog.BonusNames.ElementAtOrDefault((int)bonus.Type);
        var configs = WebMasterData.Instance.Master.masterPuzzleConfig;
        var rows = configs?.FindAll(row => row.event_id == eventId && row.name == configName) ?? [];

        // There are several bonuses for gold and rainbow pieces, so find the one with the same points.
        bool hasTiers = bonus.Type is PazzleLog.GatherBonusTypeT.MakeRainbowPiece or PazzleLog.GatherBonusTypeT.MakeGoldPiece;
        if (hasTiers)
            return rows.Find(row => PazzleData.ParseIntOrZero(row.value2) == bonus.Point);
        return rows.FirstOrDefault();
    }

    // List animation

    IEnumerator ShowBonus()
    {
        yield return ScreenMain.FadeFromBlack();
        busy = false;
        skipAnimation = FinishBonus;
        yield return Wait.Seconds(0.3f);

        int visibleCount = CalcVisibleBanner(BonusGrid, BonusTopLeft, BonusBottomRight);
        var rows = BonusGrid.Self.Children;
        for (int i = 0; i < rows.Length; i++)
        {
            bool needsScrolling = i >= visibleCount;
            if (needsScrolling)
            {
                bool isLast = i == rows.Length - 1;
                float nextRowCameraY = BonusCamera.Self.Position.Y - BonusGrid.CellHeight;
                yield return ScrollTo(isLast ? ListEndCameraY : nextRowCameraY);
            }

            PopIn(rows[i]);
            yield return Wait.Seconds(needsScrolling ? BonusShowSpan / 2 : BonusShowSpan);
        }

        yield return Wait.Seconds(0.2f);
        PopIn(TotalBonus);
        yield return Wait.Seconds(0.5f);

        yield return CountUpTotal();
        yield return Wait.Seconds(0.3f);
        FinishBonus();
    }

    IEnumerator ScrollTo(float cameraY)
    {
        TweenPosition.Begin(BonusCamera.Self, BonusShowSpan / 2, new Vector3(0, cameraY, 0));
        yield return Wait.Seconds(BonusShowSpan / 2);
    }

    IEnumerator CountUpTotal()
    {
        for (float time = 0; time < 1; time += Clock.Delta)
        {
            ShowTotal((int)(EarnedPoints * time));
            yield return null;
        }

        ShowTotal(EarnedPoints);
    }

    void FinishBonus()
    {
        skipAnimation = null;
        var rows = BonusGrid.Self.Children;
        bool fitsView = rows.Length <= CalcVisibleBanner(BonusGrid, BonusTopLeft, BonusBottomRight);
        float y = fitsView ? -GetHeight(BonusTopLeft, BonusBottomRight) / 2 : ListEndCameraY;

        StopTween<TweenPosition>(BonusCamera.Self);
        BonusCamera.Self.Position = new Vector3(0, y, 0);

        foreach (var row in rows)
        {
            StopTween<TweenScale>(row);
            row.Scale = Vector3.One;
            row.SetActive(true);
            row.Get<Collider>().Enabled = true;
        }

        StopTween<TweenScale>(TotalBonus);
        TotalBonus.Scale = Vector3.One;
        TotalBonus.SetActive(true);

        ShowTotal(EarnedPoints);
        ShowNextButton();
    }

    void LeaveBonusPage()
    {
        bool hadRewardsLeft = rewards.Exists(reward => reward.Point > previousPoints);
        if (hadRewardsLeft)
            StartRoutine(ShowProgress());
        else
            IsEnd = true;
    }

    /// <summary>Y position of the camera when the list is scrolled to the end.</summary>
    float ListEndCameraY
    {
        get
        {
            float listHeight = BonusBanner.Frame.Height + ((BonusGrid.Self.ChildCount - 1) * BonusGrid.CellHeight);
            return -(listHeight - (GetHeight(BonusTopLeft, BonusBottomRight) / 2));
        }
    }

    void PopIn(SceneObject target)
    {
        Common.PlaySe("BONUS_GET");
        target.SetActive(true);
        target.Scale = Vector3.Zero;
        TweenScale.Begin(target, BonusShowSpan / 2, Vector3.One);
    }

    void ShowTotal(int points) => TotalValue.Text = $"{points:N0}";

    void ShowNextButton()
    {
        NextButton.SetActive(true);
        NextButton.Get<Sprite>().Alpha = 0;
        TweenAlpha.Begin(NextButton, 0.1f, 1);
    }

    static void StopTween<T>(SceneObject target) where T : Tween
    {
        var tween = target.Get<T>();
        if (tween != null)
            tween.Enabled = false;
    }

    /// <summary>Returns the number of rows that fit between the two corners.</summary>
    static int CalcVisibleBanner(Grid grid, SceneObject topLeft, SceneObject bottomRight) =>
        (int)(GetHeight(topLeft, bottomRight) / grid.CellHeight);

    static float GetHeight(SceneObject topLeft, SceneObject bottomRight) => topLeft.Position.Y - bottomRight.Position.Y;
}
