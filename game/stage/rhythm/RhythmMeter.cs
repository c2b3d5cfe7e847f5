namespace Velmira;

/// <summary>The progress bar of the song.</summary>
public class RhythmMeter : Component
{
    public enum ProcT
    {
        Waiting, Playing, Ended,
    }

    public Widget MeterBar;
    public int BarSize;

    /// <summary>Times in the song at which the bar is empty and full, in seconds.</summary>
    public float BgmStartTime, BgmEndTime;

    public ProcT ProcCnt;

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
        if (ProcCnt == ProcT.Playing)
            ShowProgress((sound.GetPlayTimeBgm(0) - BgmStartTime) / (BgmEndTime - BgmStartTime));
        else if (ProcCnt == ProcT.Ended)
            ShowProgress(1);
        if (ProcCnt == ProcT.Waiting && sound.IsPlayBgm(0))
            ProcCnt = ProcT.Playing;
        else if (ProcCnt == ProcT.Playing && !sound.IsPlayBgm(0))
            ProcCnt = ProcT.Ended;
    }

    void ShowProgress(float progress)
    {
        if (progress <= 0)
            return;
        MeterBar.Self.SetActive(true);
        MeterBar.Width = (int)(Math.Min(progress, 1) * BarSize);
    }
}
