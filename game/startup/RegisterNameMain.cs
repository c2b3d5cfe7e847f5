using System.Collections;
using net;

namespace Velmira;

/// <summary>Asks for the player's name and makes the account.</summary>
public class RegisterNameMain : ScreenMain
{
    const int Created = 1;

    public TextInput InputName;

    /// <summary>What the empty field says.</summary>
    public Label UserName;

    public SceneObject DecideButton;

    /// <summary>The OK button as it looks while it cannot be used.</summary>
    public SceneObject DummyButton;

    public Label MofuMessage;
    public Label DescriptionMessage;

    string TmpName = "";

    static UserData User => UserPrefs.Instance.User;

    protected override void OnCreate() => UserPrefs.Instance.Load();

    protected override void OnStart()
    {
        SetMessage(MofuMessage, MessageId.NamePrompt);
        SetMessage(DescriptionMessage, MessageId.NameRules);
        StartRoutine(FadeIn());
    }

    protected override void OnFrame()
    {
        bool valid = InputText.IsValidName(InputName.Draft);
        DecideButton.SetActive(valid);
        DummyButton.SetActive(!valid);
        UserName.Self.SetActive(InputName.Text.Length == 0 && TextInput.Current != InputName);
    }

    public void TextChange() => InputName.Text = InputText.RemoveLineBreaks(InputName.Text);

    public void TextSubmit() => InputName.Text = InputName.Text.Trim();

    public void PushOKButton()
    {
        TextSubmit();
        if (busy || !InputText.IsValidName(InputName.Text))
            return;
        busy = true;
        if (User.UUId == "")
        {
            // Kept before the server hears of it: a game that ends before the answer finds its account by it.
            User.UUId = Guid.NewGuid().ToString();
            UserPrefs.Instance.Save();
        }
        TmpName = InputName.Text;
        CreateAccount();
    }

    void CreateAccount() => WebAPI.AccountCreate(AccountCreateCallback, User.UUId, TmpName);

    public void AccountCreateCallback(ResponseAccountCreate response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            // The server may have made the account already: only the same identifier finds it again.
            WebApiErrorDialogCommand.Instance.SetResendAction(CreateAccount, close: () => busy = false);
            return;
        }
        if (response.state != Created)
        {
            StartRoutine(OpenNG_Dialog());
            return;
        }
        Common.PlaySe("SE_OK");
        User.UserId = response.userId.ToString();
        User.AccountId = response.accountId;
        User.Profile.name = TmpName;
        UserPrefs.Instance.Save();
        Login();
    }

    void Login() => WebAPI.AccountLogin(AccountLoginCallback, User.UUId, User.AccountId, vosk.Web.GetDeviceToken());

    public void AccountLoginCallback(ResponseAccountLogin response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(Login);
            return;
        }
        User.UserId = response.userId.ToString();
        UserPrefs.Instance.Save();
        Logined.Instance.IsLogined = true;
        WebMasterData.Instance.RequestGetList(static () => NullScene.MoveNextRootScene("TutorialCharaSelect"));
    }

    /// <summary>The server does not take this name.</summary>
    IEnumerator OpenNG_Dialog()
    {
        yield return NoticeDialog.Show("", Text(MessageId.NameRejected));
        InputName.Text = "";
        UserName.Text = "ここをタップしてなまえをいれてね";
        busy = false;
    }
}
