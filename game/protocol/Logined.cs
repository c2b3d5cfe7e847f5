namespace Velmira;

/// <summary>Stores whether a player is logged in. Screens check it before they send requests.</summary>
public class Logined : Component
{
    static Logined _Instance;

    bool mIsLogined;

    public static Logined Instance =>
        _Instance == null ? _Instance = kx_uo.GetInstance<Logined>("Logined") : _Instance;

    public bool IsLogined
    {
        get => mIsLogined;
        set => mIsLogined = value;
    }

    protected override void OnCreate() => Self.Keep();
}
