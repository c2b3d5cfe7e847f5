namespace Velmira;

/// <summary>
/// Overlay shown while the game waits for the server or loads content. Each panel stays open for a minimum time to
/// avoid flickering. Server requests block touches immediately, but the loading indicator only appears for slow ones.
/// </summary>
public class CommonLoading : Component
{
    public enum ScreenType
    {
        NORMAL_LOADING,
        DATA_COMMUNICATION,
    }

    struct TypeInfoT
    {
        public bool Opened;
        public float OpenTimer;
        public bool ReqClose;
    }

    static CommonLoading? _Instance;

    public SceneObject NormalLoading;
    public SceneObject DataCommunication;

    /// <summary>The visible part of <see cref="DataCommunication"/>, shown only for slow requests.</summary>
    public SceneObject Sign;

    /// <summary>Minimum time that the panel of each <see cref="ScreenType"/> stays open, in seconds.</summary>
    public float[] OpenMinTime;

    readonly TypeInfoT[] TypeInfo = new TypeInfoT[2];

    public static CommonLoading Instance => SharedObject.Get(ref _Instance, static loading =>
    {
        loading.Self.SetActive(false);
        loading.ForceClose(ScreenType.NORMAL_LOADING);
        loading.ForceClose(ScreenType.DATA_COMMUNICATION);
    });

    public void Open(ScreenType screen_type)
    {
        Self.SetActive(true);
        GetPanel(screen_type).SetActive(true);
        TypeInfo[(int)screen_type] = new TypeInfoT { Opened = true };
    }

    /// <summary>Closes the panel once its minimum time has passed.</summary>
    public void Close(ScreenType screen_type) => TypeInfo[(int)screen_type].ReqClose = true;

    public void ForceClose(ScreenType screen_type)
    {
        GetPanel(screen_type).SetActive(false);
        if (screen_type == ScreenType.DATA_COMMUNICATION)
            Sign.SetActive(false);
        TypeInfo[(int)screen_type].Opened = false;
        TypeInfo[(int)screen_type].ReqClose = false;
    }

    protected override void OnFrame()
    {
        for (int i = 0; i < TypeInfo.Length; i++)
        {
            ref var panel = ref TypeInfo[i];
            if (!panel.Opened)
                continue;

            panel.OpenTimer += Clock.Delta;
            if (panel.OpenTimer <= OpenMinTime[i])
                continue;

            var screenType = (ScreenType)i;
            if (panel.ReqClose)
            {
                ForceClose(screenType);
            }
            else if (screenType == ScreenType.DATA_COMMUNICATION && !Sign.Active)
            {
                // Restart the timer, because the sign must be shown for the minimum time, too.
                Sign.SetActive(true);
                panel.OpenTimer = 0;
            }
        }
    }

    SceneObject GetPanel(ScreenType type) =>
        type == ScreenType.NORMAL_LOADING ? NormalLoading : DataCommunication;
}
