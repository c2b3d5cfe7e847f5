using System.Collections;
using net;

namespace Velmira;

/// <summary>The screen where the player transfers an account to this device, using a code and a password.</summary>
public class InheritMain : ScreenMain
{
    public SceneObject InputDialog;
    public TextInput InputID;
    public TextInput InputPass;
    public SceneObject DescriptionDialog;
    public Label Message1;
    public Label Message2;
    public Label Message3;
    public Label Message4;

    string TmpUuid = "";

    protected override void OnCreate() => StretchAnchors();

    protected override void OnStart()
    {
        SetMessage(Message1, MessageId.TransferPrompt);
        SetMessage(Message2, MessageId.TransferPromptHint);
        SetMessage(Message3, MessageId.TransferWarning);
        SetMessage(Message4, MessageId.TransferPasswordHint);
        StartRoutine(FadeIn());
    }

    public void PushDescriptionButton() => SetDescriptionVisible(true);

    public void PushDescriptionBackButton() => SetDescriptionVisible(false);

    public void TextChange(TextInput input) => input.Text = InputText.RemoveLineBreaks(input.Text);

    public void PushOKButton()
    {
        if (busy)
            return;

        busy = true;
        TmpUuid = Guid.NewGuid().ToString();
        RequestTransfer();
    }

    void RequestTransfer() => WebAPI.AccountInherit(AccountInheritCallback, TmpUuid, InputID.Text, InputPass.Text);

    public void AccountInheritCallback(ResponseAccountInherit response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            // Retry with the same UUID, because the server may have already transferred the account to it.
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestTransfer, close: () => busy = false);
            return;
        }

        if (response.state == TransferState.Transferred)
            ReplaceAccount(response);
        StartRoutine(OpenDialog(response.state));
    }

    void ReplaceAccount(ResponseAccountInherit response)
    {
        UserPrefs.Instance.DeleteAll();

        var user = UserPrefs.Instance.User;
        user.UUId = TmpUuid;
        user.AccountId = response.accountId;
        user.UserId = response.userId.ToString();

        UserPrefs.Instance.Save();
        AccountCache.Clear();
    }

    IEnumerator OpenDialog(int state)
    {
        var (title, body) = state switch
        {
            TransferState.Transferred => (Text(MessageId.Transferred), Text(MessageId.TransferredBody)),
            TransferState.UnknownCode => (Text(MessageId.TransferFailed), Text(MessageId.UnknownTransferCode)),
            TransferState.WrongPassword => ("パスワードエラー", Text(MessageId.WrongPassword)),
            _ => (Text(MessageId.TransferFailed), Text(MessageId.ExpiredTransferCode)),
        };

        const float DialogDelay = 0.2f;
        yield return Wait.Seconds(DialogDelay);
        yield return NoticeDialog.Show(title, body);

        if (state == TransferState.Transferred)
        {
            kx_uo.GetSound().StopBgm();
            NullScene.MoveNextRootScene("CoLogo");
        }
        else
        {
            busy = false;
        }
    }

    void SetDescriptionVisible(bool on)
    {
        if (busy)
            return;
        Common.PlaySe(on ? "SE_TAP" : "SE_CANCEL");
        InputDialog.SetActive(!on);
        DescriptionDialog.SetActive(on);
    }
}
