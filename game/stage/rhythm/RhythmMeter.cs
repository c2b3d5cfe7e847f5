namespace Velmira;

/// <summary>The progress bar of the song.</summary>
public class RhythmMeter : Component
{
    public enum State
    {
        Waiting, Playing, Ended,
    }

    public Widget MeterBar;
    public int BarSize;

    /// <summary>Times in the song at which the bar is empty and full, in seconds.</summary>
    public float BgmStartTime, BgmEndTime;

    public State ProcCnt;

    RhythmSound sound;

    protected override void OnCreate() => sound = Get<RhythmSound>();

    public void Init()
    {
        BarSize = MeterBar.Width;
        MeterBar.Self.SetActive(false);
    }

    public void SetBgmDuration(float start_time)
    {
        BgmStartTime = start_time;
        BgmEndTime = sound.GetLengthBgm(0);
        kx_u.PRINT($"BgmStartTime={BgmStartTime:F5} BgmEndTime={BgmEndTime:F5}");
    }

    public void UpdateSub()
    {
        switch (ProcCnt)
        {
            case State.Waiting when sound.IsPlayBgm(0):
                ProcCnt = State.Playing;
                break;
            case State.Playing:
                ShowProgress((sound.GetPlayTimeBgm(0) - BgmStartTime) / (BgmEndTime - BgmStartTime));
                if (!sound.IsPlayBgm(0))
                    ProcCnt = State.Ended;
                break;
            case State.Ended:
                ShowProgress(1);
                break;
        }
    }

    void ShowProgress(float progress)
    {
        if (progress <= 0)
            return;
        MeterBar.Self.SetActive(true);
        MeterBar.Width = (int)(Math.Min(progress, 1) * BarSize);
    }
}
