using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    const string Friend = "PlayerList/Players/Player/Buttons/";

    [Fact]
    public void Friend_requests_survive_lost_responses() => TestRequests(new()
    {
        ["friend/get_list"] = () => LoseResponses(() => OpenFriends(FriendMain.ExecModeT.Goodbye)),
        ["friend/like"] = () =>
        {
            OpenFriends(FriendMain.ExecModeT.Hello);
            LoseResponses(() => game.Tap("HelloList/Players/Player/Buttons/Hello"));
            game.Tap("HelloButtons/Forward");
            game.AnswerDialog("Yes");
            game.AnswerDialog("Ok");
            game.WaitForScene("FriendWelcome");
        },
        ["friend/disolve"] = () => TapFriendButton(FriendMain.ExecModeT.Goodbye, "Goodbye", "Yes"),
        ["friend/cancel"] = () => TapFriendButton(FriendMain.ExecModeT.Petition, "Petition", "Yes"),
        ["friend/reject"] = () => TapFriendButton(FriendMain.ExecModeT.Request, "Request", "No"),
        ["friend/accept"] = () => TapFriendButton(FriendMain.ExecModeT.Request, "Request", "Yes", hasOtherRequests: true),
        ["friend/search"] = () =>
        {
            Open("FriendSearch");
            game.Fill("Search/Code", "123456789");
            LoseResponses(() => game.Tap("Search/Go"));
            game.WaitForScene("FriendSelect");
            game.AnswerDialog("Ok");
        },
        ["friend/request"] = () =>
        {
            Open("FriendWelcome");
            game.Tap(Friend + "Welcome");
            Host.RunUntil(static () => StartupGame.CanTap("Buttons/Yes"));
            LoseResponses(() => game.AnswerDialog("Yes"));
            game.AnswerDialog("Ok");
        },
    });

    void OpenFriends(FriendMain.ExecModeT mode)
    {
        FriendMain.ExecMode = mode;
        Open("FriendSelect");
    }

    void TapFriendButton(FriendMain.ExecModeT mode, string button, string dialogButton, bool hasOtherRequests = false)
    {
        OpenFriends(mode);
        game.Tap(Friend + button);
        LoseResponses(() => game.AnswerDialog(dialogButton), hasOtherRequests);
        game.AnswerDialog("Ok");
    }
}
