using vosk;

namespace Velmira;

/// <summary>The form in which a failed request to the game server is told.</summary>
public partial class CommonDialog
{
    bool disableWebAPIError;

    /// <summary>
    /// Tells the failure and offers what the server's status allows. What the buttons do is stored afterwards,
    /// by the screen that sent the request; see <see cref="WebApiErrorDialogCommand"/>.
    /// </summary>
    public void OpenWebAPIError(int error_code, int response_status_code)
    {
        if (disableWebAPIError)
            return;
        var (hint, canRetry, isMasterOutdated) = response_status_code switch
        {
            SystemErrorCode.MISSMATCH_SESSION_ID => (Message(MessageId.TryAgain), false, true),
            SystemErrorCode.INHERITED_USER_ID => (Message(MessageId.AccountTransferred), false, true),
            SystemErrorCode.MAINTENANCE => ("\n" + vosk.Web.GetBootMessage(), false, true),
            SystemErrorCode.INVALID_APP_VERSION => (Message(MessageId.AppOutdated), false, false),
            SystemErrorCode.INVALID_ASSET_VERSION or SystemErrorCode.INVALID_MASTER_VERSION => (Message(MessageId.DataUpdated), false, true),
            SystemErrorCode.INVALID_LOGIN_DIFFERENT_DAY => (Message(MessageId.DayChanged), false, false),
            SystemErrorCode.FRIEND_STATUS_ERROR => (Message(MessageId.FriendStatusChanged), false, false),
            _ when error_code == AppErrorCode.LOGIC_ERROR => ("タイトルからはじめなおします。", false, false),
            _ => (Message(MessageId.TryAgain), true, false),
        };
        if (isMasterOutdated)
            WebMasterData.Instance.ClearRecv();
        var info = new Info { ButtonPushAutoClose = true };
        bool hasMasterTexts = WebMasterData.Instance.Master != null;
        bool isDiskFull = response_status_code == SystemErrorCode.DISK_FULL;
        info.Title.Sentence = isDiskFull ? "ほぞんできません" : hasMasterTexts ? Message(MessageId.ConnectionErrorTitle) : "つうしんエラー";
        info.Body.Sentence = hasMasterTexts && !isDiskFull
            ? Message(MessageId.ConnectionErrorCode).Replace("{0}", error_code.ToString()).Replace("{1}", response_status_code.ToString()) + "\n" + hint
            : GetBuiltInErrorText(error_code, response_status_code);
        if (canRetry)
            info.Buttons = [ButtonId.GO_TITLE, ButtonId.RETRY];

        // Actions left over from an earlier failure belong to a screen that may be gone.
        var command = WebApiErrorDialogCommand.Instance;
        command.SetOkAction(null);
        command.SetTitleAction(null);
        command.SetRetryAction(null);
        command.SetCloseAction(null);

        // The black between two screens lies over the dialog.
        kx_uo.GetFade().FadeIn(0);
        Open(info, command.ButtonAction);
    }

    /// <summary>Lets the start-up tell its failures with dialogs of its own.</summary>
    public void DisableWebAPIError(bool flag) => disableWebAPIError = flag;

    /// <summary>For failures that come before the texts of the master data.</summary>
    public static string GetBuiltInErrorText(int error_code, int response_status_code) => response_status_code == SystemErrorCode.DISK_FULL
        ? "ディスクがいっぱいです。\nあきをふやしてから、\nもういちどためしてください。"
        : $"通信に失敗しました。\n通信エラーコード：【{error_code}】\nサーバーエラーコード：【{response_status_code}】";

    static string Message(int number) => WebMasterData.Instance.GetMessage(number);
}
