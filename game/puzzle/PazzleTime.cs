namespace Velmira;

/// <summary>The clock of a stage, and with it the events that come at their time or at their score.</summary>
public class PazzleTime : Component
{
    /// <summary>Places in the list of supporters.</summary>
    const int SupporterMax = 3;

    public int GameSecLimit = 99;

    /// <summary>Seconds between two supporters.</summary>
    public int FriendTelopSec = 15;

    /// <summary>Seconds of play after which the stage-drama piece comes.</summary>
    public int MdPieceBornSec = 20;

    /// <summary>The countdown may run.</summary>
    bool m_measure;

    float gameSec;
    int gameSecMax;

    /// <summary>Seconds for which a skill still holds the countdown.</summary>
    float stopSec;

    Action? m_finish_callback, m_stop_end_callback;

    /// <summary>Telops shown so far.</summary>
    int telopCnt;

    /// <summary>The shown second at which the next supporter comes.</summary>
    int telopNextSec;

    PazzleManager m_manager;
    PazzlePanelInfo m_info;
    PazzlePanelFront m_front;
    PazzleBlockRoot m_block;
    PazzleCutin m_cutin;
    PazzleTelop m_telop;
    PazzleScore m_score;

    /// <summary>Seconds left.</summary>
    public float GameSec => gameSec;

    protected override void OnCreate()
    {
        m_manager = SceneObject.Find<PazzleManager>();
        m_info = SceneObject.Find<PazzlePanelInfo>();
        m_front = SceneObject.Find<PazzlePanelFront>();
        m_block = SceneObject.Find<PazzleBlockRoot>();
        m_cutin = SceneObject.Find<PazzleCutin>();
        m_telop = SceneObject.Find<PazzleTelop>();
        m_score = SceneObject.Find<PazzleScore>();
    }

    /// <param name="callback">Runs once, when no second is left.</param>
    public void Init(int sec, Action? callback)
    {
        ChangeGameSec(sec);
        m_finish_callback = callback;
        gameSecMax = sec;
        telopCnt = 0;
        telopNextSec = (int)gameSec - FriendTelopSec;
    }

    public void ChangeGameSec(int sec)
    {
        gameSec = kx_u.Clampi(sec, 0, GameSecLimit);
        ShowSec((int)gameSec);
    }

    public void AddGameSec(int sec)
    {
        gameSec = kx_u.Clamp(gameSec + sec, 0, GameSecLimit);
        ShowSec((int)gameSec + 1);
    }

    /// <summary>Holds the countdown for a while.</summary>
    public void SetStopSec(float sec, Action? func)
    {
        if (m_stop_end_callback != func)
            m_stop_end_callback?.Invoke();
        (stopSec, m_stop_end_callback) = (sec, func);
    }

    public void StartMeasure() => m_measure = true;

    /// <summary>Whether play is running.</summary>
    /// <param name="fever_check">A fever counts as a halt.</param>
    /// <param name="bomb_check">The detonation of notes counts as a halt.</param>
    public bool IsBusy(bool fever_check, bool bomb_check) =>
        IsPlay() && m_measure && !kx_u.GetPause() && !m_front.IsPlayAnim() && !(bomb_check && m_block.IsBombErase())
        && !(m_cutin != null && m_cutin.IsPlay()) && !(fever_check && m_block.IsFever());

    public bool IsPlay() => gameSec > 0;

    public bool IsMeasure() => m_measure;

    public bool IsStop() => stopSec > 0;

    /// <summary>Once a frame, before the board.</summary>
    public void UpdateSub()
    {
        if (m_telop != null && IsBusy(false, true))
            ReqEventTelop();
        if (!IsBusy(true, true))
            return;
        if (IsStop())
        {
            stopSec -= Clock.Delta;
            if (stopSec <= kx_ManageFps.TimeTolerance)
                EndStop();
            return;
        }
        float sec = gameSec - Clock.Delta;
        if (sec <= kx_ManageFps.TimeTolerance)
        {
            gameSec = 0;
            ShowSec(0);
            m_finish_callback?.Invoke();
            return;
        }
        bool next = (int)sec != (int)gameSec;
        gameSec = sec;
        if (next)
        {
            int shown = (int)sec + 1;
            ShowSec(shown);
            ReqFriendTelop(shown);
            ReqMdBorn(shown);
        }
    }

    void ShowSec(int sec)
    {
        m_info.UpdateLabelGameSec(sec);
        m_front.PlayCountDown(sec);
    }

    void EndStop()
    {
        stopSec = 0;
        Once.Run(ref m_stop_end_callback);
    }

    /// <summary>Supporters come on stages without an event of their own.</summary>
    void ReqFriendTelop(int sec)
    {
        if (m_manager.IsSoundCollection || m_manager.IsCollection || m_manager.GatherEvent.Active || m_telop == null
            || sec != telopNextSec || telopCnt >= SupporterMax)
            return;
        m_telop.PlayFriendTelop(telopCnt);
        telopCnt++;
        telopNextSec -= FriendTelopSec;
    }

    void ReqMdBorn(int sec)
    {
        if (m_block.IsMdBornCheck() && gameSecMax - sec >= MdPieceBornSec)
            m_block.ReqBlockMdBorn();
    }

    /// <summary>A telop that can't come now is asked for again in the next frame.</summary>
    void ReqEventTelop()
    {
        if (m_manager.IsSoundCollection)
        {
            var scores = m_manager.SoundCollectionScore;
            if (telopCnt < scores.Count && m_score.Score >= scores[telopCnt] && m_telop.PlayFriendTelopBySoundCollection(telopCnt))
                telopCnt++;
        }
        else if (m_manager.IsCollection)
        {
            if (m_score.Score >= m_manager.CollectionPutScore && m_telop.PlayFriendTelopByCollection(telopCnt, m_manager.CollectionPutScore))
            {
                m_manager.CollectionPutScore += m_manager.CollectionPutGapScore;
                telopCnt++;
            }
        }
        else if (m_manager.GatherEvent is { Active: true, MasterData: { } row } gather)
        {
            const int ByTime = 2;
            if (gather.EventType == ByTime)
            {
                gather.PutTimer -= Clock.Delta;
                if (gather.PutTimer < 0 && m_telop.PlayFriendTelopByGather(telopCnt))
                {
                    gather.PutTimer = row.repeat_wait_time;
                    telopCnt++;
                }
            }
            else if (m_score.Score >= gather.PutScore && m_telop.PlayFriendTelopByGather(telopCnt))
            {
                gather.PutScore += row.repeat_like_point;
                telopCnt++;
            }
        }
    }
}
