namespace net;

/// <summary>Values of <see cref="ResponseAccountInherit.state"/>.</summary>
public static class TransferState
{
    public const int Transferred = 1, UnknownCode = 2, ExpiredCode = 3, WrongPassword = 4;
}
