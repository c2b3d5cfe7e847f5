using System.Globalization;
using System.Security.Cryptography;
using net;
using vosk;

namespace Velmira.Server;

/// <summary>
/// Creates accounts and logs players in. Each account belongs to one device, which logs in with its uuid.
/// </summary>
static class Accounts
{
    /// <summary>Value of <c>stateId</c> for a normal login.</summary>
    const int LoggedIn = 1;

    public static ResponseAccountCreate Create(World world, RequestAccountCreate request)
    {
        if (!Guid.TryParseExact(request.uuid, "D", out _))
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        if (PlayerName.Validate(request.name) is not { } name)
            return new ResponseAccountCreate { state = TextReviewResult.Rejected };

        // If the uuid already exists, the game missed the response and has repeated the request.
        Player player = world.Find(PlayerKey.Uuid, request.uuid) ?? world.Add(request.uuid, name);
        player.Profile.name = name;
        return new ResponseAccountCreate { state = TextReviewResult.Accepted, accountId = player.UserId, userId = player.UserId };
    }

    public static ResponseAccountLogin Login(World world, RequestAccountLogin request)
    {
        Player player = world.Find(PlayerKey.UserId, request.accountId) ?? throw new RequestException(SystemErrorCode.NOT_EXISTS_USER_ID);
        if (player.Uuid != request.uuid)
        {
            bool wasTransferred = player.State.FormerUuids.Contains(request.uuid);
            throw new RequestException(wasTransferred ? SystemErrorCode.INHERITED_USER_ID : SystemErrorCode.LOGIN_FAILED);
        }

        AccountTransfers.DeleteUsedCode(player);
        return StartSession(world, player);
    }

    /// <summary>Logs in by user id alone. Only for developers.</summary>
    public static ResponseDebugUserLogin LogInAsDeveloper(World world, RequestDebugUserLogin request)
    {
        if (!world.Developer)
            throw new RequestException(SystemErrorCode.PERMISSION_DENY);

        bool isNumber = long.TryParse(request.loginId, NumberStyles.None, null, out long userId);
        Player? player = isNumber ? world.Find(PlayerKey.UserId, userId) : null;
        if (player == null)
            throw new RequestException(SystemErrorCode.NOT_EXISTS_USER_ID);

        ResponseAccountLogin login = StartSession(world, player);
        return new ResponseDebugUserLogin
        {
            sessionId = login.sessionId, userId = login.userId, stateId = login.stateId, userCode = login.userCode,
        };
    }

    static ResponseAccountLogin StartSession(World world, Player player)
    {
        player.SessionId = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16));
        // Requests from the previous session are no longer accepted, so their saved responses aren't needed any more.
        world.DeleteResponses(player);
        LoginBonuses.RecordLogin(player);

        // Only remove the "new" mark from cards that the player already had at the previous login. The game may have
        // been closed before showing newer cards.
        foreach (CardInfo card in player.State.Cards.Where(card => card.uid <= player.State.LastSeenCardUid))
            card.isNew = 0;
        player.State.LastSeenCardUid = player.State.LastCardUid;

        return new ResponseAccountLogin
        {
            sessionId = player.SessionId, userId = player.UserId, stateId = LoggedIn, userCode = player.UserCode,
        };
    }
}
