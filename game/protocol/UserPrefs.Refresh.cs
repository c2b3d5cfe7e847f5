using System.Collections;
using net;

namespace Velmira;

/// <summary>
/// Requests that refresh the player's data. Each request has two flags. <c>Done</c> means that it has finished: the
/// response has arrived, or the player has closed the error dialog. <c>Ok</c> means that it has succeeded. If only
/// <c>Done</c> is set, the waiting screen must send the request again. Without a login, both are set immediately.
/// </summary>
public partial class UserPrefs
{
    const float MaxHomeDataAge = 3600;

    public bool UserProfileCallbackDone, UserProfileCallbackOk;
    public bool UserHomeCallbackDone, UserHomeCallbackOk;
    public bool ChapterStateCallbackDone, ChapterStateCallbackOk;

    /// <summary>The last home response, which contains today's login bonuses.</summary>
    public ResponseUserHome LastHomeResponse = new();

    /// <summary>
    /// Time since the last home response, in seconds. The home screen refreshes its data when it gets too old.
    /// </summary>
    public float WebAPIUserHomeCallAfterTime;

    protected override void OnFrame()
    {
        if (UserHomeCallbackDone)
            WebAPIUserHomeCallAfterTime = Math.Min(WebAPIUserHomeCallAfterTime + Clock.Delta, MaxHomeDataAge);
    }

    public void WebAPIUserProfile()
    {
        if (!Logined.Instance.IsLogined)
        {
            UserProfileCallbackDone = UserProfileCallbackOk = true;
            return;
        }

        UserProfileCallbackDone = UserProfileCallbackOk = false;
        WebAPI.UserProfile(UserProfileCallback);
    }

    /// <summary>Requests the profile. Repeats the request until it succeeds.</summary>
    public IEnumerator FetchProfile()
    {
        do
        {
            WebAPIUserProfile();
            while (!UserProfileCallbackDone) yield return null;
        }
        while (!UserProfileCallbackOk);
    }

    public void WebAPIUserHome()
    {
        WebAPIUserHomeCallAfterTime = 0;
        if (!Logined.Instance.IsLogined)
        {
            UserHomeCallbackDone = UserHomeCallbackOk = true;
            return;
        }

        UserHomeCallbackDone = UserHomeCallbackOk = false;
        WebAPI.UserHome(UserHomeCallback);
    }

    /// <summary>Requests the home data in the background. Continues even if the player leaves the screen.</summary>
    public void RefreshHome() => StartRoutine(FetchHome());

    /// <summary>Requests the home data. Repeats the request until it succeeds.</summary>
    public IEnumerator FetchHome()
    {
        WebAPIUserHome();
        while (!UserHomeCallbackOk)
        {
            yield return null;
            // WebAPIUserHome resets UserHomeCallbackDone, so only the first waiting routine retries.
            if (UserHomeCallbackDone && !UserHomeCallbackOk) WebAPIUserHome();
        }
    }

    /// <summary>Marks chapters as read and requests the states of all chapters.</summary>
    /// <param name="readChapterIds">IDs of the chapters to mark, if any.</param>
    public void WebAPIChapterState(params List<string> readChapterIds)
    {
        if (!Logined.Instance.IsLogined)
        {
            ChapterStateCallbackDone = ChapterStateCallbackOk = true;
            return;
        }

        ChapterStateCallbackDone = ChapterStateCallbackOk = false;
        WebAPI.UserRegisterChapterState(UserRegisterChapterStateCallback, readChapterIds);
    }

    /// <summary>Requests the chapter states. Repeats the request until it succeeds.</summary>
    public IEnumerator CallWebAPIChapterState(params List<string> readChapterIds)
    {
        do
        {
            WebAPIChapterState(readChapterIds);
            while (!ChapterStateCallbackDone) yield return null;
        }
        while (!ChapterStateCallbackOk);
    }

    public void UserProfileCallback(ResponseUserProfile response, int error_code)
    {
        if (TryHandleFailure(response, error_code, UserProfileRetryCallback)) return;

        WebSetProfileInfo(response.profile, reset_title_id: true);
        User.Profile.teamId = response.mainTeamId;
        WebSetResourceInfo(response.resource);
        WebSetItemInfo(response.items);
        WebSetCardInfo(response.cards);
        WebSetTeamInfo(response.teams);
        WebSetStoryInfo(response.stories);
        WebSetGalleryInfo(response.galleries);
        WebSetSoundCollectionInfo(response.soundCollections);
        WebSetTitleInfo(response.titles);
        WebSetEventScoresInfo(response.eventScores);
        WebSetOtherProfileInfo(response.recommendUsers);
        WebSetSnsRecoverInfo(response.snsRecoverInfo);
        WebSetAdvertisementIds(response.advertisementIds);
        WebSetGachaIds(response.gachaIds);
        WebSetMissionInfo(response.missions);
        WebSetPurchaseBonusInfo(response.purchaseBonus);

        User.inheritCode = response.inheritCode;
        User.adsCount = response.adsCount;
        User.bingoState = response.bingoState;

        if (CharacterData.Instance != null) CharacterData.Instance.RecvServer(response);
        UserProfileCallbackDone = UserProfileCallbackOk = true;
    }

    public void UserHomeCallback(ResponseUserHome response, int error_code)
    {
        if (TryHandleFailure(response, error_code, UserHomeRetryCallback)) return;

        LastHomeResponse = response;
        User.PresentCount = response.presentCount;
        User.NoticeCount = response.noticeCount;
        User.FriendReceiveCount = response.friendReceiveCount;
        User.ScenarioVersion = response.scenarioVersion;

        WebSetNoticeInfo(response.notices);
        WebModifyStoryInfo(response.stories);
        WebModifyChapterInfo(response.chapters);
        WebModifyMissionInfo(response.missions);
        UserHomeCallbackDone = UserHomeCallbackOk = true;
    }

    public void UserRegisterChapterStateCallback(ResponseUserRegisterChapterState response, int error_code)
    {
        if (TryHandleFailure(response, error_code, ChapterStateRetryCallback)) return;

        WebModifyChapterInfo(response.chapters);
        ChapterStateCallbackDone = ChapterStateCallbackOk = true;
    }

    public void UserProfileRetryCallback()
    {
        vosk.Web.SetRetryMode(true);
        UserProfileCallbackDone = true;
    }

    public void UserHomeRetryCallback()
    {
        vosk.Web.SetRetryMode(true);
        UserHomeCallbackDone = true;
    }

    public void ChapterStateRetryCallback()
    {
        vosk.Web.SetRetryMode(true);
        ChapterStateCallbackDone = true;
    }

    /// <summary>
    /// Returns whether a request has failed. If so, makes the retry and close buttons of the error dialog call
    /// <paramref name="retry"/>.
    /// </summary>
    static bool TryHandleFailure(vosk.ResponseBase response, int error_code, Action retry)
    {
        if (error_code == 0 && response.statusCode == 0) return false;
        WebApiErrorDialogCommand.Instance.SetRetryAction(retry);
        WebApiErrorDialogCommand.Instance.SetCloseAction(retry);
        return true;
    }
}
