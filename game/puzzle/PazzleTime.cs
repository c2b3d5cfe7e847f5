namespace Velmira;

/// <summary>The clock of a stage, and with it the events that come at their time or at their score.</summary>
public class PazzleTime : Component
{
    /// <summary>Places in the list of supporters.</summary>
    const int MaxSupporters = 3;

    public int GameSecLimit = 99;

    /// <summary>Seconds between two supporters.</summary>
    public int FriendTelopSec = 15;

    /// <summary>Seconds of play after which the stage-drama piece comes.</summary>
    public int MdPieceBornSec = 20;

    /// <summary>The countdown may run.</summary>
    bool isMeasuring;

    float secondsLeft;
    int totalSeconds;

    /// <summary>Seconds for which a skill still holds the countdown.</summary>
    float stopSecondsLeft;

    Action? finishCallback, stopEndCallback;

    /// <summary>Telops shown so far.</summary>
    int telopCount;

    /// <summary>The shown second at which the next supporter comes.</summary>
    int nextSupporterSecond;

    PazzleManager manager;
    PazzlePanelInfo infoPanel;
    PazzlePanelFront frontPanel;
    PazzleBlockRoot board;
    PazzleCutin cutin;
    PazzleTelop telop;
    PazzleScore score;

    /// <summary>Seconds left.</summary>
    public float GameSec => secondsLeft;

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

    /// <param name="callback">Runs once, when no second is left.</param>
    public void Init(int sec, Action? callback)
    {
        ChangeGameSec(sec);
        finishCallback = callback;
        totalSeconds = sec;
        telopCount = 0;
        nextSupporterSecond = (int)secondsLeft - FriendTelopSec;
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

    /// <summary>Holds the countdown for a while.</summary>
    public void SetStopSec(float sec, Action? func)
    {
        if (stopEndCallback != func)
            stopEndCallback?.Invoke();
        (stopSecondsLeft, stopEndCallback) = (sec, func);
    }

    public void StartMeasure() => isMeasuring = true;

    /// <summary>Whether play is running.</summary>
    /// <param name="fever_check">A fever counts as a halt.</param>
    /// <param name="bomb_check">The detonation of notes counts as a halt.</param>
    public bool IsBusy(bool fever_check, bool bomb_check) =>
        IsPlay() && isMeasuring && !kx_u.GetPause() && !frontPanel.IsPlayAnim() && !(bomb_check && board.IsBombErase())
        && !(cutin != null && cutin.IsPlay()) && !(fever_check && board.IsFever());

    public bool IsPlay() => secondsLeft > 0;

    public bool IsMeasure() => isMeasuring;

    public bool IsStop() => stopSecondsLeft > 0;

    /// <summary>Once a frame, before the board.</summary>
    public void UpdateSub()
    {
        if (telop != null && IsBusy(false, true))
            ShowEventItemIfDue();
        if (!IsBusy(true, true))
            return;
        if (IsStop())
        {
            stopSecondsLeft -= Clock.Delta;
            if (stopSecondsLeft <= kx_ManageFps.TimeTolerance)
                EndStop();
            return;
        }
        float sec = secondsLeft - Clock.Delta;
        if (sec <= kx_ManageFps.TimeTolerance)
        {
            secondsLeft = 0;
            ShowSeconds(0);
            finishCallback?.Invoke();
            return;
        }
        bool next = (int)sec != (int)secondsLeft;
        secondsLeft = sec;
        if (next)
        {
            int shown = (int)sec + 1;
            ShowSeconds(shown);
            ShowSupporterIfDue(shown);
            RequestDramaPieceIfDue(shown);
        }
    }

    void ShowSeconds(int sec)
    {
        infoPanel.UpdateLabelGameSec(sec);
        frontPanel.PlayCountDown(sec);
    }

    void EndStop()
    {
        stopSecondsLeft = 0;
        Once.Run(ref stopEndCallback);
    }

    /// <summary>Supporters come on stages without an event of their own.</summary>
    void ShowSupporterIfDue(int sec)
    {
        if (manager.IsSoundCollection || manager.IsCollection || manager.GatherEvent.Active || telop == null
            || sec != nextSupporterSecond || telopCount >= MaxSupporters)
            return;
        telop.PlayFriendTelop(telopCount);
        telopCount++;
        nextSupporterSecond -= FriendTelopSec;
    }

    void RequestDramaPieceIfDue(int sec)
    {
        if (board.IsMdBornCheck() && totalSeconds - sec >= MdPieceBornSec)
            board.ReqBlockMdBorn();
    }

    /// <summary>A telop that can't come now is asked for again in the next frame.</summary>
    void ShowEventItemIfDue()
    {
        if (manager.IsSoundCollection)
        {
            var scores = manager.SoundCollectionScore;
            if (telopCount < scores.Count && score.Score >= scores[telopCount] && telop.PlayFriendTelopBySoundCollection(telopCount))
                telopCount++;
        }
        else if (manager.IsCollection)
        {
            if (score.Score >= manager.CollectionPutScore && telop.PlayFriendTelopByCollection(telopCount, manager.CollectionPutScore))
            {
                manager.CollectionPutScore += manager.CollectionPutGapScore;
                telopCount++;
            }
        }
        else if (manager.GatherEvent is { Active: true, MasterData: { } row } gather)
        {
            const int ByTime = 2;
            if (gather.EventType == ByTime)
            {
                gather.PutTimer -= Clock.Delta;
                if (gather.PutTimer < 0 && telop.PlayFriendTelopByGather(telopCount))
                {
                    gather.PutTimer = row.repeat_wait_time;
                    telopCount++;
                }
            }
            else if (score.Score >= gather.PutScore && telop.PlayFriendTelopByGather(telopCount))
            {
                gather.PutScore += row.repeat_like_point;
                telopCount++;
            }
        }
    }
}
