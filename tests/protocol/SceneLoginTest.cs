using System.Collections;
using net;

namespace Velmira.Tests.Protocol;

/// <summary>
/// Logs developers in by a number and shows what the save holds: <c>dotnet run --project tests game --scene LoginTest</c>,
/// with <c>"Developer": "true"</c> in settings.json. Players never get this scene.
/// </summary>
public class SceneLoginTest : Component
{
    /// <summary>One for each login button, in their order.</summary>
    public string[] DebugLoginId;

    public Label LabelInfo;
    public TextInput InputUserId;
    public SceneObject LoginedObj;

    bool get_login_name;

    static UserPrefs Player => UserPrefs.Instance;

    protected override void OnStart()
    {
        PushLoad();
        InputUserId.Text = Player.User.LoginId;
        LoginedObj.SetActive(false);
        kx_uo.FadeIn();
    }

    public void PushLoad()
    {
        Player.Load();
        UpdateSaveInfo();
    }

    public void UpdateSaveInfo() => LabelInfo.Text =
        $"LoginID : {Player.User.LoginId}\nUserID : {Player.User.UserId}\nName : {Player.User.Profile.name}\n{Player.GetDate()}";

    public void PushLoginSaveId() => LogIn(Player.User.LoginId);

    public void PushLogin(SceneObject obj) => LogIn(DebugLoginId[obj.Index]);

    public void PushSave()
    {
        Player.Save();
        UpdateSaveInfo();
    }

    /// <summary>Forgets the player and what the screens show once a day.</summary>
    public void PushDelete()
    {
        Player.DeleteAll();
        AccountCache.Clear();
        UpdateSaveInfo();
    }

    public void PushBack() => NullScene.MoveSceneBack(1);

    public void InputLoginId(Label label) => Player.User.LoginId = label.Text;

    public void UserProfileCallback(ResponseUserProfile response, int error_code)
    {
        Player.WebSetProfileInfo(response.profile, true);
        get_login_name = true;
    }

    void LogIn(string id)
    {
        Logined.Instance.IsLogined = false;
        LoginedObj.SetActive(false);
        if (id == "") return;
        Get<WebApiBase>().PushTest(id);
        StopRoutines();
        StartRoutine(WaitForLogin());
    }

    IEnumerator WaitForLogin()
    {
        while (!Logined.Instance.IsLogined) yield return null;
        get_login_name = false;
        WebAPI.UserProfile(UserProfileCallback);
        while (!get_login_name) yield return null;
        UpdateSaveInfo();
        WebMasterData.Instance.RequestGetList(null);
        LoginedObj.SetActive(true);
    }
}
