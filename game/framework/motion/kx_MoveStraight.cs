using System.Numerics;

namespace Velmira;

/// <summary>
/// Moves a platform from its start position to a target and back, with a pause after each move. Needs a
/// <see cref="kx_ObjectMove"/> on the same object.
/// </summary>
public class kx_MoveStraight : Component
{
    public Vector3 m_aim_pos;

    /// <summary>Duration of one move, in frames of 1/60 second.</summary>
    public int m_move_frame = 120;

    /// <summary>Number of moves after each start. 0 for no limit.</summary>
    public int m_move_restart_count;

    /// <summary>Pause after each move, in seconds.</summary>
    public float m_return_wait = 3;

    public bool m_play_start = true;

    /// <summary>Whether to repeat the movement. If false, the platform moves to the target and back once.</summary>
    public bool m_loop;

    /// <summary>
    /// Whether the platform jumps back to the start position instead of moving there. Only applies to loops.
    /// </summary>
    public bool m_no_return;

    /// <summary>
    /// Whether the platform can carry riders. If so, it departs when a rider lands on it at the start position.
    /// </summary>
    public bool m_collision_use = true;

    /// <summary>Seconds until the platform departs after a rider has landed on it at the start position.</summary>
    const float BoardingDelay = 1;

    kx_ObjectMove m_move;

    /// <summary>Duration of the current move or delay in seconds, including the pause after a move.</summary>
    double m_move_wait_sec;

    /// <summary>
    /// Time when the current move or delay began. 0 until the platform is started or a rider lands on it.
    /// </summary>
    double m_move_wait_time;
    int m_move_count;
    bool m_move_enter, m_play;
    SceneObject m_target;

    /// <summary>All platforms that a <see cref="Rider"/> can land on.</summary>
    internal static readonly List<kx_MoveStraight> ActivePlatforms = [];

    protected override void OnEnable() => ActivePlatforms.Add(this);

    protected override void OnDisable() => ActivePlatforms.Remove(this);

    protected override void OnCreate() => m_move = Get<kx_ObjectMove>();

    protected override void OnStart()
    {
        if (m_play_start)
            StartMove();
    }

    protected override void OnFixedStep()
    {
        double waitStart = m_move_wait_time, waitDuration = m_move_wait_sec;
        bool hasStartTime = waitStart != 0;
        if (!m_play || !hasStartTime || IsMoving())
            return;

        double secondsLate = Clock.Real - waitStart - waitDuration;
        bool isWaiting = secondsLate < -kx_ManageFps.TimeTolerance;
        if (isWaiting)
            return;

        if (!TryUseMove())
        {
            m_play = false;
            return;
        }

        StartNextMove();
        bool isLastMove = !m_play;
        if (isLastMove)
            return;

        // Count from the time when this move was due. Otherwise, the delays would add up.
        double dueTime = Clock.Real - secondsLate;
        m_move_wait_time = dueTime;
        m_move_wait_sec = m_return_wait + m_move_frame / 60.0;
    }

    /// <summary>Consumes one of the remaining moves. Returns false if none is left.</summary>
    bool TryUseMove()
    {
        bool isLimited = m_move_restart_count > 0;
        if (!isLimited)
            return true;
        if (m_move_count < 1)
            return false;

        m_move_count--;
        return true;
    }

    void StartNextMove()
    {
        bool isAtStart = !m_move_enter;
        // Without a loop, the platform always moves back, even if m_no_return is set.
        bool jumpsBack = m_loop && m_no_return;
        if (isAtStart)
        {
            MoveToTarget();
        }
        else if (jumpsBack)
        {
            ResetPos();
            MoveToTarget();
        }
        else
        {
            MoveToStart();
            // Without a loop, this is the last move.
            m_play = m_loop;
        }
    }

    void MoveToTarget()
    {
        m_move.Move(m_aim_pos, m_move_frame);
        m_move_enter = true;
    }

    void MoveToStart()
    {
        m_move.MoveReturn(m_move_frame);
        m_move_enter = false;
    }

    protected override void OnLateFrame()
    {
        if (m_play && m_target != null && IsMoving())
            m_target.Position += m_move.GetSpeed();
    }

    /// <summary>Called when a rider lands on the platform. Riders aren't carried on the way back.</summary>
    internal void BeginContact(SceneObject rider)
    {
        bool isReturning = !m_move_enter && IsMoving();
        bool isWaitingAtStart = !m_move_enter && !IsMoving();
        if (!m_collision_use || isReturning)
            return;

        if (isWaitingAtStart)
        {
            m_move_wait_sec = BoardingDelay;
            m_move_wait_time = Clock.Real;
        }

        m_target = rider;
    }

    internal void EndContact()
    {
        if (m_collision_use)
            m_target = null!;
    }

    public void StartMove()
    {
        m_play = true;
        m_move_wait_sec = 0;
        m_move_wait_time = Clock.Real;
        m_move_count = m_move_restart_count;
    }

    /// <param name="pos_reset">Whether to return the platform to its start position first.</param>
    public void StartMove(bool pos_reset)
    {
        if (pos_reset)
        {
            ResetPos();
            m_move_enter = false;
        }

        StartMove();
    }

    public void ResetPos() => m_move.Reset();

    public bool IsMoving() => m_move != null && m_move.IsBusy();

    /// <summary>Whether the platform may still start another move.</summary>
    public bool IsPlay() => m_play;

    public bool IsBusy() => IsMoving() || m_play;

    /// <summary>Whether the platform is on its way back or waiting at its start position.</summary>
    public bool IsMoveReturn() => IsBusy() && !m_move_enter;

    public void Stop()
    {
        m_play = false;
        m_move.Stop();
    }

    /// <summary>
    /// Resumes the movement. If the platform was never started, it doesn't depart until a rider lands on it.
    /// </summary>
    public void Restart()
    {
        m_play = true;
        m_move.Restart();
    }
}
