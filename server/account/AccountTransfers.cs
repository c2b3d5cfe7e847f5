using System.Security.Cryptography;
using net;
using vosk;

namespace Velmira.Server;

/// <summary>Moves accounts to other devices, using a transfer code and a password.</summary>
static class AccountTransfers
{
    const int MaxPasswordAttempts = 10;
    const int HashIterations = 100_000;

    /// <summary>How long a transfer code is valid, in seconds.</summary>
    const long CodeLifetimeSeconds = 30 * JapanTime.SecondsPerDay;

    /// <summary>
    /// Characters used in transfer codes. 0, O, 1 and I are left out because they're easily confused.
    /// </summary>
    const string CodeCharacters = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";
    const int CodeLength = 12;

    public static ResponseUserRegisterInherit CreateCode(Player player, RequestUserRegisterInherit request)
    {
        if (request.inheritPassword is not { Length: >= Passwords.MinLength and <= Passwords.MaxLength } password)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        player.InheritCode = RandomNumberGenerator.GetString(CodeCharacters, CodeLength);
        byte[] salt = RandomNumberGenerator.GetBytes(16);
        player.State.Transfer = new Transfer
        {
            Salt = salt, PasswordHash = Hash(Passwords.ToHalfWidth(password), salt), ExpireTime = player.World.Now + CodeLifetimeSeconds,
        };
        player.CountForMissions(MissionCondition.TransferCodeMade);

        return new ResponseUserRegisterInherit
        {
            inheritCode = player.InheritCode, expireTime = player.State.Transfer.ExpireTime, missions = Missions.GetChanged(player),
        };
    }

    public static ResponseAccountInherit TransferAccount(World world, RequestAccountInherit request)
    {
        if (!Guid.TryParseExact(request.uuid, "D", out _))
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        Player? player = world.Find(PlayerKey.InheritCode, ExtractCode(request.inheritCode ?? ""));
        if (player?.State.Transfer is not { } transfer)
            return new ResponseAccountInherit { state = TransferState.UnknownCode };
        if (!IsValid(transfer, world))
            return new ResponseAccountInherit { state = TransferState.ExpiredCode };
        if (!IsCorrectPassword(request.inheritPassword ?? "", transfer))
        {
            transfer.WrongPasswords++;
            return new ResponseAccountInherit { state = TransferState.WrongPassword };
        }

        if (player.Uuid != request.uuid)
            MoveToDevice(world, player, request.uuid);
        transfer.Used = true;

        return new ResponseAccountInherit { state = TransferState.Transferred, accountId = player.UserId, userId = player.UserId };
    }

    /// <summary>Returns the player's transfer code, or "" if the player has no valid code.</summary>
    public static string GetCode(Player player) =>
        player.State.Transfer is { } transfer && IsValid(transfer, player.World) ? player.InheritCode ?? "" : "";

    /// <summary>
    /// Deletes a used transfer code. Called only when the new device logs in, because until then the device may have to
    /// repeat the transfer request with the same code.
    /// </summary>
    public static void DeleteUsedCode(Player player)
    {
        if (player.State.Transfer is not { Used: true })
            return;
        player.State.Transfer = null;
        player.InheritCode = null;
    }

    /// <summary>Extracts the code from pasted text, which may contain spaces and a caption before the code.</summary>
    static string ExtractCode(string text) =>
        string.Concat(Passwords.ToHalfWidth(text).Select(char.ToUpperInvariant).Where(CodeCharacters.Contains).TakeLast(CodeLength));

    static bool IsValid(Transfer transfer, World world) => world.Now < transfer.ExpireTime && transfer.WrongPasswords < MaxPasswordAttempts;

    static void MoveToDevice(World world, Player player, string uuid)
    {
        if (world.Find(PlayerKey.Uuid, uuid) != null)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        player.State.FormerUuids.Add(player.Uuid);
        player.Uuid = uuid;
        player.SessionId = null;
    }

    static bool IsCorrectPassword(string typedPassword, Transfer transfer)
    {
        string password = Passwords.ToHalfWidth(typedPassword);
        if (MatchesHash(password, transfer))
            return true;
        // Older versions of the game didn't convert full-width passwords before hashing them.
        return typedPassword != password && MatchesHash(typedPassword, transfer);
    }

    static bool MatchesHash(string password, Transfer transfer) =>
        CryptographicOperations.FixedTimeEquals(Hash(password, transfer.Salt), transfer.PasswordHash);

    static byte[] Hash(string password, byte[] salt) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, HashIterations, HashAlgorithmName.SHA256, 32);
}
