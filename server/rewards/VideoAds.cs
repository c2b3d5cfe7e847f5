using System.Security.Cryptography;
using net;
using vosk;

namespace Velmira.Server;

/// <summary>Gives stamina for watching video ads. Their single-use codes are still valid the next day.</summary>
static class VideoAds
{
    public static ResponseAdvertisementShow Show(Player player, RequestAdvertisementShow request)
    {
        int dailyLimit = player.Master.GetSetting(GameSetting.VideoAdLimit);
        if (player.State.VideoAdsToday >= dailyLimit)
            throw new RequestException(SystemErrorCode.PERMISSION_DENY);

        string code = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(8));
        player.State.PendingAdCodes.Add(code);
        // Drop the code of the oldest ad that was started but never finished.
        if (player.State.PendingAdCodes.Count > dailyLimit)
            player.State.PendingAdCodes.RemoveAt(0);

        return new ResponseAdvertisementShow { adsCode = code };
    }

    public static ResponseAdvertisementRecoverStamina RecoverStamina(Player player, RequestAdvertisementRecoverStamina request)
    {
        // If the last code is sent again, the game has missed the response. Don't give another reward.
        string code = request.adsCode ?? "";
        if (code != player.State.LastRewardedAdCode)
            GiveReward(player, code);
        return new ResponseAdvertisementRecoverStamina { resource = player.Resource, adsCount = player.State.VideoAdsToday };
    }

    /// <summary>Returns no rewards. Video ads give only stamina.</summary>
    public static ResponseAdvertisementReceiveReward ReceiveReward(Player player, RequestAdvertisementReceiveReward request) => new() { items = [] };

    static void GiveReward(Player player, string code)
    {
        if (!player.State.PendingAdCodes.Remove(code))
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        Stamina.Add(player, VideoAdRules.GetStamina(player.Rank.stamina, player.Master.GetFloatSetting(GameSetting.VideoAdStamina)));
        player.State.VideoAdsToday++;
        player.State.LastRewardedAdCode = code;
    }
}
