namespace Velmira.Server;

/// <summary>A transfer code that the player has created to move the account to another device.</summary>
sealed class Transfer
{
    public byte[] Salt { get; set; } = [];
    public byte[] PasswordHash { get; set; } = [];
    public long ExpireTime { get; set; }
    public int WrongPasswords { get; set; }

    /// <summary>
    /// Whether another device has taken over the account. The transfer is deleted when that device logs in.
    /// </summary>
    public bool Used { get; set; }
}
