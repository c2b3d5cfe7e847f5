namespace Velmira;

/// <summary>Whether a player is logged in. Screens ask before they talk to the server.</summary>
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
