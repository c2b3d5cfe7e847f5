namespace Velmira.Server;

/// <summary>The right to take an account to another device.</summary>
sealed class Transfer
{
    public byte[] Salt { get; set; } = [];
    public byte[] PasswordHash { get; set; } = [];
    public long ExpireTime { get; set; }
    public int WrongPasswords { get; set; }

    /// <summary>The account was taken over; the code ends with the first login there.</summary>
    public bool Used { get; set; }
}
