using System.Collections;
using kxpackage;
using net;
using vosk;

namespace Velmira;

/// <summary>
/// Stamina for a short film. What the server could not grant at once is kept in the save, and granted when the player
/// asks again or comes home.
/// </summary>
public class AdsManager : Component
{
    const int AdFailed = 0;

    /// <summary>Stops touches while a film is on.</summary>
    public SceneObject TouchGuard;

    public AdsButton Ads_Button;

    long videoStartTime;

    /// <summary>Films that the player may still watch today; one is held back for a reward that comes late.</summary>
    public int ViewCount => GameConfig.GetInt("ad_view_limit", 0) is > 0 and var limit
        ? limit - User.adsCount - (IsToday(PendingReward.RetryTime) ? 0 : 1) : 0;

    public bool IsBusy { get; private set; }

    public bool IsReady => Device.Ads.IsReady;

    /// <summary>Of the last film: 0 when there was none, 1 when it was skipped, 2 when it was seen to its end.</summary>
    public int ResultState { get; private set; }

    static UserData User => UserPrefs.Instance.User;

    static AdvertiseRewardData PendingReward => UserPrefs.Instance.UnacquiredReward;

    static bool HasPendingReward => PendingReward is { RewardType: AdvertiseRewardData.RewardTypes.Stamina, AdsCode: not "" };

    static long Now => DateTimeHelper.JstNow().GetUnixtime();

    static bool IsToday(long time) => DateTimeHelper.FromUnixtime(time).Date == DateTimeHelper.JstNow().Date;

    /// <summary>Offers a film or, when one was watched already, its reward.</summary>
    public void ShowStaminaAd() => StartAd(WatchForStamina());

    /// <summary>Shows a film that pays nothing; what an earlier one still owes comes first here, too.</summary>
    public void ShowAd() => StartAd(PlayAd());

    void StartAd(IEnumerator ad)
    {
        if (IsBusy)
            return;
        if (HasPendingReward)
            CheckUnacquired();
        else
            StartRoutine(Run(IsReady ? ad : ShowNoAdAvailable()));
    }

    /// <summary>The button that rests after a film.</summary>
    public void SetAdsButton(AdsButton button) => Ads_Button = button;

    /// <summary>Grants what an earlier film still owes.</summary>
    public void CheckUnacquired()
    {
        if (!IsBusy && HasPendingReward)
            StartRoutine(Run(GrantPendingReward()));
    }

    IEnumerator Run(IEnumerator steps)
    {
        IsBusy = true;
        ActiveTouchGuard(true);
        yield return steps;
        ActiveTouchGuard(false);
        IsBusy = false;
    }

    /// <summary>Keeps touches from the screen and its bars.</summary>
    public void ActiveTouchGuard(bool active)
    {
        TouchGuard.SetActive(active);
        Bars.SetButtonEnable(!active);
    }

    IEnumerator WatchForStamina()
    {
        yield return ShowMessage(MessageId.ConfirmVideoAd, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (CommonDialog.Instance.GetPushButton() != CommonDialog.ButtonId.YES)
            yield break;
        string? code = null;
        yield return RequestCode(answer => code = answer);
        if (code == null)
        {
            ResultState = AdFailed;
            yield break;
        }

        videoStartTime = Now;
        yield return PlayAd();
        if (ResultState == AdFailed)
            yield break;
        // The game may end before the server has paid.
        SavePendingReward(code);
        yield return GrantReward(code);
    }

    IEnumerator PlayAd()
    {
        int? result = null;
        Device.Ads.Show(answer => result = answer);
        while (result == null)
            yield return null;
        ResultState = result.Value;
    }

    IEnumerator ShowNoAdAvailable()
    {
        ResultState = AdFailed;
        return ShowMessage(MessageId.NoVideoAdAvailable);
    }

    IEnumerator GrantPendingReward()
    {
        yield return ShowMessage(MessageId.VideoAdRewardPending);
        if (CommonDialog.Instance.GetPushButton() != CommonDialog.ButtonId.OK)
            yield break;
        videoStartTime = Now;
        yield return GrantReward(PendingReward.AdsCode);
    }

    static IEnumerator ShowMessage(int message, params CommonDialog.ButtonId[] buttons) =>
        NoticeDialog.Show("", WebMasterData.Instance.GetMessage(message), buttons);

    /// <summary>The server counts its films; null when the player closed its error.</summary>
    static IEnumerator RequestCode(Action<string?> onResponse) =>
        RequestRoutine.Send<ResponseAdvertisementShow>(WebAPI.AdvertisementShow, response => onResponse(response.adsCode), canCancel: true);

    IEnumerator GrantReward(string code)
    {
        bool granted = false;
        // Whoever closes the error asks anew, as for the first time: nobody gives up what a film has earned.
        while (!granted)
            yield return RequestReward(code, () => granted = true);
        int amount = (int)(User.StaminaMax * (GameConfig.GetFloat("ad_recover_rate", 0) * 0.01f));
        yield return NoticeDialog.Show(WebMasterData.Instance.GetMessage(MessageId.VideoAdThanks),
            WebMasterData.Instance.GetMessage(MessageId.StaminaRecovered).Replace("{0}", amount.ToString()));
        if (Ads_Button != null)
            Ads_Button.Rest();
    }

    IEnumerator RequestReward(string code, Action onSuccess) =>
        RequestRoutine.Send<ResponseAdvertisementRecoverStamina>(answer => WebAPI.AdvertisementRecoverStamina((response, error) =>
        {
            if (IsRetryable(error))
                SavePendingReward(code);
            else if (error != 0)
                ClearPendingReward();
            answer(response, error);
        }, code), response =>
        {
            ApplyReward(response);
            onSuccess();
        }, canCancel: true);

    /// <summary>A failure of the line loses nothing; a refusal is final.</summary>
    static bool IsRetryable(int error) =>
        error is AppErrorCode.NETWORK_NOT_REACHABLE_ERROR or AppErrorCode.FATAL_ERROR or (>= AppErrorCode.WWW_ERROR and <= AppErrorCode.CODE_MAX)
            or (>= SystemErrorCode.MAINTENANCE and <= SystemErrorCode.INVALID_LOGIN_DIFFERENT_DAY);

    void SavePendingReward(string code)
    {
        if (code.Contains(';') || code.Contains(AdvertiseRewardData.DIV_C))
            return;
        (PendingReward.RewardType, PendingReward.AdsCode, PendingReward.ErrorTime) = (AdvertiseRewardData.RewardTypes.Stamina, code, videoStartTime);
        UserPrefs.Instance.Save();
    }

    void ApplyReward(ResponseAdvertisementRecoverStamina response)
    {
        if ((HasPendingReward && !IsToday(PendingReward.ErrorTime)) || !IsToday(videoStartTime))
            PendingReward.RetryTime = Now;
        User.adsCount = response.adsCount;
        UserPrefs.Instance.WebSetResourceInfo(response.resource);
        ClearPendingReward();
        Header.Instance.Open();
        Bars.SetButtonEnable(false);
    }

    static void ClearPendingReward()
    {
        (PendingReward.RewardType, PendingReward.AdsCode, PendingReward.ErrorTime) = (AdvertiseRewardData.RewardTypes.None, "", 0);
        UserPrefs.Instance.Save();
    }
}
