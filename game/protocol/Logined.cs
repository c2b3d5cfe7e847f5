using kxpackage;

namespace Velmira;

/// <summary>Stores whether a player is logged in. Screens check it before they send requests.</summary>
public class Logined : Component
{
    static Logined _Instance;

    bool mIsLogined;
    DateTime loginTime;

    public static Logined Instance =>
        _Instance == null ? _Instance = kx_uo.GetInstance<Logined>("Logined") : _Instance;

    public bool IsLogined
    {
        get => mIsLogined;
        set
        {
            mIsLogined = value;
            loginTime = DateTimeHelper.JstNow();
        }
    }

    /// <summary>Whether a new day has started since the login. The server then requires another login.</summary>
    public bool IsOutdated => mIsLogined && !loginTime.IsSameDate(DateTimeHelper.JstNow());

    protected override void OnCreate() => Self.Keep();
}
