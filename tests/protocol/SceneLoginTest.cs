using System.Collections;
using net;

namespace Velmira.Tests.Protocol;

/// <summary>
/// Test scene where developers log in by account ID and inspect the save. To open it, set <c>"Developer": "true"</c>
/// in settings.json and run <c>dotnet run --project tests game --scene LoginTest</c>.
/// </summary>
public class SceneLoginTest : Component
{
    /// <summary>The account ID for each login button.</summary>
    public string[] DebugLoginId;

    public Label LabelInfo;
    public TextInput InputUserId;
    public SceneObject LoginedObj;

    /// <summary>Whether the player's profile has arrived.</summary>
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

    /// <summary>Deletes the save and the account data cached by the screens.</summary>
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

    /// <summary>Logs out, then logs in to the account. The ID is empty if the save contains no account.</summary>
    void LogIn(string id)
    {
        Logined.Instance.IsLogined = false;
        LoginedObj.SetActive(false);
        if (id == "") return;

        // This sends the login request.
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
