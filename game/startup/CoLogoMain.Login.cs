using System.Collections;
using net;
using vosk;

namespace Velmira;

/// <summary>The way to the server: configuration, versions, master data, and the login of an account that the device knows.</summary>
public partial class CoLogoMain
{
    /// <summary>The player has read about maintenance and tries all the same.</summary>
    bool tryLogin;

    static UserData User => UserPrefs.Instance.User;

    static bool IsSavedAccount => !string.IsNullOrEmpty(User.UUId) && User.AccountId != 0;

    void StartWeb()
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
                OpenDialog(vosk.Web.GetBootMessage(), "", Restart);
                break;
            case AppErrorCode.NETWORK_NOT_REACHABLE_ERROR:
                OpenDialog("ネットワークに接続できません。\n\n電波状況や通信設定を\n\n確認してください。", "", Restart);
                break;
            default:
                OpenDialog("サーバへの接続に失敗しました。\n\n電波状況や通信設定を\n\n確認してください。", "", Restart);
                break;
        }
    }

    /// <summary>The errors of boot and login are shown by their callbacks, each in its own way.</summary>
    void AccountBoot()
    {
        CommonDialog.Instance.DisableWebAPIError(true);
        WebAPI.AccountBoot(AccountBootCallback);
    }

    public void AccountBootCallback(ResponseAccountBoot response, int error_code)
    {
        CommonDialog.Instance.DisableWebAPIError(false);
        vosk.Web.SetAssetVersion(response.resVersion);
        vosk.Web.SetMasterVersion(response.masterVersion);
        SetDownloadURL(response.resVersion);
        if (response.statusCode == SystemErrorCode.INVALID_APP_VERSION)
            OpenDialog("アプリバージョンを最新にしてください。", "", GetNewApp);
        else if (response.maintenance == 1 && !(tryLogin && IsSavedAccount))
            OpenDialog(response.maintenanceMessage, "", TryAllTheSame);
        else if (error_code != 0 || response.statusCode != 0)
            BootFailed(error_code, response.statusCode);
        else
            WebMasterData.Instance.RequestGetList(IsSavedAccount ? Login : CallWebAPIMasterGetList);
    }

    void BootFailed(int error_code, int status_code)
    {
        if (tryLogin)
        {
            Restart();
            return;
        }
        CommonDialog.Instance.OpenWebAPIError(error_code, status_code);
        CommonDialog.Instance.Body.Text = CommonDialog.PlainError(error_code, status_code);
        WebApiErrorDialogCommand.Instance.SetResendAction(AccountBoot, close: Restart);
    }

    /// <summary>A new player has no account yet.</summary>
    public void CallWebAPIMasterGetList() => GoOn();

    public void Login()
    {
        CommonDialog.Instance.DisableWebAPIError(true);
        WebAPI.AccountLogin(AccountLoginCallback, User.UUId, User.AccountId, vosk.Web.GetDeviceToken());
    }

    public void AccountLoginCallback(ResponseAccountLogin response, int error_code)
    {
        CommonDialog.Instance.DisableWebAPIError(false);
        switch (error_code != 0 ? error_code : response.statusCode)
        {
            case 0:
                TakeLogin(response);
                break;
            case SystemErrorCode.MAINTENANCE:
                Restart();
                break;
            case SystemErrorCode.BAN_USER:
                ShowBarred(error_code, response.statusCode);
                break;
            case SystemErrorCode.LOGIN_FAILED or SystemErrorCode.INHERITED_USER_ID or SystemErrorCode.NOT_EXISTS_USER_ID when LastPlayer != null:
                FindOwnPlayer();
                break;
            case SystemErrorCode.NOT_EXISTS_USER_ID:
                ShowLostAccount();
                break;
            default:
                LoginFailed(error_code, response.statusCode);
                break;
        }
    }

    /// <summary>The game's own server holds all that lasts: where it knows a player, it is the save that is wrong.</summary>
    void FindOwnPlayer()
    {
        if (LastPlayer!() is { } player && player != (User.UUId, User.AccountId))
        {
            Become(player);
            Login();
        }
        else
        {
            ShowLostAccount();
        }
    }

    /// <summary>Saved at once, for the next start may find the save as this one did.</summary>
    static void Become((string Uuid, long AccountId) player)
    {
        (User.UUId, User.AccountId) = player;
        UserPrefs.Instance.Save();
    }

    void TakeLogin(ResponseAccountLogin response)
    {
        const int ShowNotice = 2;
        User.UserId = response.userId.ToString();
        User.Profile.userCode = response.userCode;
        if (response.stateId == ShowNotice)
            OpenDialog(Text(MessageId.AccountWarning), Text(MessageId.Notice), EnterGame);
        else
            EnterGame();
    }

    void LoginFailed(int error_code, int status_code)
    {
        CommonDialog.Instance.OpenWebAPIError(error_code, status_code);
        var buttons = WebApiErrorDialogCommand.Instance;
        if (status_code == SystemErrorCode.INHERITED_USER_ID)
        {
            buttons.SetOkAction(ForgetAccount);
            buttons.SetCloseAction(ForgetAccount);
        }
        else
        {
            buttons.SetResendAction(Login, close: Restart);
        }
    }

    /// <summary>The account lives on another device now and never opens here again: this one is free for a new player.</summary>
    void ForgetAccount()
    {
        BeginAnew();
        Restart();
    }

    /// <summary>Leaves a save that names nobody: without any, the game's own server would name the player again.</summary>
    static void BeginAnew()
    {
        UserPrefs.Instance.DeleteAll();
        UserPrefs.Instance.Save();
        DailyFlags.Delete();
    }

    /// <summary>The server's data were removed, or the save came from elsewhere: trying again would never help.</summary>
    void ShowLostAccount()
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
                ForgetAccount();
            else
                Device.Quit();
        });
    }

    /// <summary>Only the inquiry form is left to a barred account.</summary>
    void ShowBarred(int error_code, int status_code)
    {
        var dialog = CommonDialog.Instance;
        dialog.OpenWebAPIError(error_code, status_code);
        dialog.Title.Text = Text(MessageId.AccountClosedTitle);
        dialog.Body.Text = Text(MessageId.AccountClosed);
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
        yield return ShopPurchase.RedeemUnfinished();
        yield return UserPrefs.Instance.FetchProfile();
        UserPrefs.Instance.Save();
        GoOn();
    }

    void GoOn()
    {
        if (Prefs.Save())
            OpenNextScene();
        else
            OpenDialog("セーブデータを書きこめません。\n\nディスクのあきと、フォルダの\n\n設定を確認してください。", "", OpenNextScene);
    }

    void OpenNextScene()
    {
        SceneMana.LoadSceneRoot(NextScene);
        kx_uo.GetFade().Fade(QuickFade);
    }

    /// <summary>Tells the player something, then goes on.</summary>
    void OpenDialog(string errorMessage, string title, Action next)
    {
        StartRoutine(Tell());

        IEnumerator Tell()
        {
            yield return Wait.Seconds(0.2f);
            yield return NoticeDialog.Show(title, errorMessage);
            next();
        }
    }

    void TryAllTheSame()
    {
        tryLogin = true;
        AccountBoot();
    }

    void GetNewApp()
    {
        Device.OpenUrl(vosk.Web.GetAppDlUrl());
        Restart();
    }
}
