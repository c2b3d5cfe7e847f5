namespace Velmira;

/// <summary>The controls of the zoomed view. They fade out when the player stops touching the screen.</summary>
public class HomeZoomButton : Component
{
    public SceneObject ZoomObj;

    // The controls and their sprites. The sprites fade out, then the controls are hidden.
    public SceneObject[] Objs = [];
    public Sprite[] Faces = [];

    public float DspTime = 2;
    public float FadeTime = 0.5f;

    bool Exec;
    bool IsDsp;
    float DspTimer;
    bool IsFade;
    float FadeTimer;

    public void StartDsp()
    {
        Exec = true;
        Show();
    }

    public void StopDsp()
    {
        Show();
        Exec = IsDsp = false;
    }

    public void StartFade()
    {
        Exec = IsFade = true;
        IsDsp = false;
        FadeTimer = 0;
    }

    public void SetButtonEnable(bool enable) => ZoomObj.SetTouchable(enable);

    protected override void OnFrame()
    {
        if (!Exec)
            return;

        bool isTouched = Input.Touches.Length > 0 && !Input.Touches[0].HasEnded;
        if (isTouched)
            Show();

        if (IsDsp)
        {
            DspTimer += Clock.Delta;
            if (DspTimer > DspTime)
                StartFade();
        }
        else if (IsFade)
        {
            UpdateFade();
        }
    }

    void UpdateFade()
    {
        FadeTimer += Clock.Delta;
        SetAlpha(1 - Math.Clamp(FadeTimer / FadeTime, 0, 1));
        if (FadeTimer > FadeTime)
        {
            IsFade = false;
            SetVisible(false);
        }
    }

    void Show()
    {
        IsDsp = true;
        IsFade = false;
        DspTimer = 0;
        SetAlpha(1);
        SetVisible(true);
    }

    void SetAlpha(float alpha)
    {
        foreach (var sprite in Faces)
            sprite.Alpha = alpha;
    }

    void SetVisible(bool isVisible)
    {
        foreach (var control in Objs)
            control.SetActive(isVisible);
    }
}
