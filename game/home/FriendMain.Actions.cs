using System.Collections;
using net;

namespace Velmira;

public partial class FriendMain
{
    /// <summary>Value of <c>state</c> in the response to a successful request.</summary>
    const int Done = 1;

    /// <summary>Friendship points shown after a greeting if the player isn't logged in.</summary>
    const int SampleLikePoint = 10;

    /// <summary>Duration of the friendship bar's animation after a greeting, in seconds.</summary>
    public float LikePointBarTime = 1;

    /// <summary>Displays the progress while the player greets all friends at once.</summary>
    public Label HelloGuide;

    // Delays in seconds when the player greets all friends at once.
    const float PauseBeforeAllGreetings = 0.3f, PauseBeforeGreeting = 0.1f, PauseAfterGreeting = 0.15f;

    int NewLikePoint;

    // Whether the player is greeting all friends at once, and whether a tap on the screen has fast-forwarded the
    // greetings.
    bool isGreetingAll, isFastForwarding;

    /// <summary>Whether a greeting has completed a mission since the screen opened.</summary>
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
            RunAction(banner: null, ClickAllHelloButton());
    }

    public void OnClickHelloForwardButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        StartRoutine(ClickForwardHello());
    }

    /// <summary>Handles the button on each banner, in all lists except the greeting list.</summary>
    public void OnClickConfirmButton(SceneObject banner)
    {
        if (busy)
            return;

        var action = ExecMode switch
        {
            ExecModeT.Welcome or ExecModeT.SearchResult => SendFriendRequest(MessageId.ConfirmFriendRequest, MessageId.FriendRequestSent),
            ExecModeT.Request => ClickRequest(),
            ExecModeT.Petition => ClickConfirmButton(MessageId.ConfirmCancelRequest, MessageId.RequestCanceled,
                () => WebAPI.FriendCancel(FriendCancelCallback, SelectedUserId)),
            _ => ClickConfirmButton(MessageId.ConfirmRemoveFriend, MessageId.FriendRemoved,
                () => WebAPI.FriendDisolve(FriendDisolveCallback, SelectedUserId)),
        };

        RunAction(banner, action);
    }

    public void FriendLikeCallback(ResponseFriendLike response, int error_code) => HandleResponse(response, error_code, () =>
    {
        // If the friendship has ended in the meantime, keep the displayed points.
        if (response.otherProfile.friendState == (int)FriendState.Friends)
            NewLikePoint = response.otherProfile.likePoint;
        UserPrefs.Instance.WebModifyMissionInfo(response.missions);
        missionClear |= UserPrefs.Instance.NewMissionClear;
    });

    public void FriendAcceptCallback(ResponseFriendAccept response, int error_code) =>
        HandleFriendshipResponse(response, error_code, () => UpdateRequestCount(isRequestHandled: response.state == Done));

    public void FriendRejectCallback(ResponseFriendReject response, int error_code) =>
        HandleResponse(response, error_code, () => UpdateRequestCount(isRequestHandled: response.state == Done));

    public void FriendCancelCallback(ResponseFriendCancel response, int error_code) => HandleResponse(response, error_code);

    public void FriendDisolveCallback(ResponseFriendDisolve response, int error_code) => HandleResponse(response, error_code);

    protected override void OnFrame()
    {
        if (isGreetingAll && IsScreenTapped)
            isFastForwarding = Select.IsFastForwarding = true;
    }

    static void UpdateRequestCount(bool isRequestHandled)
    {
        var user = UserPrefs.Instance.User;
        if (isRequestHandled)
            user.FriendReceiveCount = Math.Max(0, user.FriendReceiveCount - 1);
    }

    // Greetings

    IEnumerator ClickHelloButton()
    {
        yield return Wait.Seconds(TapDelay.Normal);
        yield return SendGreeting(SelectedBannerNo);
    }

    IEnumerator ClickAllHelloButton()
    {
        yield return Wait.Seconds(PauseBeforeAllGreetings);
        HelloButtons.SetActive(false);
        isGreetingAll = true;
        Select.ResetScrollView();

        int previousIndex = 0;
        for (int i = 0; i < Data.HelloList.Count; i++)
        {
            if (Data.HelloList[i].DoneSelect)
                continue;

            HelloGuide.Text = $"{i + 1}／{Data.HelloList.Count}人め　タップではやおくり";
            yield return Select.MoveScrollView(previousIndex, i);
            if (Select.NoneScroll && !isFastForwarding)
                yield return Wait.Seconds(PauseBeforeGreeting);

            Common.PlaySe("SE_OK");
            yield return SendGreeting(i);
            previousIndex = i;

            if (!isFastForwarding)
                yield return Wait.Seconds(PauseAfterGreeting);
        }

        isGreetingAll = false;

        HelloGuide.Text = "みんなにあいさつしたよ！";
        HelloButtons.SetActive(true);
        CenterForwardButton();
        HelloAll.SetActive(false);
    }

    void CenterForwardButton() => HelloForward.Position = HelloForward.Position with { X = 0 };

    IEnumerator SendGreeting(int idx)
    {
        Select.OffButton(idx);
        Select.ModifySelectedData(idx);

        // If the player is logged in, the callback updates NewLikePoint.
        int oldLikePoint = Data.HelloList[idx].Friend.likePoint;
        NewLikePoint = Logined.Instance.IsLogined ? oldLikePoint : SampleLikePoint;
        yield return SendRequest(() => WebAPI.FriendLike(FriendLikeCallback, Select.GetSelectedUserId(idx)));

        if (isGreetingAll)
            Log.Line($"AllHelloButton {idx}: {oldLikePoint}->{NewLikePoint}");
        else
            Log.Line($"ClickHelloButton {oldLikePoint} -> {NewLikePoint}");

        yield return AnimateLikePoint(idx, oldLikePoint);
    }

    /// <summary>Animates the displayed friendship points up to <see cref="NewLikePoint"/>.</summary>
    IEnumerator AnimateLikePoint(int idx, int oldLikePoint)
    {
        var list = Get<FriendHello>();
        for (float time = Clock.Delta; time < LikePointBarTime && !isFastForwarding; time += Clock.Delta)
        {
            float progress = time / LikePointBarTime;
            int addedPoints = (int)(progress * (NewLikePoint - oldLikePoint));
            list.ModifyLikePoint(idx, oldLikePoint + addedPoints);
            yield return null;
        }

        list.ModifyLikePoint(idx, NewLikePoint);
    }

    IEnumerator ClickForwardHello()
    {
        busy = true;
        yield return Wait.Seconds(TapDelay.Normal);

        yield return ShowMessage(MessageId.ConfirmEndGreetings, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (!IsYesTapped())
        {
            busy = false;
            yield break;
        }

        if (missionClear)
            yield return ShowMessage(MessageId.MissionCleared);
        ExitScene(NextScene.GoWelcome);
    }

    // The other lists

    /// <summary>Asks for confirmation, then ends a friendship or cancels a friend request.</summary>
    IEnumerator ClickConfirmButton(int questionId, int resultId, Action request)
    {
        yield return Wait.Seconds(TapDelay.Normal);
        yield return ShowMessage(questionId, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (!IsYesTapped())
            yield break;

        yield return SendRequest(request);
        yield return Finish(resultId);
    }

    /// <summary>Lets the player accept or reject a friend request.</summary>
    IEnumerator ClickRequest()
    {
        yield return Wait.Seconds(TapDelay.Normal);
        yield return ShowMessage(MessageId.AcceptFriendRequest, CommonDialog.ButtonId.CANCEL, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);

        switch (CommonDialog.Instance.GetPushButton())
        {
            case CommonDialog.ButtonId.NO:
                yield return RejectRequest();
                break;
            case CommonDialog.ButtonId.YES:
                yield return AcceptRequest();
                break;
        }
    }

    IEnumerator RejectRequest()
    {
        yield return SendRequest(() => WebAPI.FriendReject(FriendRejectCallback, SelectedUserId));
        yield return Finish(MessageId.RequestRejected);
    }

    IEnumerator AcceptRequest()
    {
        // Update the number of friends. Other players may have accepted requests in the meantime.
        yield return SendRequest(() => WebAPI.FriendGetList(FriendGetListCallback));
        if (FriendNowCnt >= FriendMax)
        {
            yield return ShowMessage(MessageId.FriendListFullForRequest);
            yield break;
        }

        yield return SendRequest(() => WebAPI.FriendAccept(FriendAcceptCallback, SelectedUserId));
        if (!WebAPIErr)
            yield return Finish(MessageId.FriendAdded);
    }
}
