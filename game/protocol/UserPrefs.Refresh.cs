using System.Collections;
using net;

namespace Velmira;

/// <summary>
/// Requests that refresh the player. Done tells a waiting screen that the answer, or the player's choice in the error
/// dialog, is there; without Ok the screen asks again, and the request goes out as a retry.
/// </summary>
public partial class UserPrefs
{
    const float MaxHomeAge = 3600;

    public bool UserProfileCallbackDone, UserProfileCallbackOk;
    public bool UserHomeCallbackDone, UserHomeCallbackOk;
    public bool ChapterStateCallbackDone, ChapterStateCallbackOk;

    /// <summary>The answer itself, for the login bonuses of the day.</summary>
    public ResponseUserHome LastHomeResponse = new();

    /// <summary>Seconds since the home answer, for the home screen's own refresh.</summary>
    public float WebAPIUserHomeCallAfterTime;

    protected override void OnFrame()
    {
        if (UserHomeCallbackDone)
            WebAPIUserHomeCallAfterTime = Math.Min(WebAPIUserHomeCallAfterTime + Clock.Delta, MaxHomeAge);
    }

    public void WebAPIUserProfile()
    {
        UserProfileCallbackDone = UserProfileCallbackOk = !Logined.Instance.IsLogined;
        if (Logined.Instance.IsLogined) WebAPI.UserProfile(UserProfileCallback);
    }

    /// <summary>For routines that cannot go on without the player's state: asks until it is there.</summary>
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
        UserHomeCallbackDone = UserHomeCallbackOk = !Logined.Instance.IsLogined;
        if (Logined.Instance.IsLogined) WebAPI.UserHome(UserHomeCallback);
    }

    /// <summary>Counts presents, notices and requests anew. It goes on when the player leaves the screen that asked.</summary>
    public void RefreshHome() => StartRoutine(FetchHome());

    /// <summary>Asks for the home data until they are there. Of several that wait only one asks again.</summary>
    public IEnumerator FetchHome()
    {
        WebAPIUserHome();
        while (!UserHomeCallbackOk)
        {
            yield return null;
            if (UserHomeCallbackDone && !UserHomeCallbackOk) WebAPIUserHome();
        }
    }

    /// <param name="read">Chapters of the scenarios that the player has read; without any the server only tells which are open.</param>
    public void WebAPIChapterState(params List<string> read)
    {
        ChapterStateCallbackDone = ChapterStateCallbackOk = !Logined.Instance.IsLogined;
        if (Logined.Instance.IsLogined) WebAPI.UserRegisterChapterState(UserRegisterChapterStateCallback, read);
    }

    /// <summary>For routines that cannot go on before it is known which chapters are open.</summary>
    public IEnumerator CallWebAPIChapterState(params List<string> read)
    {
        do
        {
            WebAPIChapterState(read);
            while (!ChapterStateCallbackDone) yield return null;
        }
        while (!ChapterStateCallbackOk);
    }

    public void UserProfileCallback(ResponseUserProfile response, int error_code)
    {
        if (HandleFailure(response, error_code, UserProfileRetryCallback)) return;

        WebSetProfileInfo(response.profile, true);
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
        if (HandleFailure(response, error_code, UserHomeRetryCallback)) return;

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
        if (HandleFailure(response, error_code, ChapterStateRetryCallback)) return;

        WebModifyChapterInfo(response.chapters);
        ChapterStateCallbackDone = ChapterStateCallbackOk = true;
    }

    public void UserProfileRetryCallback() => PrepareRetry(out UserProfileCallbackDone);

    public void UserHomeRetryCallback() => PrepareRetry(out UserHomeCallbackDone);

    public void ChapterStateRetryCallback() => PrepareRetry(out ChapterStateCallbackDone);

    /// <summary>Leaves the rest to the error dialog, which is open by now.</summary>
    static bool HandleFailure(vosk.ResponseBase response, int error_code, Action retry)
    {
        if (error_code == 0 && response.statusCode == 0) return false;
        WebApiErrorDialogCommand.Instance.SetRetryAction(retry);
        WebApiErrorDialogCommand.Instance.SetCloseAction(retry);
        return true;
    }

    static void PrepareRetry(out bool done)
    {
        vosk.Web.SetRetryMode(true);
        done = true;
    }
}
