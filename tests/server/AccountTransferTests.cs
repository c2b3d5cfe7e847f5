using System.Security.Cryptography;
using net;
using vosk;

namespace Velmira.Tests;

/// <summary>
/// Tests moving an account to a new device. The player creates a code on the old device and enters it on the new one,
/// together with a password.
/// </summary>
public sealed class AccountTransferTests : ServerTests
{
    /// <summary>A password of the maximum length.</summary>
    const string Password = "himitsu12345";

    readonly TestClient newDevice;
    readonly string code;

    public AccountTransferTests()
    {
        newDevice = new TestClient(() => server.Address);
        code = client.Post<ResponseUserRegisterInherit>(new RequestUserRegisterInherit { inheritPassword = Password }).inheritCode;
    }

    public override void Dispose()
    {
        newDevice.Dispose();
        base.Dispose();
    }

    [Fact]
    public void Transferred_account_can_only_be_used_on_the_new_device()
    {
        string oldDevice = client.Uuid, unknownDevice = Guid.NewGuid().ToString();

        ResponseAccountInherit transfer = EnterCode(code);

        Assert.Equal((TransferState.Transferred, client.AccountId), (transfer.state, transfer.accountId));
        Assert.Equal(SystemErrorCode.MISSMATCH_SESSION_ID, client.PostForStatus(new RequestUserProfile()));
        Assert.Equal(SystemErrorCode.INHERITED_USER_ID, LogInFrom(oldDevice));
        Assert.Equal(SystemErrorCode.LOGIN_FAILED, LogInFrom(unknownDevice));
        Assert.Equal(TestClient.Success, LogInFrom(newDevice.Uuid));
    }

    /// <summary>A device that gets no response sends the code again.</summary>
    [Fact]
    public void Code_is_valid_until_the_new_device_logs_in()
    {
        Assert.Equal(TransferState.Transferred, EnterCode(code).state);
        Assert.Equal(TransferState.Transferred, EnterCode(code).state);

        Assert.Equal(TestClient.Success, LogInFrom(newDevice.Uuid));

        Assert.Equal(TransferState.UnknownCode, EnterCode(code).state);
    }

    [Fact]
    public void Code_expires_after_thirty_days()
    {
        Assert.Equal(code, client.GetProfile().inheritCode);

        server.Clock.Now += TimeSpan.FromDays(30);

        Assert.Equal(TransferState.ExpiredCode, EnterCode(code).state);
        Assert.Equal("", client.GetProfile().inheritCode);
    }

    [Fact]
    public void Unknown_code_is_rejected() =>
        Assert.Equal(TransferState.UnknownCode, EnterCode("ABCDEFGHJKLM").state);

    [Fact]
    public void Code_can_be_entered_in_different_ways()
    {
        string pastedWithCaption = "引きつぎコード / Transfer code: " + code;
        string withHyphen = code.Insert(4, "-");
        string inFullWidthLowercase = ToFullWidth(code.ToLowerInvariant());

        Assert.All([pastedWithCaption, withHyphen, inFullWidthLowercase], text => Assert.Equal(TransferState.Transferred, EnterCode(text).state));
    }

    [Fact]
    public void Password_can_be_entered_in_full_width_characters() =>
        Assert.Equal(TransferState.Transferred, EnterCode(code, ToFullWidth(Password)).state);

    [Fact]
    public void Code_expires_after_ten_wrong_passwords()
    {
        for (int attempt = 1; attempt <= 10; attempt++)
            Assert.Equal(TransferState.WrongPassword, EnterCode(code, "wrong").state);

        Assert.Equal(TransferState.ExpiredCode, EnterCode(code, Password).state);
    }

    /// <summary>Older versions of the game didn't convert full-width passwords before hashing them.</summary>
    [Fact]
    public void Full_width_passwords_from_older_versions_still_work()
    {
        const string OldPassword = "１２３４５６", WrongPassword = "１２３４５７";
        server.ChangeState(client, static state => state.Transfer!.PasswordHash =
            Rfc2898DeriveBytes.Pbkdf2(OldPassword, state.Transfer.Salt, iterations: 100_000, HashAlgorithmName.SHA256, outputLength: 32));

        Assert.Equal(TransferState.WrongPassword, EnterCode(code, WrongPassword).state);
        Assert.Equal(TransferState.Transferred, EnterCode(code, OldPassword).state);
    }

    /// <summary>Enters the code and the password on the new device.</summary>
    ResponseAccountInherit EnterCode(string text, string password = Password) => newDevice.Post<ResponseAccountInherit>(
        new RequestAccountInherit { uuid = newDevice.Uuid, inheritCode = text, inheritPassword = password });

    /// <summary>Logs in to the transferred account. Returns the status code of the response.</summary>
    int LogInFrom(string deviceUuid) =>
        newDevice.PostForStatus(new RequestAccountLogin { uuid = deviceUuid, accountId = client.AccountId });

    /// <summary>Converts text to the full-width characters that Japanese input methods produce.</summary>
    static string ToFullWidth(string text) => string.Concat(text.Select(static character => (char)(character - '!' + '！')));
}
