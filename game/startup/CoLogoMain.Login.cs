using System.Collections;
using net;
using vosk;

namespace Velmira;

/// <summary>Connects to the server: loads configuration and master data, then logs in with the saved account.</summary>
public partial class CoLogoMain
{
    /// <summary>
    /// Whether the player has closed the maintenance message. The game then tries to log in despite the maintenance.
    /// </summary>
    bool tryLogin;

    static UserData User => UserPrefs.Instance.User;

    static bool HasSavedAccount => !string.IsNullOrEmpty(User.UUId) && User.AccountId != 0;

    void ConnectToServer()
    {
        vosk.Web.Initialize();
        vosk.Web.DownloadBaseUrl(onComplete);
    }

    public void onComplete(int error_status)
    {
        switch (error_status)
        {
            case 0:
                AccountBoot();
                break;
            case AppErrorCode.MAINTENANCE:
                OpenDialog(vosk.Web.GetBootMessage(), title: "", Restart);
                break;
            case AppErrorCode.NETWORK_NOT_REACHABLE_ERROR:
                OpenDialog("ネットワークに接続できません。\n\n電波状況や通信設定を\n\n確認してください。", title: "", Restart);
                break;
            default:
                OpenDialog("サーバへの接続に失敗しました。\n\n電波状況や通信設定を\n\n確認してください。", title: "", Restart);
                break;
        }
    }

    /// <summary>Requests the current versions and the maintenance state.</summary>
    void AccountBoot()
    {
        // The callback shows its own error dialogs.
        EnableDefaultErrorDialog(false);
        WebAPI.AccountBoot(AccountBootCallback);
    }

    public void AccountBootCallback(ResponseAccountBoot response, int error_code)
    {
        EnableDefaultErrorDialog(true);
        vosk.Web.SetAssetVersion(response.resVersion);
        vosk.Web.SetMasterVersion(response.masterVersion);
        SetDownloadURL(response.resVersion);

        if (response.statusCode == SystemErrorCode.INVALID_APP_VERSION)
        {
            OpenDialog("アプリバージョンを最新にしてください。", title: "", OpenAppDownloadAndRestart);
            return;
        }

        // After the maintenance message, try to log in anyway, because the server may still accept the player. Without
        // an account, there is nothing to log in with, so show the message again.
        bool ignoresMaintenance = tryLogin && HasSavedAccount;
        if (response.maintenance == 1 && !ignoresMaintenance)
        {
            OpenDialog(response.maintenanceMessage, title: "", TryLogInDuringMaintenance);
            return;
        }

        // If there is an error after the maintenance message, restart without a second message.
        bool hasFailed = error_code != 0 || response.statusCode != 0;
        if (!hasFailed)
            WebMasterData.Instance.RequestGetList(HasSavedAccount ? Login : CallWebAPIMasterGetList);
        else if (tryLogin)
            Restart();
        else
            ShowBootError(error_code, response.statusCode);
    }

    void ShowBootError(int error_code, int status_code)
    {
        CommonDialog.Instance.OpenWebAPIError(error_code, status_code);
        CommonDialog.Instance.Body.Text = CommonDialog.GetBuiltInErrorText(error_code, status_code);
        WebApiErrorDialogCommand.Instance.SetResendAction(AccountBoot, close: Restart);
    }

    static void EnableDefaultErrorDialog(bool enable) => CommonDialog.Instance.DisableWebAPIError(!enable);

    /// <summary>Continues without a login, because a new player has no account yet.</summary>
    public void CallWebAPIMasterGetList() => CheckSavingAndContinue();

    public void Login()
    {
        // The callback shows its own error dialogs.
        EnableDefaultErrorDialog(false);
        WebAPI.AccountLogin(AccountLoginCallback, User.UUId, User.AccountId, vosk.Web.GetDeviceToken());
    }

    public void AccountLoginCallback(ResponseAccountLogin response, int error_code)
    {
        EnableDefaultErrorDialog(true);

        int code = error_code != 0 ? error_code : response.statusCode;
        bool isAccountRejected = code
            is SystemErrorCode.LOGIN_FAILED or SystemErrorCode.INHERITED_USER_ID or SystemErrorCode.NOT_EXISTS_USER_ID;

        if (isAccountRejected && GetLastPlayer != null)
        {
            LoginAsLastPlayer();
            return;
        }

        switch (code)
        {
            case 0:
                HandleLogin(response);
                break;
            case SystemErrorCode.MAINTENANCE:
                Restart();
                break;
            case SystemErrorCode.BAN_USER:
                ShowAccountBanned(error_code, response.statusCode);
                break;
            case SystemErrorCode.NOT_EXISTS_USER_ID:
                ShowAccountNotFound();
                break;
            default:
                ShowLoginError(error_code, response.statusCode);
                break;
        }
    }

    /// <summary>
    /// Called when the server has rejected the account in the save. Logs in with the last account used on the embedded
    /// server instead.
    /// </summary>
    void LoginAsLastPlayer()
    {
        var lastPlayer = GetLastPlayer!();
        bool wasJustRejected = lastPlayer == (User.UUId, User.AccountId);
        if (lastPlayer == null || wasJustRejected)
        {
            ShowAccountNotFound();
            return;
        }

        SwitchAccount(lastPlayer.Value);
        Login();
    }

    /// <summary>Replaces the account in the save.</summary>
    static void SwitchAccount((string Uuid, long AccountId) player)
    {
        User.UUId = player.Uuid;
        User.AccountId = player.AccountId;
        UserPrefs.Instance.Save();
    }

    void HandleLogin(ResponseAccountLogin response)
    {
        const int StateWithNotice = 2;
        User.UserId = response.userId.ToString();
        User.Profile.userCode = response.userCode;

        if (response.stateId == StateWithNotice)
            OpenDialog(Text(MessageId.AccountNotice), Text(MessageId.Notice), EnterGame);
        else
            EnterGame();
    }

    void ShowLoginError(int error_code, int status_code)
    {
        CommonDialog.Instance.OpenWebAPIError(error_code, status_code);

        var command = WebApiErrorDialogCommand.Instance;
        if (status_code == SystemErrorCode.INHERITED_USER_ID)
        {
            command.SetOkAction(ResetAccountAndRestart);
            command.SetCloseAction(ResetAccountAndRestart);
        }
        else
        {
            command.SetResendAction(Login, close: Restart);
        }
    }

    /// <summary>
    /// Starts over without an account, after the old one was deleted or transferred to another device.
    /// </summary>
    void ResetAccountAndRestart()
    {
        ResetAccount();
        Restart();
    }

    /// <summary>
    /// Replaces the save with an empty one. Without a save, the next start would restore the old account.
    /// </summary>
    static void ResetAccount()
    {
        UserPrefs.Instance.DeleteAll();
        UserPrefs.Instance.Save();
        AccountCache.Clear();
    }

    /// <summary>
    /// Offers to start over or quit. A retry wouldn't help, because the save probably comes from another server.
    /// </summary>
    void ShowAccountNotFound()
    {
        var info = new CommonDialog.Info(
            "", "このセーブデータのアカウントが、\nサーバーに見つかりません。\n\nはじめから遊びますか？\n「いいえ」でゲームを終わります。",
            CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES)
        {
            ButtonPushAutoClose = true,
        };

        CommonDialog.Instance.Open(info, push =>
        {
            if (push == CommonDialog.ButtonId.YES)
                ResetAccountAndRestart();
            else
                Device.Quit();
        });
    }

    /// <summary>Shows an error dialog with the inquiry form as the only option.</summary>
    void ShowAccountBanned(int error_code, int status_code)
    {
        var dialog = CommonDialog.Instance;
        dialog.OpenWebAPIError(error_code, status_code);
        dialog.Title.Text = Text(MessageId.AccountBannedTitle);
        dialog.Body.Text = Text(MessageId.AccountBanned);

        foreach (var button in dialog.Buttons)
            button.SetActive(false);
        dialog.GeneralCloseButton.Self.SetActive(false);

        InquiryButton.SetParent(dialog.Frame.Self);
        InquiryButton.Position = new System.Numerics.Vector3(0, -160, 0);
        InquiryButton.SetActive(true);
    }

    void EnterGame()
    {
        Logined.Instance.IsLogined = true;
        StartRoutine(CallUserProfile());
    }

    IEnumerator CallUserProfile()
    {
        WebMasterData.Instance.RequestGetList(null);
        while (!WebMasterData.Instance.IsRecv)
            yield return null;

        Device.Store.Refresh();
        yield return ShopPurchase.RedeemUnfinished();
        yield return UnsentResult.Send();
        yield return UserPrefs.Instance.FetchProfile();
        UserPrefs.Instance.Save();
        CheckSavingAndContinue();
    }

    /// <summary>Writes the preferences. Warns the player if that fails, because nothing would be saved.</summary>
    void CheckSavingAndContinue()
    {
        if (Prefs.Save())
            OpenNextScene();
        else
            OpenDialog("セーブデータを書きこめません。\n\nディスクのあきと、フォルダの\n\n設定を確認してください。", title: "", OpenNextScene);
    }

    void OpenNextScene()
    {
        SceneMana.LoadSceneRoot(NextScene);
        kx_uo.GetFade().Fade(QuickFadeFrames);
    }

    void OpenDialog(string errorMessage, string title, Action next)
    {
        StartRoutine(ShowDialog());

        IEnumerator ShowDialog()
        {
            const float DialogDelay = 0.2f;
            yield return Wait.Seconds(DialogDelay);
            // Players tap to skip the logos, which would close the message unread.
            yield return NoticeDialog.Show(new CommonDialog.Info(title, errorMessage) { RequiresButton = true });
            next();
        }
    }

    void TryLogInDuringMaintenance()
    {
        tryLogin = true;
        AccountBoot();
    }

    void OpenAppDownloadAndRestart()
    {
        Device.OpenUrl(vosk.Web.GetAppDlUrl());
        Restart();
    }
}
