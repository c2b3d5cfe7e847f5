using System.Collections;
using System.Runtime.CompilerServices;
using net;
using vosk;

namespace Velmira;

/// <summary>
/// What the screens with lists of players have in common: one action at a time, each request until the server has answered
/// it, and the way to become friends.
/// </summary>
public abstract class FriendScreen : ScreenMain
{
    const int OfflineFriendMax = 4, Friends = 3;
    const int ListIsFull = MessageId.FriendListFull;

    public Picture Bg;

    /// <summary>The list that is shown.</summary>
    protected FriendSelectBanner Select;

    protected FriendData Data;

    /// <summary>The tapped banner.</summary>
    protected int SelectedBannerNo;

    bool WebAPIDone, WebAPIOk;

    /// <summary>The most friends that the player can have.</summary>
    public static int FriendMax => Logined.Instance.IsLogined ? UserPrefs.Instance.User.FriendMax : OfflineFriendMax;

    /// <summary>The two players' relation no longer allows what was asked.</summary>
    protected bool WebAPIErr { get; private set; }

    /// <summary>As last counted by the server.</summary>
    protected int FriendNowCnt { get; private set; }

    /// <summary>The player may leave by the bars while nothing runs.</summary>
    protected virtual bool AreBarsEnabled => false;

    public void FriendGetListCallback(ResponseFriendGetList response, int error_code) => HandleResponse(response, error_code, () =>
    {
        FriendNowCnt = response.friends?.Count(static friend => friend.friendState == Friends) ?? 0;
        Log.Line($"FriendNowCnt={FriendNowCnt}");
    });

    public void FriendRequestCallback(ResponseFriendRequest response, int error_code) => HandleStateResponse(response, error_code);

    /// <summary>Sends the request again, under its old number.</summary>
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

    /// <summary>The last banner has gone: so does the screen.</summary>
    protected abstract void OnListEmpty();

    /// <summary>Runs what the player has chosen. Nothing else can be touched meanwhile.</summary>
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

    /// <summary>Sends until there is an answer. Without a server everything succeeds.</summary>
    protected IEnumerator SendRequest(Action request)
    {
        do
        {
            WebAPIDone = WebAPIOk = !Logined.Instance.IsLogined;
            WebAPIErr = false;
            if (!WebAPIDone)
                request();
            while (!WebAPIDone)
                yield return null;
        }
        while (!WebAPIOk);
    }

    /// <summary>The end of a request: its answer is taken, or the error dialog, which is open, sends it again.</summary>
    protected void HandleResponse(ResponseBase response, int error_code, Action? onSuccess = null)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetRetryAction(RetryCallback);
            WebApiErrorDialogCommand.Instance.SetCloseAction(RetryCallback);
            return;
        }
        onSuccess?.Invoke();
        OkCallback();
    }

    /// <summary>The same for requests that come too late when the other player was quicker.</summary>
    protected void HandleStateResponse(ResponseBase response, int error_code, Action? onSuccess = null)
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

    /// <summary>Asks the player of the tapped banner to become a friend.</summary>
    /// <param name="questionId">The message that asks whether to; its text follows it.</param>
    /// <param name="resultId">The message that tells it was done.</param>
    protected IEnumerator SendFriendRequest(int questionId, int resultId)
    {
        yield return SendRequest(() => WebAPI.FriendGetList(FriendGetListCallback));
        if (FriendNowCnt >= FriendMax)
        {
            yield return ShowMessage(ListIsFull);
            yield break;
        }
        yield return ShowMessage(questionId, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (!IsYesPushed())
            yield break;
        yield return SendRequest(() => WebAPI.FriendRequest(FriendRequestCallback, Select.GetSelectedUserId(SelectedBannerNo)));
        if (!WebAPIErr)
            yield return Finish(resultId);
    }

    /// <summary>Tells that it was done and takes the banner away.</summary>
    protected IEnumerator Finish(int resultId)
    {
        yield return ShowMessage(resultId);
        Select.ModifySelectedData(SelectedBannerNo);
        Select.OffBanner(SelectedBannerNo);
        Select.ResetScrollView();
    }

    /// <summary>Opens a dialog about the tapped banner's player and waits until it is closed.</summary>
    /// <param name="titleId">The message; its text follows it.</param>
    /// <param name="buttons">OK when there are none.</param>
    protected IEnumerator ShowMessage(int titleId, params CommonDialog.ButtonId[] buttons)
    {
        string text = Text(titleId + 1);
        return text.Contains("{0}", StringComparison.Ordinal)
            ? Open(titleId, text.Replace("{0}", Select.GetSelectedName(SelectedBannerNo)), buttons)
            : Open(titleId, text, buttons);
    }

    protected static IEnumerator Open(int titleId, string text, params CommonDialog.ButtonId[] buttons)
    {
        var info = new CommonDialog.Info(Text(titleId), text, buttons);
        info.Body.Markup = false;
        return NoticeDialog.Show(info);
    }

    protected static bool IsYesPushed() => CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.YES;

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
