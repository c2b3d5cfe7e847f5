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
    const int MaxWithoutServer = 4, Friends = 3;
    const int ListIsFull = MessageId.FriendListFull;

    public Picture Bg;

    /// <summary>The list that is shown.</summary>
    protected FriendSelectBanner Select;

    protected FriendData Data;

    /// <summary>The tapped banner.</summary>
    protected int SelectedBannerNo;

    bool WebAPIDone, WebAPIOk;

    /// <summary>The most friends that the player can have.</summary>
    public static int FriendMax => Logined.Instance.IsLogined ? UserPrefs.Instance.User.FriendMax : MaxWithoutServer;

    /// <summary>The two players' relation no longer allows what was asked.</summary>
    protected bool WebAPIErr { get; private set; }

    /// <summary>As last counted by the server.</summary>
    protected int FriendNowCnt { get; private set; }

    /// <summary>The player may leave by the bars while nothing runs.</summary>
    protected virtual bool BarsLeadAway => false;

    public void FriendGetListCallback(ResponseFriendGetList response, int error_code) => Take(response, error_code, () =>
    {
        FriendNowCnt = response.friends?.Count(static friend => friend.friendState == Friends) ?? 0;
        Log.Line($"FriendNowCnt={FriendNowCnt}");
    });

    public void FriendRequestCallback(ResponseFriendRequest response, int error_code) => TakeOrRefuse(response, error_code);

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

    protected void ShowGround() => Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));

    /// <summary>The last banner has gone: so does the screen.</summary>
    protected abstract void LeaveEmptyList();

    /// <summary>Runs what the player has chosen. Nothing else can be touched meanwhile.</summary>
    protected void Act(SceneObject? banner, IEnumerator action, [CallerMemberName] string button = "")
    {
        if (banner != null)
        {
            SelectedBannerNo = banner.Index;
            Log.Line($"{button}() No={SelectedBannerNo}");
        }
        Common.PlaySe("SE_OK");
        StartRoutine(RunAlone(action));
    }

    /// <summary>Sends until there is an answer. Without a server everything succeeds.</summary>
    protected IEnumerator Send(Action request)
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
    protected void Take(ResponseBase response, int error_code, Action? use = null)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetRetryAction(RetryCallback);
            WebApiErrorDialogCommand.Instance.SetCloseAction(RetryCallback);
            return;
        }
        use?.Invoke();
        OkCallback();
    }

    /// <summary>The same for requests that come too late when the other player was quicker.</summary>
    protected void TakeOrRefuse(ResponseBase response, int error_code, Action? use = null)
    {
        if (error_code != SystemErrorCode.FRIEND_STATUS_ERROR)
        {
            Take(response, error_code, use);
            return;
        }
        WebAPIErr = true;
        WebApiErrorDialogCommand.Instance.SetOkAction(OkCallback);
        WebApiErrorDialogCommand.Instance.SetCloseAction(OkCallback);
    }

    /// <summary>Asks the player of the tapped banner to become a friend.</summary>
    /// <param name="question">The message that asks whether to; its text follows it.</param>
    /// <param name="result">The message that tells it was done.</param>
    protected IEnumerator Befriend(int question, int result)
    {
        yield return Send(() => WebAPI.FriendGetList(FriendGetListCallback));
        if (FriendNowCnt >= FriendMax)
        {
            yield return Ask(ListIsFull);
            yield break;
        }
        yield return Ask(question, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (!SaidYes())
            yield break;
        yield return Send(() => WebAPI.FriendRequest(FriendRequestCallback, Select.GetSelectedUserId(SelectedBannerNo)));
        if (!WebAPIErr)
            yield return Finish(result);
    }

    /// <summary>Tells that it was done and takes the banner away.</summary>
    protected IEnumerator Finish(int result)
    {
        yield return Ask(result);
        Select.ModifySelectedData(SelectedBannerNo);
        Select.OffBanner(SelectedBannerNo);
        Select.ResetScrollView();
    }

    /// <summary>Opens a dialog about the tapped banner's player and waits until it is closed.</summary>
    /// <param name="title">The message; its text follows it.</param>
    /// <param name="buttons">OK when there are none.</param>
    protected IEnumerator Ask(int title, params CommonDialog.ButtonId[] buttons)
    {
        string text = Text(title + 1);
        return text.Contains("{0}", StringComparison.Ordinal)
            ? Open(title, text.Replace("{0}", Select.GetSelectedName(SelectedBannerNo)), buttons)
            : Open(title, text, buttons);
    }

    protected static IEnumerator Open(int title, string text, params CommonDialog.ButtonId[] buttons)
    {
        var info = new CommonDialog.Info(Text(title), text, buttons);
        info.Body.Markup = false;
        return NoticeDialog.Show(info);
    }

    protected static bool SaidYes() => CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.YES;

    IEnumerator RunAlone(IEnumerator action)
    {
        busy = true;
        SetTouchable(false);
        yield return action;
        if (Select.IsNoneData())
        {
            LeaveEmptyList();
            yield break;
        }
        SetTouchable(true);
        busy = false;
    }

    void SetTouchable(bool enable)
    {
        Select.SetBannerColliderEnable(enable);
        Select.SetButtonColliderEnable(enable);
        if (BarsLeadAway)
            Bars.SetButtonEnable(enable);
    }
}
