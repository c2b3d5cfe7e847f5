namespace Velmira;

/// <summary>The stage clock. Also triggers everything that appears at a certain time or score.</summary>
public class PazzleTime : Component
{
    const int MaxSupporterBanners = 3;

    public int GameSecLimit = 99;

    /// <summary>Time between two banners with a supporter, in seconds.</summary>
    public int FriendTelopSec = 15;

    /// <summary>Playing time after which the stage-drama piece appears, in seconds.</summary>
    public int MdPieceBornSec = 20;

    /// <summary>Whether the countdown has been started.</summary>
    bool hasCountdownStarted;

    float secondsLeft;
    int totalSeconds;

    /// <summary>Remaining time for which a skill stops the countdown, in seconds. 0 if it isn't stopped.</summary>
    float stopSecondsLeft;

    Action? finishCallback, stopEndCallback;

    /// <summary>Number of banners shown so far. Each offers a supporter's present or an event item.</summary>
    int shownBannerCount;

    /// <summary>Value of the countdown at which the next supporter appears, in seconds.</summary>
    int nextBannerSecond;

    PazzleManager manager;
    PazzlePanelInfo infoPanel;
    PazzlePanelFront frontPanel;
    PazzleBlockRoot board;
    PazzleCutin cutin;
    PazzleTelop telop;
    PazzleScore score;

    /// <summary>Time left, in seconds.</summary>
    public float GameSec => secondsLeft;

    /// <summary>Whether the stage is being played without an interruption. A fever isn't an interruption.</summary>
    internal bool IsRunning => IsBusy(fever_check: false, bomb_check: true);

    /// <summary>Whether the stage is being played without an interruption or a fever.</summary>
    internal bool IsRunningOutsideFever => IsBusy(fever_check: true, bomb_check: true);

    protected override void OnCreate()
    {
        manager = SceneObject.Find<PazzleManager>();
        infoPanel = SceneObject.Find<PazzlePanelInfo>();
        frontPanel = SceneObject.Find<PazzlePanelFront>();
        board = SceneObject.Find<PazzleBlockRoot>();
        cutin = SceneObject.Find<PazzleCutin>();
        telop = SceneObject.Find<PazzleTelop>();
        score = SceneObject.Find<PazzleScore>();
    }

    /// <param name="callback">Called when the time has run out.</param>
    public void Init(int sec, Action? callback)
    {
        ChangeGameSec(sec);
        finishCallback = callback;
        totalSeconds = sec;
        shownBannerCount = 0;
        nextBannerSecond = (int)secondsLeft - FriendTelopSec;
    }

    public void ChangeGameSec(int sec)
    {
        secondsLeft = kx_u.Clampi(sec, 0, GameSecLimit);
        ShowSeconds((int)secondsLeft);
    }

    public void AddGameSec(int sec)
    {
        secondsLeft = kx_u.Clamp(secondsLeft + sec, 0, GameSecLimit);
        ShowSeconds((int)secondsLeft + 1);
    }

    /// <summary>Pauses the countdown for the given number of seconds.</summary>
    public void SetStopSec(float sec, Action? func)
    {
        // Each use of a skill has its own callback, which its main and additional effects share. If this is another
        // use, report that the previous one has ended.
        bool isNewSkillUse = stopEndCallback != func;
        if (isNewSkillUse)
            stopEndCallback?.Invoke();

        stopSecondsLeft = sec;
        stopEndCallback = func;
    }

    public void StartMeasure() => hasCountdownStarted = true;

    /// <summary>
    /// Returns true while the stage is running, and false during interruptions such as a pause or a cut-in.
    /// </summary>
    /// <param name="fever_check">Whether a fever counts as an interruption.</param>
    /// <param name="bomb_check">Whether bursting notes count as an interruption.</param>
    public bool IsBusy(bool fever_check, bool bomb_check)
    {
        if (!IsPlay() || !hasCountdownStarted || kx_u.GetPause() || frontPanel.IsPlayAnim())
            return false;
        if (cutin != null && cutin.IsPlay())
            return false;
        if (bomb_check && board.IsBombErase())
            return false;
        if (fever_check && board.IsFever())
            return false;
        return true;
    }

    public bool IsPlay() => secondsLeft > 0;

    public bool IsMeasure() => hasCountdownStarted;

    public bool IsStop() => stopSecondsLeft > 0;

    /// <summary>Called once per frame, before the board is updated.</summary>
    public void UpdateSub()
    {
        if (telop != null && IsRunning)
            ShowEventItemIfDue();

        if (!IsRunningOutsideFever)
            return;
        if (IsStop())
            UpdateStopTimer();
        else
            UpdateCountdown();
    }

    void UpdateCountdown()
    {
        float sec = secondsLeft - Clock.Delta;
        if (sec <= kx_ManageFps.TimeTolerance)
        {
            secondsLeft = 0;
            ShowSeconds(0);
            finishCallback?.Invoke();
            return;
        }

        bool isNewSecond = (int)sec != (int)secondsLeft;
        secondsLeft = sec;
        if (!isNewSecond)
            return;

        int shownSecond = (int)sec + 1;
        ShowSeconds(shownSecond);
        ShowSupporterBannerIfDue(shownSecond);
        RequestDramaPieceIfDue(shownSecond);
    }

    void ShowSeconds(int sec)
    {
        infoPanel.UpdateLabelGameSec(sec);
        frontPanel.PlayCountDown(sec);
    }

    void UpdateStopTimer()
    {
        stopSecondsLeft -= Clock.Delta;
        if (stopSecondsLeft > kx_ManageFps.TimeTolerance)
            return;
        stopSecondsLeft = 0;
        Once.Run(ref stopEndCallback);
    }

    /// <summary>Shows the next supporter if one is due. Supporters only appear in stages without an event.</summary>
    void ShowSupporterBannerIfDue(int shownSecond)
    {
        bool hasEvent = manager.IsSoundCollection || manager.IsCollection || manager.GatherEvent.Active;
        if (hasEvent || telop == null || shownSecond != nextBannerSecond || shownBannerCount >= MaxSupporterBanners)
            return;

        telop.PlayFriendTelop(shownBannerCount);
        shownBannerCount++;
        nextBannerSecond -= FriendTelopSec;
    }

    void RequestDramaPieceIfDue(int shownSecond)
    {
        if (board.IsMdBornCheck() && totalSeconds - shownSecond >= MdPieceBornSec)
            board.ReqBlockMdBorn();
    }

    /// <summary>
    /// Shows the next event item if it is due. If the banner is in use, tries again in the next frame.
    /// </summary>
    void ShowEventItemIfDue()
    {
        if (manager.IsSoundCollection)
            ShowSongPartIfDue();
        else if (manager.IsCollection)
            ShowOrnamentIfDue();
        else if (manager.GatherEvent.Active)
            ShowGatherItemIfDue(manager.GatherEvent);
    }

    void ShowSongPartIfDue()
    {
        var scores = manager.SoundCollectionScore;
        bool isDue = shownBannerCount < scores.Count && score.Score >= scores[shownBannerCount];
        if (!isDue)
            return;

        bool isShown = telop.PlayFriendTelopBySoundCollection(shownBannerCount);
        if (isShown)
            shownBannerCount++;
    }

    void ShowOrnamentIfDue()
    {
        if (score.Score < manager.CollectionPutScore)
            return;

        bool isShown = telop.PlayFriendTelopByCollection(shownBannerCount, manager.CollectionPutScore);
        if (!isShown)
            return;

        shownBannerCount++;
        manager.CollectionPutScore += manager.CollectionPutGapScore;
    }

    void ShowGatherItemIfDue(PazzleManager.GatherEventT gather)
    {
        if (gather.MasterData == null)
            return;

        if (gather.IsTimed)
        {
            gather.PutTimer -= Clock.Delta;
            if (gather.PutTimer < 0 && TryShowGatherItem())
                gather.PutTimer = gather.MasterData.repeat_wait_time;
        }
        else if (score.Score >= gather.PutScore && TryShowGatherItem())
        {
            gather.PutScore += gather.MasterData.repeat_like_point;
        }
    }

    /// <summary>Returns false if another banner is still visible or the event has no items.</summary>
    bool TryShowGatherItem()
    {
        if (!telop.PlayFriendTelopByGather(shownBannerCount))
            return false;
        shownBannerCount++;
        return true;
    }
}
