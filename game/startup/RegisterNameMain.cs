using System.Collections;
using net;

namespace Velmira;

/// <summary>Asks new players for a name and creates their account.</summary>
public class RegisterNameMain : ScreenMain
{
    public TextInput InputName;

    /// <summary>Placeholder text for the empty input field.</summary>
    public Label UserName;

    public SceneObject DecideButton;

    /// <summary>Disabled OK button, shown while the name is invalid.</summary>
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
        bool valid = InputRules.IsNameLength(InputName.FullText);
        DecideButton.SetActive(valid);
        DummyButton.SetActive(!valid);
        UserName.Self.SetActive(InputName.Text.Length == 0 && TextInput.Current != InputName);
    }

    public void TextChange() => InputName.Text = InputText.RemoveLineBreaks(InputName.Text);

    public void TextSubmit() => InputName.Text = InputName.Text.Trim();

    public void PushOKButton()
    {
        TextSubmit();
        if (busy || !InputRules.IsNameLength(InputName.Text))
            return;

        busy = true;
        if (User.UUId == "")
        {
            // Save the UUID before sending it. It identifies the account if the game closes before the response
            // arrives.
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
            // Retry with the same UUID, because the server may have already created the account.
            WebApiErrorDialogCommand.Instance.SetResendAction(CreateAccount, close: () => busy = false);
            return;
        }

        if (response.state != TextReviewResult.Accepted)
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

    /// <summary>Tells the player that the server has rejected the name.</summary>
    IEnumerator OpenNG_Dialog()
    {
        yield return NoticeDialog.Show("", Text(MessageId.NameRejected));
        InputName.Text = "";
        UserName.Text = "ここをタップしてなまえをいれてね";
        busy = false;
    }
}
