using vosk;

namespace Velmira;

/// <summary>The part of the dialog class that shows errors of requests to the game server.</summary>
public partial class CommonDialog
{
    bool disableWebAPIError;

    /// <summary>
    /// Shows an error with buttons that match the status code. The screen that sent the request then assigns the
    /// buttons' actions through <see cref="WebApiErrorDialogCommand"/>.
    /// </summary>
    public void OpenWebAPIError(int error_code, int response_status_code)
    {
        if (disableWebAPIError)
            return;

        if (RequiresNewMasterData(response_status_code))
            WebMasterData.Instance.ClearRecv();

        // Actions from an earlier error may belong to a screen that no longer exists.
        WebApiErrorDialogCommand.Instance.ClearActions();

        // The dialog is drawn behind the fade, so end the fade first.
        kx_uo.GetFade().FadeIn(0);
        Open(CreateErrorInfo(error_code, response_status_code), WebApiErrorDialogCommand.Instance.ButtonAction);
    }

    /// <summary>Disables or re-enables the error dialogs, for callers that handle failed requests themselves.</summary>
    public void DisableWebAPIError(bool flag) => disableWebAPIError = flag;

    static Info CreateErrorInfo(int error_code, int response_status_code)
    {
        var info = new Info { ButtonPushAutoClose = true, RequiresButton = true };

        string? noRetryReason = GetNoRetryReason(error_code, response_status_code);
        bool canRetry = noRetryReason == null;
        if (canRetry)
            info.Buttons = [ButtonId.GO_TITLE, ButtonId.RETRY];

        bool isDiskFull = response_status_code == SystemErrorCode.DISK_FULL;
        bool needsBuiltInText = isDiskFull || WebMasterData.Instance.Master == null;
        if (needsBuiltInText)
        {
            info.Title.Sentence = isDiskFull ? "ほぞんできません" : "つうしんエラー";
            info.Body.Sentence = GetBuiltInErrorText(error_code, response_status_code);
            return info;
        }

        string codes = Message(MessageId.ConnectionErrorCode)
            .Replace("{0}", error_code.ToString())
            .Replace("{1}", response_status_code.ToString());
        string advice = noRetryReason ?? Message(MessageId.TryAgain);

        info.Title.Sentence = Message(MessageId.ConnectionErrorTitle);
        info.Body.Sentence = codes + "\n" + advice;
        return info;
    }

    static bool RequiresNewMasterData(int response_status_code) => response_status_code
        is SystemErrorCode.MISSMATCH_SESSION_ID or SystemErrorCode.INHERITED_USER_ID or SystemErrorCode.MAINTENANCE
        or SystemErrorCode.INVALID_ASSET_VERSION or SystemErrorCode.INVALID_MASTER_VERSION;

    /// <summary>Returns a message that explains why the request can't be sent again, or null if it can.</summary>
    static string? GetNoRetryReason(int error_code, int response_status_code) => response_status_code switch
    {
        SystemErrorCode.MISSMATCH_SESSION_ID => Message(MessageId.TryAgain),
        SystemErrorCode.INHERITED_USER_ID => Message(MessageId.AccountTransferred),
        SystemErrorCode.MAINTENANCE => "\n" + vosk.Web.GetBootMessage(),
        SystemErrorCode.INVALID_APP_VERSION => Message(MessageId.AppOutdated),
        SystemErrorCode.INVALID_ASSET_VERSION or SystemErrorCode.INVALID_MASTER_VERSION => Message(MessageId.DataUpdated),
        SystemErrorCode.INVALID_LOGIN_DIFFERENT_DAY => Message(MessageId.DayChanged),
        SystemErrorCode.FRIEND_STATUS_ERROR => Message(MessageId.FriendStatusChanged),
        _ when error_code == AppErrorCode.LOGIC_ERROR => "つづけられませんでした。\nタイトルにもどります。",
        _ => null,
    };

    /// <summary>Returns a built-in error message, which is available even before the master data is loaded.</summary>
    public static string GetBuiltInErrorText(int error_code, int response_status_code)
    {
        if (response_status_code == SystemErrorCode.DISK_FULL)
            return "ディスクがいっぱいです。\nあきをふやしてから、\nもういちどためしてください。";
        return $"通信に失敗しました。\n通信エラーコード：【{error_code}】\nサーバーエラーコード：【{response_status_code}】";
    }

    static string Message(int number) => WebMasterData.Instance.GetMessage(number);
}
