using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    [Fact]
    public void Account_requests_survive_lost_responses() => TestRequests(new()
    {
        ["user/home"] = () =>
        {
            LoseResponses(static () => UserPrefs.Instance.WebAPIUserHomeCallAfterTime = 301);
            Host.RunUntil(static () => UserPrefs.Instance.UserHomeCallbackOk);
        },
        ["user/modify_name"] = () =>
        {
            Open("UserInfo");
            game.Tap("NameChange");
            game.Fill("Dialog/InputName", "ほのか");
            LoseResponses(() => game.Tap("Dialog/Ok"));
        },
        ["user/sns_recover_stamina"] = () =>
        {
            Open("UserInfo");
            game.Tap("SNS");
            LoseResponses(() => game.Tap("SNSRoot/Mail"));
        },
        ["user/register_inherit"] = () =>
        {
            Open("TakeOver");
            game.Fill("Pass1", "himitsu");
            game.Fill("pass2", "himitsu");
            game.Tap("Register");
            LoseResponses(() => game.Tap("Buttons/Ok"));
            Host.RunUntil(static () => StartupGame.CanTap("Copy"));
        },
    });
}
