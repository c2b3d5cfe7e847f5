using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostAnswerTests
{
    const string Friend = "PlayerList/Players/Player/Buttons/";

    [Fact]
    public void Friends() => Walk(new()
    {
        ["friend/get_list"] = () => Lose(() => OpenFriends(FriendMain.ExecModeT.Goodbye)),
        ["friend/like"] = () =>
        {
            OpenFriends(FriendMain.ExecModeT.Hello);
            Lose(() => world.Tap("HelloList/Players/Player/Buttons/Hello"));
            world.Tap("HelloButtons/Forward");
            world.Answer("Yes");
            world.Answer("Ok");
            world.See("FriendWelcome");
        },
        ["friend/disolve"] = () => Act(FriendMain.ExecModeT.Goodbye, "Goodbye", "Yes"),
        ["friend/cancel"] = () => Act(FriendMain.ExecModeT.Petition, "Petition", "Yes"),
        ["friend/reject"] = () => Act(FriendMain.ExecModeT.Request, "Request", "No"),
        ["friend/accept"] = () => Act(FriendMain.ExecModeT.Request, "Request", "Yes", follows: true),
        ["friend/search"] = () =>
        {
            Open("FriendSearch");
            world.Fill("Search/Code", "123456789");
            Lose(() => world.Tap("Search/Go"));
            world.See("FriendSelect");
            world.Answer("Ok");
        },
        ["friend/request"] = () =>
        {
            Open("FriendWelcome");
            world.Tap(Friend + "Welcome");
            Host.Until(static () => StartWorld.CanTap("Buttons/Yes"));
            Lose(() => world.Answer("Yes"));
            world.Answer("Ok");
        },
    });

    void OpenFriends(FriendMain.ExecModeT list)
    {
        FriendMain.ExecMode = list;
        Open("FriendSelect");
    }

    void Act(FriendMain.ExecModeT list, string button, string answer, bool follows = false)
    {
        OpenFriends(list);
        world.Tap(Friend + button);
        Lose(() => world.Answer(answer), follows);
        world.Answer("Ok");
    }
}
