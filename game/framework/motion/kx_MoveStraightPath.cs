using System.Numerics;

namespace Velmira;

/// <summary>
/// Moves an object from point to point, with a pause at each point. Needs a <see cref="kx_ObjectMove"/> on the same
/// object.
/// </summary>
public class kx_MoveStraightPath : Component
{
    public Vector3[] m_path = [];

    /// <summary>Duration of each move, in frames of 1/60 second.</summary>
    public int m_move_frame = 120;

    /// <summary>How long to pause at each point, in frames of 1/60 second.</summary>
    public int m_interval_farme = 30;

    /// <summary>Whether to continue with the first point after the last one.</summary>
    public bool m_loop = true;

    public bool m_play_default = true;

    kx_ObjectMove m_move;
    int m_path_num;
    double m_move_wait_sec, m_move_wait_time;

    /// <summary>
    /// How long the current move had been running when it was stopped, in seconds. 0 if there is nothing to resume.
    /// </summary>
    double m_move_stop_sec;
    bool m_play;

    protected override void OnCreate() => m_move = Get<kx_ObjectMove>();

    protected override void OnStart()
    {
        if (m_play_default)
            Play();
    }

    protected override void OnFixedStep()
    {
        double secondsLate = Clock.Real - m_move_wait_time - m_move_wait_sec;
        bool isWaiting = secondsLate < -kx_ManageFps.TimeTolerance;
        if (!m_play || m_move.IsBusy() || isWaiting)
            return;

        bool isLastPoint = m_path_num + 1 >= m_path.Length;
        bool isFinished = isLastPoint && !m_loop;
        if (isFinished || m_path.Length == 0)
        {
            // Clear the wait, so that Restart doesn't resume a finished path.
            m_move_wait_sec = 0;
            Stop();
            return;
        }

        int next = kx_u.Repeat(m_path_num + 1, 0, m_path.Length - 1);
        // Shorten the next wait by the delay of this move. Otherwise, the delays would add up.
        float nextWaitChange = -(float)secondsLate;
        StartPath(next, nextWaitChange);
    }

    public void Play()
    {
        StartPath(path: 0, sec_rev: 0);
        m_play = true;
    }

    /// <param name="sec_rev">Added to the time until the next move, in seconds.</param>
    public void StartPath(int path, float sec_rev)
    {
        if (path < 0 || path >= m_path.Length)
            return;

        m_move.Move(m_path[path], m_move_frame);
        m_path_num = path;
        m_move_wait_time = Clock.Real;
        m_move_wait_sec = (m_move_frame + m_interval_farme) / 60.0 + sec_rev;
    }

    public void Stop()
    {
        m_play = false;
        m_move.Stop();
        m_move_stop_sec = m_move_wait_sec > 0 ? Clock.Real - m_move_wait_time : 0;
    }

    /// <summary>Continues from where the object was stopped.</summary>
    public void Restart()
    {
        double elapsedBeforeStop = m_move_stop_sec;
        if (elapsedBeforeStop <= 0)
            return;

        m_move_wait_time = Clock.Real - elapsedBeforeStop;
        m_move_stop_sec = 0;
        m_play = true;
        m_move.Restart();
    }

    public bool IsBusy() => m_play || m_move.IsBusy();

    public bool IsPlay() => m_play;
}
