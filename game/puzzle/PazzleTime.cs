namespace Velmira;

/// <summary>The clock of a stage, and with it the events that come at their time.</summary>
public class PazzleTime : Component
{
    public int GameSecLimit = 99;

    /// <summary>Seconds between two supporters.</summary>
    public int FriendTelopSec = 15;

    /// <summary>Seconds of play after which the stage-drama piece comes.</summary>
    public int MdPieceBornSec = 20;

    /// <summary>The countdown may run.</summary>
    public bool m_measure;

    float gameSec;
    float stopSec;

    /// <summary>Seconds left.</summary>
    public float GameSec => gameSec;

    public void Init(int sec, Action? callback) => ChangeGameSec(sec);

    public void ChangeGameSec(int sec) => gameSec = kx_u.Clampi(sec, 0, GameSecLimit);

    public void AddGameSec(int sec) => gameSec = kx_u.Clamp(gameSec + sec, 0, GameSecLimit);

    /// <summary>Holds the countdown for a while.</summary>
    public void SetStopSec(float sec, Action? func) => stopSec = sec;

    public void StartMeasure() => m_measure = true;

    /// <summary>Whether play is running.</summary>
    /// <param name="fever_check">A fever counts as a halt.</param>
    /// <param name="bomb_check">The detonation of notes counts as a halt.</param>
    public bool IsBusy(bool fever_check, bool bomb_check) => IsPlay() && m_measure;

    public bool IsPlay() => gameSec > 0;

    public bool IsMeasure() => m_measure;

    public bool IsStop() => stopSec > 0;

    /// <summary>Once a frame, before the board.</summary>
    public void UpdateSub()
    {
    }
}
