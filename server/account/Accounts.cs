using System.Globalization;
using System.Security.Cryptography;
using net;
using vosk;

namespace Velmira.Server;

/// <summary>Accounts: a device holds one by the uuid it made and the account's number.</summary>
static class Accounts
{
    const int Done = 1, NameRefused = 2;

    public static ResponseAccountCreate Create(World world, RequestAccountCreate request)
    {
        if (!Guid.TryParseExact(request.uuid, "D", out _))
            throw new Refusal(SystemErrorCode.REQUEST_PARAMETER);
        if (PlayerName.Accept(request.name) is not { } name)
            return new ResponseAccountCreate { state = NameRefused };
        // The same uuid again: the answer to the first request was lost.
        Player player = world.Find(PlayerKey.Uuid, request.uuid) ?? world.Add(request.uuid, name);
        player.Profile.name = name;
        return new ResponseAccountCreate { state = Done, accountId = player.UserId, userId = player.UserId };
    }

    public static ResponseAccountLogin Login(World world, RequestAccountLogin request)
    {
        Player player = world.Find(PlayerKey.UserId, request.accountId) ?? throw new Refusal(SystemErrorCode.NOT_EXISTS_USER_ID);
        if (player.Uuid != request.uuid)
            throw new Refusal(player.State.FormerUuids.Contains(request.uuid) ? SystemErrorCode.INHERITED_USER_ID : SystemErrorCode.LOGIN_FAILED);
        Transfers.EndUsed(player);
        return Enter(world, player);
    }

    /// <summary>Login by number alone, for developers.</summary>
    public static ResponseDebugUserLogin LoginAsDeveloper(World world, RequestDebugUserLogin request)
    {
        if (!world.Developer)
            throw new Refusal(SystemErrorCode.PERMISSION_DENY);
        if (!long.TryParse(request.loginId, NumberStyles.None, null, out long userId)
            || world.Find(PlayerKey.UserId, userId) is not { } player)
            throw new Refusal(SystemErrorCode.NOT_EXISTS_USER_ID);
        ResponseAccountLogin login = Enter(world, player);
        return new ResponseDebugUserLogin
        {
            sessionId = login.sessionId, userId = login.userId, stateId = login.stateId, userCode = login.userCode,
        };
    }

    static ResponseAccountLogin Enter(World world, Player player)
    {
        player.Session = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16));
        // The client may count its requests from an old number again.
        world.ForgetAnswers(player);
        LoginBonuses.Enter(player);
        // A card may have come when the game was closed before it could show it: its mark lasts for a whole visit.
        foreach (CardInfo card in player.State.Cards.Where(card => card.uid <= player.State.LastSeenCardUid))
            card.isNew = 0;
        player.State.LastSeenCardUid = player.State.LastCardUid;
        return new ResponseAccountLogin
        {
            sessionId = player.Session, userId = player.UserId, stateId = Done, userCode = player.UserCode,
        };
    }
}
