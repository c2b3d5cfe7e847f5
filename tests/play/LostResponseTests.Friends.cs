using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    /// <summary>The buttons of the first player in the list.</summary>
    const string PlayerButtons = "PlayerList/Players/Player/Buttons/";

    /// <summary>Each entry starts at the home screen, sends its request and then closes all messages.</summary>
    [Fact]
    public void Friend_requests_succeed_despite_connection_errors() => TestRequests(new()
    {
        ["friend/get_list"] = () => SendDespiteErrors(() => OpenFriends(FriendMain.ExecModeT.Goodbye)),
        ["friend/like"] = () =>
        {
            OpenFriends(FriendMain.ExecModeT.Hello);
            SendDespiteErrors(() => game.Tap("HelloList/Players/Player/Buttons/Hello"));
            game.Tap("HelloButtons/Forward");
            game.AnswerDialog("Yes");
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
            SendDespiteErrors(() => game.Tap("Search/Go"));
            game.WaitForScene("FriendSelect");
            game.AnswerDialog("Ok");
        },
        ["friend/request"] = () =>
        {
            Open("FriendWelcome");
            game.Tap(PlayerButtons + "Welcome");
            Host.RunUntil(static () => StartupGame.CanTap("Buttons/Yes"));
            SendDespiteErrors(() => game.AnswerDialog("Yes"));
            game.AnswerDialog("Ok");
        },
    });

    void OpenFriends(FriendMain.ExecModeT mode)
    {
        FriendMain.ExecMode = mode;
        Open("FriendSelect");
    }

    /// <param name="button">A button of the first player in the list. It opens a dialog.</param>
    /// <param name="dialogButton">The button that sends the request.</param>
    void TapFriendButton(FriendMain.ExecModeT mode, string button, string dialogButton, bool hasOtherRequests = false)
    {
        OpenFriends(mode);
        game.Tap(PlayerButtons + button);
        SendDespiteErrors(() => game.AnswerDialog(dialogButton), hasOtherRequests);
        game.AnswerDialog("Ok");
    }
}
