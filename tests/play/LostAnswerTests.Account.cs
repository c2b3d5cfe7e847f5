using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostAnswerTests
{
    [Fact]
    public void Account() => Walk(new()
    {
        ["user/home"] = () =>
        {
            Lose(static () => UserPrefs.Instance.WebAPIUserHomeCallAfterTime = 301);
            Host.Until(static () => UserPrefs.Instance.UserHomeCallbackOk);
        },
        ["user/modify_name"] = () =>
        {
            Open("UserInfo");
            world.Tap("NameChange");
            world.Fill("Dialog/InputName", "ほのか");
            Lose(() => world.Tap("Dialog/Ok"));
        },
        ["user/sns_recover_stamina"] = () =>
        {
            Open("UserInfo");
            world.Tap("SNS");
            Lose(() => world.Tap("SNSRoot/Mail"));
        },
        ["user/register_inherit"] = () =>
        {
            Open("TakeOver");
            world.Fill("Pass1", "himitsu");
            world.Fill("pass2", "himitsu");
            world.Tap("Register");
            Lose(() => world.Tap("Buttons/Ok"));
            Host.Until(static () => StartWorld.CanTap("Copy"));
        },
    });
}
