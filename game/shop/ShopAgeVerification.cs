using System.Globalization;
using net;

namespace Velmira;

/// <summary>Page that asks for the player's year and month of birth before the first purchase.</summary>
public class ShopAgeVerification : ShopPage
{
    public SceneObject ModeAgeVerificationRoot;
    public Label Text1;
    public Label Text2;
    public Label Text3;
    public Label InputYearText;
    public Label InputMonthText;

    // The entered numbers. 0 if the field is empty.
    int YearValue, MonthValue;

    /// <summary>Whether the date of birth has been saved, so that the purchase can continue.</summary>
    public bool RegisterDone { get; private set; }

    protected override SceneObject Root => ModeAgeVerificationRoot;

    public void OnHud(bool clear_text)
    {
        Open(ShopMain.ModeT.AgeVerification);
        MakeHud(clear_text);
        RegisterDone = false;
    }

    public void MakeHud(bool clear_text)
    {
        Text1.Text = WebMasterData.Instance.GetMessage(MessageId.BirthdayPrompt);
        Text2.Text = WebMasterData.Instance.GetMessage(MessageId.BirthdayReason);
        Text3.Text = WebMasterData.Instance.GetMessage(MessageId.BirthdayPrivacy);

        if (clear_text)
        {
            InputYearText.Self.Parent.Get<TextInput>().Text = "";
            InputMonthText.Self.Parent.Get<TextInput>().Text = "";
            YearValue = MonthValue = 0;
        }
    }

    public void OnInputYearArea(Label label) => YearValue = HandleNumberInput(label);

    public void OnInputMonthArea(Label label) => MonthValue = HandleNumberInput(label);

    public bool ChkAge() => InputRules.IsBirthDate(YearValue, MonthValue);

    public void OnClickRegister() => HandleTap("SE_OK", TapDelay.Normal, () =>
    {
        if (ChkAge())
            Request();
        else
            OpenDialog();
    });

    public void OnClickCancel() => ReturnToMenu("SE_CANCEL", TapDelay.Normal);

    public void OnClickUserPolicy() => OpenWebView(ShopMain.ModeT.UserPolicy, TapDelay.Normal);

    public void UserModifyBirthdayCallback(ResponseUserModifyBirthday response, int error_code)
    {
        if (error_code != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(Request);
            return;
        }

        UserPrefs.Instance.WebSetProfileInfo(response.profile, reset_title_id: false);
        Finish();
    }

    /// <summary>Returns the number entered in a field. If it isn't valid, clears the field and returns 0.</summary>
    static int HandleNumberInput(Label label)
    {
        Common.PlaySe("SE_TAP");
        if (int.TryParse(label.Text, NumberStyles.None, null, out int value))
            return value;
        label.Text = "";
        return 0;
    }

    void OpenDialog() => CommonDialog.Instance.Open(
        new CommonDialog.Info(WebMasterData.Instance.GetMessage(MessageId.InvalidBirthday), WebMasterData.Instance.GetMessage(MessageId.BirthdayFormat), CommonDialog.ButtonId.CLOSE)
        {
            ButtonPushAutoClose = true,
        },
        _ => Touched = false);

    void Request()
    {
        if (Logined.Instance.IsLogined)
            WebAPI.UserModifyBirthday(UserModifyBirthdayCallback, YearValue, MonthValue);
        else
            Finish();
    }

    void Finish()
    {
        UserPrefs.Instance.User.AgeRegisterDone = 1;
        UserPrefs.Instance.Save();
        RegisterDone = true;
    }
}
