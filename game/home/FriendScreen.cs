using System.Collections;
using System.Runtime.CompilerServices;
using net;
using vosk;

namespace Velmira;

/// <summary>
/// Base class for screens that show a list of players. Handles one tap at a time and retries failed requests.
/// </summary>
public abstract class FriendScreen : ScreenMain
{
    /// <summary>Delay before the message about an empty list, in seconds.</summary>
    protected const float EmptyListDelay = 0.15f;

    const int MaxOfflineFriends = 4;

    public Picture Bg;

    /// <summary>The visible list.</summary>
    protected FriendSelectBanner Select;

    protected FriendData Data;

    protected int SelectedBannerNo;

    bool WebAPIDone, WebAPIOk;

    public static int FriendMax => Logined.Instance.IsLogined ? UserPrefs.Instance.User.FriendMax : MaxOfflineFriends;

    /// <summary>Whether the last request was rejected because the players' friendship status has changed.</summary>
    protected bool WebAPIErr { get; private set; }

    /// <summary>Number of friends in the most recent response.</summary>
    protected int FriendNowCnt { get; private set; }

    /// <summary>Whether the header and footer are enabled while no action is running.</summary>
    protected virtual bool AreBarsEnabled => false;

    public void FriendGetListCallback(ResponseFriendGetList response, int error_code) => HandleResponse(response, error_code, () =>
    {
        FriendNowCnt = response.friends?.Count(static friend => friend.friendState == (int)FriendState.Friends) ?? 0;
        Log.Line($"FriendNowCnt={FriendNowCnt}");
    });

    public void FriendRequestCallback(ResponseFriendRequest response, int error_code) => HandleFriendshipResponse(response, error_code);

    /// <summary>Called when the error dialog is closed. Makes <see cref="SendRequest"/> retry the request.</summary>
    public void RetryCallback()
    {
        vosk.Web.SetRetryMode(true);
        WebAPIDone = true;
    }

    public void OkCallback() => WebAPIDone = WebAPIOk = true;

    protected override void OnCreate()
    {
        base.OnCreate();
        Data = Get<FriendData>();
    }

    protected void ShowBackground() => Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));

    /// <summary>Called when the last banner has been removed.</summary>
    protected abstract void OnListEmpty();

    /// <summary>Runs the action of a tapped button. Until it ends, all other buttons are disabled.</summary>
    /// <param name="banner">The banner that contains the button; null if the button isn't part of a banner.</param>
    protected void RunAction(SceneObject? banner, IEnumerator action, [CallerMemberName] string button = "")
    {
        if (banner != null)
        {
            SelectedBannerNo = banner.Index;
            Log.Line($"{button}() No={SelectedBannerNo}");
        }

        Common.PlaySe("SE_OK");
        StartRoutine(RunExclusively(action));
    }

    /// <summary>Sends a request and retries it after errors. Does nothing if the player isn't logged in.</summary>
    protected IEnumerator SendRequest(Action request)
    {
        WebAPIErr = false;
        if (!Logined.Instance.IsLogined)
            yield break;

        do
        {
            WebAPIDone = WebAPIOk = WebAPIErr = false;
            request();
            while (!WebAPIDone)
                yield return null;
        }
        while (!WebAPIOk);
    }

    /// <summary>
    /// Handles a response. If the request failed, it is retried when the player closes the error dialog.
    /// </summary>
    protected void HandleResponse(ResponseBase response, int error_code, Action? onSuccess = null)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RetryCallback);
            return;
        }

        onSuccess?.Invoke();
        OkCallback();
    }

    /// <summary>
    /// Like <see cref="HandleResponse"/>, but doesn't retry a request that was rejected because the players' friendship
    /// status has changed. Sets <see cref="WebAPIErr"/> instead.
    /// </summary>
    protected void HandleFriendshipResponse(ResponseBase response, int error_code, Action? onSuccess = null)
    {
        if (error_code != SystemErrorCode.FRIEND_STATUS_ERROR)
        {
            HandleResponse(response, error_code, onSuccess);
            return;
        }

        WebAPIErr = true;
        WebApiErrorDialogCommand.Instance.SetOkAction(OkCallback);
        WebApiErrorDialogCommand.Instance.SetCloseAction(OkCallback);
    }

    /// <summary>Asks for confirmation, then sends a friend request to the player on the tapped banner.</summary>
    /// <param name="questionId">
    /// Message ID of the confirmation dialog's title. The next ID is the dialog's text.
    /// </param>
    /// <param name="resultId">
    /// Message ID of the title of the dialog shown after the request. The next ID is the dialog's text.
    /// </param>
    protected IEnumerator SendFriendRequest(int questionId, int resultId)
    {
        // Update the number of friends. Other players may have accepted requests in the meantime.
        yield return SendRequest(() => WebAPI.FriendGetList(FriendGetListCallback));
        if (FriendNowCnt >= FriendMax)
        {
            yield return ShowMessage(MessageId.FriendListFull);
            yield break;
        }

        yield return ShowMessage(questionId, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (!IsYesTapped())
            yield break;

        yield return SendRequest(() => WebAPI.FriendRequest(FriendRequestCallback, Select.GetSelectedUserId(SelectedBannerNo)));
        if (!WebAPIErr)
            yield return Finish(resultId);
    }

    /// <summary>Shows a message and removes the tapped banner.</summary>
    protected IEnumerator Finish(int resultId)
    {
        yield return ShowMessage(resultId);
        Select.ModifySelectedData(SelectedBannerNo);
        Select.OffBanner(SelectedBannerNo);
        Select.ResetScrollView();
    }

    /// <summary>
    /// Shows a dialog and waits until it closes. Replaces "{0}" in the dialog's text with the name on the tapped
    /// banner.
    /// </summary>
    /// <param name="titleId">Message ID of the dialog's title. The next ID is the dialog's text.</param>
    /// <param name="buttons">Defaults to an OK button.</param>
    protected IEnumerator ShowMessage(int titleId, params CommonDialog.ButtonId[] buttons)
    {
        string text = Text(titleId + 1);
        if (text.Contains("{0}", StringComparison.Ordinal))
            text = text.Replace("{0}", Select.GetSelectedName(SelectedBannerNo));
        return Open(titleId, text, buttons);
    }

    protected static IEnumerator Open(int titleId, string text, params CommonDialog.ButtonId[] buttons)
    {
        var info = new CommonDialog.Info(Text(titleId), text, buttons);
        info.Body.Markup = false;
        return NoticeDialog.Show(info);
    }

    protected static bool IsYesTapped() => CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.YES;

    IEnumerator RunExclusively(IEnumerator action)
    {
        busy = true;
        SetTouchable(false);
        yield return action;

        if (Select.IsNoneData())
        {
            OnListEmpty();
            yield break;
        }

        SetTouchable(true);
        busy = false;
    }

    void SetTouchable(bool enable)
    {
        Select.SetBannerColliderEnable(enable);
        Select.SetButtonColliderEnable(enable);
        if (AreBarsEnabled)
            Bars.SetButtonEnable(enable);
    }
}
