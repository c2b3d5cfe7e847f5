using net;

namespace Velmira;

/// <summary>
/// Shows the banners of the current events on the home screen, one after another. HomeEvent.Periods.cs contains static
/// methods that the whole game uses to check dates.
/// </summary>
public partial class HomeEvent : Component
{
    enum BannerState
    {
        Load,
        FadeIn,
        Hold,
        FadeOut,

        /// <summary>There is only one banner, which stays visible.</summary>
        Single,
    }

    public SceneObject BannerRoot;
    public Picture Banner;

    /// <summary>Time until the event starts or ends. Hidden together with its background if the event is over.</summary>
    public Label TimeLeft;

    public float SlidePos = 400;
    public float SlideTime = 0.2f;
    public float DspTime = 4;
    public float FadeTime = 0.4f;

    /// <summary>The first page indicator. The others are cloned from it.</summary>
    public SceneObject TabBase;

    /// <summary>Two thirds of the distance between two page indicators.</summary>
    public float BetweenTabs;

    /// <summary>Color of the current page indicator.</summary>
    public Color CurrentColor;

    /// <summary>The page indicators, one for each banner.</summary>
    readonly List<Sprite> Tabs = [];

    readonly ScreenTextureCache textures = new();

    HomeData Data;
    BannerState state;
    float fadeTimer;
    float dspTimer;
    int dspEvent;

    public void Init()
    {
        Data = Get<HomeData>();
        Data.InitEvent();
        InitBanner();
    }

    public MasterEvent GetDspEventData() => Data.Event[dspEvent];

    public void ChangeNextBanner()
    {
        // The next banner is already on its way, so there is nothing to skip.
        if (state is BannerState.FadeOut or BannerState.Load)
            return;

        // Make the banner fade out in the next frame.
        state = BannerState.Hold;
        dspTimer = DspTime + 1;
    }

    public void SlideOut() => Slide(-SlidePos);

    public void SlideIn() => Slide(SlidePos);

    public void SetBannerColliderEnable(bool enable)
    {
        if (Data.Event.Count > 0)
            BannerRoot.SetTouchable(enable);
    }

    protected override void OnFrame()
    {
        if (Data == null || Data.Event.Count == 0)
            return;

        switch (state)
        {
            case BannerState.Load:
                ShowBanner();
                fadeTimer = 0;
                state = BannerState.FadeIn;
                break;
            case BannerState.FadeIn:
                fadeTimer += Clock.Delta;
                Banner.Alpha = Math.Clamp(fadeTimer / FadeTime, 0, 1);

                if (fadeTimer > FadeTime)
                {
                    dspTimer = 0;
                    state = Data.Event.Count == 1 ? BannerState.Single : BannerState.Hold;
                }

                break;
            case BannerState.Hold:
                dspTimer += Clock.Delta;
                if (dspTimer > DspTime)
                {
                    fadeTimer = 0;
                    state = BannerState.FadeOut;
                }

                break;
            case BannerState.FadeOut:
                fadeTimer += Clock.Delta;
                Banner.Alpha = 1 - Math.Clamp(fadeTimer / FadeTime, 0, 1);

                if (fadeTimer > FadeTime)
                {
                    dspEvent = (dspEvent + 1) % Data.Event.Count;
                    state = BannerState.Load;
                }

                break;
        }
    }

    protected override void OnEnd() => textures.Clear();

    void InitBanner()
    {
        BannerRoot.SetActive(Data.Event.Count > 0);
        if (Data.Event.Count == 0)
            return;

        Banner.Alpha = 0;
        BannerRoot.Get<TweenPosition>().Enabled = false;
        CreatePageIndicators();
    }

    void CreatePageIndicators()
    {
        Tabs.Add(TabBase.Get<Sprite>());
        for (int i = 1; i < Data.Event.Count; i++)
        {
            var indicator = TabBase.Clone();
            indicator.SetParent(BannerRoot);
            Tabs.Add(indicator.Get<Sprite>());
        }

        // Each additional indicator moves the row's center slightly to the right. TabBase is placed so that a row of
        // three, the usual number, is centered.
        float spacing = 1.5f * BetweenTabs;
        float firstX = TabBase.Position.X - ((Tabs.Count - 1) * 0.5f * BetweenTabs);

        for (int i = 0; i < Tabs.Count; i++)
            Tabs[i].Self.Position = Tabs[i].Self.Position with { X = firstX + (i * spacing) };

        Tabs[0].Color = CurrentColor;
    }

    void ShowBanner()
    {
        if (!Logined.Instance.IsLogined)
            return;

        var evt = GetDspEventData();
        Banner.Texture = textures.Load(GetEventTimeRangeBannerPath(evt, BannerTypeT.Home));
        var phase = GetEventTimeRange(evt);
        TimeLeft.Self.Parent.SetActive(phase is TimeRangeT.Announce or TimeRangeT.Open);
        TimeLeft.Text = "あと" + StoryMain.GetLeftTime(phase == TimeRangeT.Open ? evt.close_at : evt.open_at);

        for (int i = 0; i < Tabs.Count; i++)
            Tabs[i].Color = i == dspEvent ? CurrentColor : new Color(1, 1, 1);
    }

    void Slide(float distance)
    {
        if (Data.Event.Count > 0)
            BannerRoot.Slide(distance, SlideTime);
    }
}
