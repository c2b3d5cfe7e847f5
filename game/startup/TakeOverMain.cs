using System.Collections;
using net;

namespace Velmira;

/// <summary>The screen where the player creates a code to transfer the account to another device.</summary>
public class TakeOverMain : ScreenMain
{
    public Label Message;
    public Label Message2;

    public SceneObject Frame;
    public Label InheritCode;

    public SceneObject PassFrame;
    public TextInput Pass1;
    public TextInput pass2;

    static bool HasCode => !string.IsNullOrEmpty(UserPrefs.Instance.User.inheritCode);

    protected override void OnCreate()
    {
        base.OnCreate();
        Common.ShrinkToScreen(UiRoot, Frame, PassFrame);
    }

    protected override void OnStart()
    {
        Bars.Open();
        InheritCode.Text = UserPrefs.Instance.User.inheritCode ?? "";
        SetCodeVisible(HasCode);
        SetMessage(Message, MessageId.TransferCodeUsage);
        SetMessage(Message2, MessageId.TransferCodeHint);
        StartRoutine(FadeIn());
    }

    public void PushCopy()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        ClipBoard.CopyBuffer(InheritCode.Text);
        Device.ShowToast("コピーしました。メモしておいてね！");
    }

    public void PushNewButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        SetCodeVisible(false);
    }

    public void TextChange(TextInput input) => input.Text = InputText.RemoveLineBreaks(input.Text);

    public void PushRegisterButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        StartRoutine(RegisterTakeOverID());
    }

    public void PushBackButton2()
    {
        if (busy)
            return;
        if (!HasCode)
        {
            GoBack();
            return;
        }

        Common.PlaySe("SE_CANCEL");
        SetCodeVisible(true);
    }

    IEnumerator RegisterTakeOverID()
    {
        busy = true;

        if (GetPasswordError() is { } message)
        {
            yield return NoticeDialog.Show("パスワードエラー", Text(message));
            busy = false;
            yield break;
        }

        var dialog = CommonDialog.Instance;
        var info = new CommonDialog.Info("確　認", Text(MessageId.ConfirmTransferCode), CommonDialog.ButtonId.CANCEL, CommonDialog.ButtonId.OK);
        dialog.Open(info, null);

        while (dialog.GetPushButton() == CommonDialog.ButtonId.NONE)
            yield return null;

        if (dialog.GetPushButton() == CommonDialog.ButtonId.OK)
        {
            RequestCode();
            // The callback resets this field when the code has arrived.
            while (busy)
                yield return null;
        }

        dialog.Close();
        while (dialog.IsOpen())
            yield return null;
        busy = false;
    }

    /// <summary>Returns the ID of the error message, or null if the password is valid.</summary>
    int? GetPasswordError()
    {
        if (Passwords.ToHalfWidth(Pass1.Text) != Passwords.ToHalfWidth(pass2.Text))
            return MessageId.PasswordsDiffer;
        return Pass1.Text.Length is < Passwords.MinLength or > Passwords.MaxLength ? MessageId.PasswordLength : null;
    }

    void RequestCode() => WebAPI.UserRegisterInherit(UserRegisterInheritCallback, Pass1.Text);

    public void UserRegisterInheritCallback(ResponseUserRegisterInherit response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            kx_uo.FadeIn();
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestCode, close: () => Exit(static () => NullScene.MoveSceneBack(1)));
            return;
        }

        InheritCode.Text = UserPrefs.Instance.User.inheritCode = response.inheritCode;
        UserPrefs.Instance.WebModifyMissionInfo(response.missions);

        Pass1.Text = pass2.Text = "";
        SetCodeVisible(true);
        busy = false;
    }

    void SetCodeVisible(bool on)
    {
        Frame.SetActive(on);
        PassFrame.SetActive(!on);
    }
}
