using System.Collections;
using net;

namespace Velmira;

/// <summary>What the player does with the people in the list.</summary>
public partial class FriendMain
{
    const int Friends = 3, Done = 1;

    /// <summary>Seconds in which the bar shows what a greeting has brought.</summary>
    public float LikePointBarTime = 1;

    /// <summary>Counts along while everybody is greeted.</summary>
    public Label HelloGuide;

    int NewLikePoint;

    /// <summary>Everybody is being greeted; after a tap without waiting for any motion.</summary>
    bool isGreetingAll, isFastForward;

    /// <summary>A greeting of this visit has fulfilled a mission.</summary>
    bool missionClear;

    long SelectedUserId => Select.GetSelectedUserId(SelectedBannerNo);

    public void OnClickHelloButton(SceneObject banner)
    {
        if (!busy)
            RunAction(banner, ClickHelloButton());
    }

    public void OnClickAllHelloButton()
    {
        if (!busy)
            RunAction(null, ClickAllHelloButton());
    }

    public void OnClickHelloForwardButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        StartRoutine(ClickForwardHello());
    }

    /// <summary>The button of a banner in every list but the greetings.</summary>
    public void OnClickConfirmButton(SceneObject banner)
    {
        if (busy)
            return;
        RunAction(banner, ExecMode switch
        {
            ExecModeT.Welcome or ExecModeT.SearchResult => SendFriendRequest(118, 126),
            ExecModeT.Request => ClickRequest(),
            ExecModeT.Petition => ClickConfirmButton(116, 124, () => WebAPI.FriendCancel(FriendCancelCallback, SelectedUserId)),
            _ => ClickConfirmButton(114, 122, () => WebAPI.FriendDisolve(FriendDisolveCallback, SelectedUserId)),
        });
    }

    public void FriendLikeCallback(ResponseFriendLike response, int error_code) => HandleResponse(response, error_code, () =>
    {
        // Who has just parted keeps the points that the list shows.
        if (response.otherProfile.friendState == Friends)
            NewLikePoint = response.otherProfile.likePoint;
        UserPrefs.Instance.WebModifyMissionInfo(response.missions);
        missionClear |= UserPrefs.Instance.NewMissionClear;
    });

    public void FriendAcceptCallback(ResponseFriendAccept response, int error_code) =>
        HandleStateResponse(response, error_code, () => UpdateRequestCount(response.state));

    public void FriendRejectCallback(ResponseFriendReject response, int error_code) =>
        HandleResponse(response, error_code, () => UpdateRequestCount(response.state));

    public void FriendCancelCallback(ResponseFriendCancel response, int error_code) => HandleResponse(response, error_code);

    public void FriendDisolveCallback(ResponseFriendDisolve response, int error_code) => HandleResponse(response, error_code);

    protected override void OnFrame()
    {
        if (isGreetingAll && IsScreenTapped)
            isFastForward = Select.IsFastForward = true;
    }

    static void UpdateRequestCount(int state)
    {
        var user = UserPrefs.Instance.User;
        if (state == Done)
            user.FriendReceiveCount = Math.Max(0, user.FriendReceiveCount - 1);
    }

    // Greetings

    IEnumerator ClickHelloButton()
    {
        yield return Wait.Seconds(0.15f);
        yield return SendGreeting(SelectedBannerNo);
    }

    IEnumerator ClickAllHelloButton()
    {
        yield return Wait.Seconds(0.3f);
        HelloButtons.SetActive(false);
        isGreetingAll = true;
        Select.ResetScrollView();
        int previous = 0;
        for (int i = 0; i < Data.HelloList.Count; i++)
        {
            if (Data.HelloList[i].DoneSelect)
                continue;
            HelloGuide.Text = $"{i + 1}／{Data.HelloList.Count}人め　タップではやおくり";
            yield return Select.MoveScrollView(previous, i);
            if (Select.NoneScroll && !isFastForward)
                yield return Wait.Seconds(0.1f);
            Common.PlaySe("SE_OK");
            yield return SendGreeting(i);
            previous = i;
            if (!isFastForward)
                yield return Wait.Seconds(0.15f);
        }
        isGreetingAll = false;
        HelloGuide.Text = "みんなにあいさつしたよ！";
        HelloButtons.SetActive(true);
        HelloForward.Position = HelloForward.Position with { X = 0 };
        HelloAll.SetActive(false);
    }

    IEnumerator SendGreeting(int idx)
    {
        Select.OffButton(idx);
        Select.ModifySelectedData(idx);
        int old = NewLikePoint = Data.HelloList[idx].Friend.likePoint;
        if (!Logined.Instance.IsLogined)
            NewLikePoint = 10;
        yield return SendRequest(() => WebAPI.FriendLike(FriendLikeCallback, Select.GetSelectedUserId(idx)));
        Log.Line(isGreetingAll ? $"AllHelloButton {idx}: {old}->{NewLikePoint}" : $"ClickHelloButton {old} -> {NewLikePoint}");

        var list = Get<FriendHello>();
        for (float time = Clock.Delta; time < LikePointBarTime && !isFastForward; time += Clock.Delta)
        {
            list.ModifyLikePoint(idx, old + (int)(time / LikePointBarTime * (NewLikePoint - old)));
            yield return null;
        }
        list.ModifyLikePoint(idx, NewLikePoint);
    }

    IEnumerator ClickForwardHello()
    {
        busy = true;
        yield return Wait.Seconds(0.15f);
        yield return ShowMessage(MessageId.ConfirmEndGreetings, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (!IsYesPushed())
        {
            busy = false;
            yield break;
        }
        if (missionClear)
            yield return ShowMessage(MessageId.MissionCleared);
        ExitScene(NextScene.GoWelcome);
    }

    // The other lists

    /// <summary>Ends a friendship, or takes a request back.</summary>
    IEnumerator ClickConfirmButton(int questionId, int resultId, Action request)
    {
        yield return Wait.Seconds(0.15f);
        yield return ShowMessage(questionId, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (!IsYesPushed())
            yield break;
        yield return SendRequest(request);
        yield return Finish(resultId);
    }

    /// <summary>Answers a request.</summary>
    IEnumerator ClickRequest()
    {
        yield return Wait.Seconds(0.15f);
        yield return ShowMessage(MessageId.AcceptFriendRequest, CommonDialog.ButtonId.CANCEL, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.NO)
        {
            yield return SendRequest(() => WebAPI.FriendReject(FriendRejectCallback, SelectedUserId));
            yield return Finish(128);
        }
        else if (IsYesPushed())
        {
            yield return SendRequest(() => WebAPI.FriendGetList(FriendGetListCallback));
            if (FriendNowCnt >= FriendMax)
            {
                yield return ShowMessage(MessageId.FriendListFullForRequest);
                yield break;
            }
            yield return SendRequest(() => WebAPI.FriendAccept(FriendAcceptCallback, SelectedUserId));
            if (!WebAPIErr)
                yield return Finish(120);
        }
    }
}
