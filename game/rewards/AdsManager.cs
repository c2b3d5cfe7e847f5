using System.Collections;
using kxpackage;
using net;
using vosk;

namespace Velmira;

/// <summary>
/// Shows video ads and gives stamina for them. If the server can't be reached, the reward is saved and requested again
/// when the player next taps the ad button or opens the home screen.
/// </summary>
public class AdsManager : Component
{
    const int AdFailed = 0;

    /// <summary>Blocks touch input while an ad is shown.</summary>
    public SceneObject TouchGuard;

    public AdsButton Ads_Button;

    /// <summary>Unix time in seconds at which the ad started or the pending reward was requested.</summary>
    long videoStartTime;

    /// <summary>
    /// Number of ads that the player can still watch today. One ad is reserved, because a delayed reward from an
    /// earlier day would also count toward today's limit. The reservation ends once such a reward is credited.
    /// </summary>
    public int ViewCount
    {
        get
        {
            int limit = GameConfig.GetInt(GameSetting.VideoAdLimit);
            if (limit <= 0)
                return 0;
            bool isReservedAdUsed = IsToday(PendingReward.RetryTime);
            int reserved = isReservedAdUsed ? 0 : 1;
            return limit - User.adsCount - reserved;
        }
    }

    public bool IsBusy { get; private set; }

    public bool IsReady => Device.Ads.IsReady;

    /// <summary>
    /// Result of the last ad: 0 if none was shown, 1 if it was skipped, 2 if it was watched to the end.
    /// </summary>
    public int ResultState { get; private set; }

    static UserData User => UserPrefs.Instance.User;

    static AdvertiseRewardData PendingReward => UserPrefs.Instance.UnacquiredReward;

    static bool HasPendingReward => PendingReward is { RewardType: AdvertiseRewardData.RewardTypes.Stamina, AdsCode: not "" };

    static long Now => DateTimeHelper.JstNow().GetUnixtime();

    static bool IsToday(long time) => DateTimeHelper.FromUnixtime(time).Date == DateTimeHelper.JstNow().Date;

    /// <summary>Offers stamina for watching an ad. If an earlier ad's reward is pending, claims that instead.</summary>
    public void ShowStaminaAd() => StartAd(WatchAdForStamina());

    /// <summary>Shows an ad without a reward. If an earlier ad's reward is pending, claims that instead.</summary>
    public void ShowAd() => StartAd(PlayAd());

    void StartAd(IEnumerator ad)
    {
        if (IsBusy)
            return;

        if (HasPendingReward)
        {
            CheckUnacquired();
        }
        else if (IsReady)
        {
            StartRoutine(Run(ad));
        }
        else
        {
            ResultState = AdFailed;
            StartRoutine(Run(ShowMessage(MessageId.NoVideoAdAvailable)));
        }
    }

    /// <summary>Sets the button that is updated after an ad.</summary>
    public void SetAdsButton(AdsButton button) => Ads_Button = button;

    /// <summary>Claims the pending reward for an earlier ad, if there is one.</summary>
    public void CheckUnacquired()
    {
        if (!IsBusy && HasPendingReward)
            StartRoutine(Run(ClaimPendingReward()));
    }

    /// <summary>Blocks touch input while running a sequence.</summary>
    IEnumerator Run(IEnumerator steps)
    {
        IsBusy = true;
        ActiveTouchGuard(true);
        yield return steps;
        ActiveTouchGuard(false);
        IsBusy = false;
    }

    /// <summary>Blocks or unblocks touch input, including the header and footer.</summary>
    public void ActiveTouchGuard(bool active)
    {
        TouchGuard.SetActive(active);
        Bars.SetButtonEnable(!active);
    }

    IEnumerator WatchAdForStamina()
    {
        yield return ShowMessage(MessageId.ConfirmVideoAd, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (CommonDialog.Instance.GetPushButton() != CommonDialog.ButtonId.YES)
            yield break;

        string? code = null;
        yield return RequestCode(adsCode => code = adsCode);
        if (code == null)
        {
            ResultState = AdFailed;
            yield break;
        }

        videoStartTime = Now;
        yield return PlayAd();
        if (ResultState == AdFailed)
            yield break;

        // Save the reward first, in case the game is closed before the server responds.
        SavePendingReward(code);
        yield return ClaimReward(code);
    }

    IEnumerator PlayAd()
    {
        int? result = null;
        Device.Ads.Show(state => result = state);
        while (result == null)
            yield return null;
        ResultState = result.Value;
    }

    IEnumerator ClaimPendingReward()
    {
        yield return ShowMessage(MessageId.VideoAdRewardPending);
        if (CommonDialog.Instance.GetPushButton() != CommonDialog.ButtonId.OK)
            yield break;

        // No ad starts here, but ApplyReward needs the current time. Otherwise, it would count a reward from today as
        // one from an earlier day.
        videoStartTime = Now;
        yield return ClaimReward(PendingReward.AdsCode);
    }

    static IEnumerator ShowMessage(int message, params CommonDialog.ButtonId[] buttons) =>
        NoticeDialog.Show("", WebMasterData.Instance.GetMessage(message), buttons);

    /// <summary>
    /// Requests the code needed to claim the reward after the ad. The callback isn't called if the player closes the
    /// error dialog.
    /// </summary>
    static IEnumerator RequestCode(Action<string?> onResponse) =>
        RequestRoutine.Send<ResponseAdvertisementShow>(WebAPI.AdvertisementShow, response => onResponse(response.adsCode), canCancel: true);

    IEnumerator ClaimReward(string code)
    {
        bool granted = false;
        // Start a new request if the player closes the error dialog, so that the reward is never lost.
        while (!granted)
            yield return RequestReward(code, () => granted = true);

        int amount = VideoAdRules.GetStamina(User.StaminaMax, GameConfig.GetFloat(GameSetting.VideoAdStamina));
        yield return NoticeDialog.Show(WebMasterData.Instance.GetMessage(MessageId.VideoAdThanks),
            WebMasterData.Instance.GetMessage(MessageId.StaminaRecovered).Replace("{0}", amount.ToString()));

        if (Ads_Button != null)
            Ads_Button.Refresh();
    }

    IEnumerator RequestReward(string code, Action onSuccess)
    {
        return RequestRoutine.Send<ResponseAdvertisementRecoverStamina>(Request, response =>
        {
            ApplyReward(response);
            onSuccess();
        }, canCancel: true);

        // Updates the pending reward after each failed attempt.
        void Request(onComplete<ResponseAdvertisementRecoverStamina> callback) => WebAPI.AdvertisementRecoverStamina((response, error) =>
        {
            if (error != 0)
                KeepRewardIfRetryable(code, error);
            callback(response, error);
        }, code);
    }

    /// <summary>Saves the reward for a later request, or discards it if the server has rejected it.</summary>
    void KeepRewardIfRetryable(string code, int error)
    {
        if (IsRetryable(error))
        {
            SavePendingReward(code);
            return;
        }

        ClearPendingReward();
        UserPrefs.Instance.Save();
    }

    /// <summary>Returns whether the reward can be requested again later. False if the server has refused it.</summary>
    static bool IsRetryable(int error)
    {
        bool isNetworkError = error is AppErrorCode.NETWORK_NOT_REACHABLE_ERROR or (>= AppErrorCode.WWW_ERROR and <= AppErrorCode.CODE_MAX);
        bool requiresRestart = error is >= SystemErrorCode.MAINTENANCE and <= SystemErrorCode.INVALID_LOGIN_DIFFERENT_DAY;
        return isNetworkError || requiresRestart || error == AppErrorCode.FATAL_ERROR;
    }

    void SavePendingReward(string code)
    {
        bool wouldCorruptSave = code.Contains(';') || code.Contains(AdvertiseRewardData.DIV_C);
        if (wouldCorruptSave)
            return;

        PendingReward.RewardType = AdvertiseRewardData.RewardTypes.Stamina;
        PendingReward.AdsCode = code;
        PendingReward.ErrorTime = videoStartTime;
        UserPrefs.Instance.Save();
    }

    void ApplyReward(ResponseAdvertisementRecoverStamina response)
    {
        bool isPendingFromEarlierDay = HasPendingReward && !IsToday(PendingReward.ErrorTime);
        bool isFromEarlierDay = isPendingFromEarlierDay || !IsToday(videoStartTime);

        User.adsCount = response.adsCount;
        UserPrefs.Instance.WebSetResourceInfo(response.resource);
        ClearPendingReward();

        // Each day, ViewCount reserves one of the player's ads for a reward from an earlier day. That reward has now
        // been credited, so end the reservation for today.
        if (isFromEarlierDay)
            PendingReward.RetryTime = Now;
        UserPrefs.Instance.Save();

        Header.Instance.Open();
        Bars.SetButtonEnable(false);
    }

    static void ClearPendingReward()
    {
        PendingReward.RewardType = AdvertiseRewardData.RewardTypes.None;
        PendingReward.AdsCode = "";
        PendingReward.ErrorTime = 0;
    }
}
