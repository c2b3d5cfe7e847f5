using System.Security.Cryptography;
using net;
using vosk;

namespace Velmira.Server;

/// <summary>Stamina for short films: each has a code that pays once, also on a later day.</summary>
static class Films
{
    public static ResponseAdvertisementShow Show(Player player, RequestAdvertisementShow request)
    {
        if (player.State.FilmsToday >= player.Master.Config("ad_view_limit", 0))
            throw new RequestException(SystemErrorCode.PERMISSION_DENY);
        string code = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(8));
        player.State.FilmCodes.Add(code);
        // Most films that are begun are paid at once; the oldest of the others is given up.
        if (player.State.FilmCodes.Count > player.Master.Config("ad_view_limit", 0))
            player.State.FilmCodes.RemoveAt(0);
        return new ResponseAdvertisementShow { adsCode = code };
    }

    public static ResponseAdvertisementRecoverStamina RecoverStamina(Player player, RequestAdvertisementRecoverStamina request)
    {
        // To ask again is no fault: the game may have missed the answer.
        string code = request.adsCode ?? "";
        if (code != player.State.LastFilmPaid)
            GiveReward(player, code);
        return new ResponseAdvertisementRecoverStamina { resource = player.Resource, adsCount = player.State.FilmsToday };
    }

    /// <summary>Films bring no items.</summary>
    public static ResponseAdvertisementReceiveReward ReceiveReward(Player player, RequestAdvertisementReceiveReward request) => new() { items = [] };

    static void GiveReward(Player player, string code)
    {
        if (!player.State.FilmCodes.Remove(code))
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        Stamina.Add(player, (int)(player.Rank.stamina * (player.Master.Config("ad_recover_rate", 0f) * 0.01f)));
        player.State.FilmsToday++;
        player.State.LastFilmPaid = code;
    }
}
