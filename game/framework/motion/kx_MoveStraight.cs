using System.Numerics;

namespace Velmira;

/// <summary>Sends the <see cref="kx_ObjectMove"/> of the same object from home to one place and back, with a rest after each way.</summary>
public class kx_MoveStraight : Component
{
    public Vector3 m_aim_pos;

    /// <summary>Frames of 1/60 second for one way.</summary>
    public int m_move_frame = 120;

    /// <summary>Ways for each start; 0 is without end.</summary>
    public int m_move_restart_count;

    /// <summary>Seconds of rest after each way.</summary>
    public float m_return_wait = 3;

    public bool m_play_start = true;

    /// <summary>Otherwise it goes out and back once.</summary>
    public bool m_loop;

    /// <summary>A loop that jumps home instead of travelling back.</summary>
    public bool m_no_return;

    /// <summary>Carries what lands on it, and leaves home for it.</summary>
    public bool m_collision_use = true;

    /// <summary>Seconds from a landing at home until it leaves.</summary>
    const float BoardingDelay = 1;

    kx_ObjectMove m_move;
    double m_move_wait_sec;

    /// <summary>When its rest began; 0 until it is started or somebody lands on it.</summary>
    double m_move_wait_time;
    int m_move_count;
    bool m_move_enter, m_play;
    SceneObject m_target;

    /// <summary>All that somebody could land on.</summary>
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
        double overdue = Clock.Real - m_move_wait_time - m_move_wait_sec;
        if (!m_play || m_move_wait_time == 0 || IsMoving() || overdue < -kx_ManageFps.TimeTolerance)
            return;
        if (m_move_restart_count > 0 && m_move_count-- < 1)
        {
            m_play = false;
            return;
        }
        if (m_move_enter && !(m_no_return && m_loop))
        {
            m_move.MoveReturn(m_move_frame);
            m_move_enter = false;
            m_play = m_loop;
            if (!m_loop)
                return;
        }
        else
        {
            if (m_move_enter)
                ResetPos();
            m_move.Move(m_aim_pos, m_move_frame);
            m_move_enter = true;
        }
        m_move_wait_time = Clock.Real - overdue;
        m_move_wait_sec = m_return_wait + m_move_frame / 60.0;
    }

    protected override void OnLateFrame()
    {
        if (m_play && m_target != null && IsMoving())
            m_target.Position += m_move.GetSpeed();
    }

    /// <summary>Something has landed on it. On its way home it takes nobody along.</summary>
    internal void BeginContact(SceneObject rider)
    {
        if (!m_collision_use || (!m_move_enter && IsMoving()))
            return;
        if (!m_move_enter)
            (m_move_wait_sec, m_move_wait_time) = (BoardingDelay, Clock.Real);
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

    /// <param name="pos_reset">From home.</param>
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

    public bool IsPlay() => m_play;

    public bool IsBusy() => IsMoving() || m_play;

    /// <summary>Whether the last way went home.</summary>
    public bool IsMoveReturn() => IsBusy() && !m_move_enter;

    public void Stop()
    {
        m_play = false;
        m_move.Stop();
    }

    /// <summary>Goes on; a shuttle that was never started waits for its first rider.</summary>
    public void Restart()
    {
        m_play = true;
        m_move.Restart();
    }
}
