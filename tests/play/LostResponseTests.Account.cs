using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    const string Password = "himitsu";

    /// <summary>Each entry starts at the home screen, sends its request and then closes all messages.</summary>
    [Fact]
    public void Account_requests_succeed_despite_connection_errors() => TestRequests(new()
    {
        ["user/home"] = () =>
        {
            // The home screen requests its data again after five minutes.
            SendDespiteErrors(static () => UserPrefs.Instance.WebAPIUserHomeCallAfterTime = (5 * 60) + 1);
            Host.RunUntil(static () => UserPrefs.Instance.UserHomeCallbackOk);
        },
        ["user/modify_name"] = () =>
        {
            Open("UserInfo");
            game.Tap("NameChange");
            game.Fill("Dialog/InputName", "ほのか");
            SendDespiteErrors(() => game.Tap("Dialog/Ok"));
        },
        ["user/sns_recover_stamina"] = () =>
        {
            // Players get stamina for sharing the game, for example by mail.
            Open("UserInfo");
            game.Tap("SNS");
            SendDespiteErrors(() => game.Tap("SNSRoot/Mail"));
        },
        ["user/register_inherit"] = () =>
        {
            Open("TakeOver");
            game.Fill("Pass1", Password);
            game.Fill("pass2", Password);
            game.Tap("Register");
            SendDespiteErrors(() => game.Tap("Buttons/Ok"));
            Host.RunUntil(static () => StartupGame.CanTap("Copy"));
        },
    });
}
