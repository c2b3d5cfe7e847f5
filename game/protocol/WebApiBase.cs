namespace Velmira;

/// <summary>Loads and saves the IDs and versions for server requests. Also contains a developer login.</summary>
public class WebApiBase : Component
{
    protected override void OnCreate() => net.Web.Initialize();

    protected override void OnEnable() => net.Web.Initialize();

    protected override void OnDisable() => net.Web.Terminate();

    protected override void OnEnd() => net.Web.Terminate();

    public void PushTest(string id)
    {
        UserPrefs.Instance.User.LoginId = id;
        net.WebAPI.DebugUserLogin(DebugUserLoginCallback, id);
    }

    public void DebugUserLoginCallback(net.ResponseDebugUserLogin response, int error_code)
    {
        if (error_code != 0) return;
        Log.Line("--- ResponseDebugUserLogin");
        Log.Line($"userId : {response.userId}");
        UserPrefs.Instance.User.UserId = response.userId.ToString();
        Logined.Instance.IsLogined = true;
    }
}
