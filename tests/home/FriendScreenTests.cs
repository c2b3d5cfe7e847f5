using net;

namespace Velmira.Tests.Home;

public class FriendScreenTests
{
    const string PlayerButtons = "PlayerList/Players/Player/Buttons/";

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_can_find_add_greet_and_remove_a_friend(bool areResponsesLost)
    {
        using var game = new HomeGame();
        using var other = new TestClient(() => game.Proxy.Address);
        string name = "[-]{1}{0}";
        var (id, code) = CreatePlayer(other, name);

        // Find the other player and send a friend request.
        OpenMenu(game);
        game.Tap("BannerGrid/Search");
        game.WaitForScene("FriendSearch");
        game.Fill("Search/Code", code);
        RunWithLostResponse("friend/search", () => game.Tap("Search/Go"));
        game.WaitForScene("FriendSelect");
        Assert.Equal(name, game.Host.Text("PlayerList/Players/Player/Name"));
        game.Tap(PlayerButtons + "SearchResult");
        RunWithLostResponse("friend/request", () => Assert.StartsWith(name + "さんに", game.AnswerDialog("Yes")));
        game.AnswerDialog("Ok");
        game.WaitForScene("FriendMenu");
        game.Tap("BannerGrid/Sent");
        game.WaitForScene("FriendSelect");
        Assert.Equal(FriendMain.ExecModeT.Petition, FriendMain.ExecMode);
        game.Tap("BackButton");
        game.WaitForScene("FriendMenu");

        // Let the other player accept the request, then greet them.
        other.Post<ResponseFriendAccept>(new RequestFriendAccept { targetUserId = game.Player.AccountId });
        FriendMain.ExecMode = FriendMain.ExecModeT.Hello;
        game.Open("FriendSelect");
        RunWithLostResponse("friend/like", () => game.Tap("HelloList/Players/Player/Buttons/Hello"));
        game.Host.RunUntil(() => FriendData.FriendList.Single(friend => friend.userId == id).likePoint == 10);
        Assert.Equal(10, game.ServerState.Friends[id].LikePoint);

        // Remove the only friend.
        NullScene.MoveSceneBack(1);
        game.WaitForScene("FriendMenu");
        game.Tap("BannerGrid/Friends");
        game.WaitForScene("FriendSelect");
        Assert.Equal($"1/{HomeGame.User.FriendMax}", game.Host.Text("GoodbyListCnt"));
        game.Tap(PlayerButtons + "Goodbye");
        RunWithLostResponse("friend/disolve", () => game.AnswerDialog("Yes"));
        Assert.StartsWith(name, game.AnswerDialog("Ok"));
        Assert.Contains("フレンドはまだいません", game.AnswerDialog("Ok"));
        game.WaitForScene("FriendMenu");
        Assert.Equal(FriendState.None, game.ServerState.Friends[id].State);

        void RunWithLostResponse(string path, Action sendRequest)
        {
            if (!areResponsesLost)
            {
                sendRequest();
                return;
            }

            game.Proxy.Fault = new(path, ReachesServer: true);
            sendRequest();
            game.Host.RunUntil(() => HomeGame.CanTap("Buttons/Retry"));
            game.Proxy.Fault = null;
            game.AnswerDialog("Retry");
        }
    }

    [Fact]
    public void Friend_requests_can_be_accepted_rejected_or_kept()
    {
        using var game = new HomeGame();
        game.Tap("MenuRoot/FriendRequest");
        game.WaitForScene("FriendSelect");
        var senderIds = SceneObject.Find<FriendData>().RequestList.Select(entry => entry.Friend.userId).ToArray();
        Assert.True(senderIds.Length >= 3);
        var players = game.Host.Get("PlayerList/Players");

        // Keep the first request for now, then accept it.
        game.Tap(PlayerButtons + "Request");
        game.AnswerDialog("Cancel");
        Assert.Equal(senderIds.Length, CountRequests());
        game.Tap(PlayerButtons + "Request");
        game.AnswerDialog("Yes");
        game.AnswerDialog("Ok");

        // Reject the second request.
        TapRequest(1);
        game.AnswerDialog("No");
        game.AnswerDialog("Ok");
        game.Host.RunFrames(2);
        Assert.Equal(senderIds.Length - 2, CountRequests());
        Assert.Equal(senderIds.Length - 2, HomeGame.User.FriendReceiveCount);

        // Pretend that the third request has already been handled on another device.
        game.Proxy.Fault = new("friend/accept", $$"""{"statusCode":{{vosk.SystemErrorCode.FRIEND_STATUS_ERROR}}}""");
        TapRequest(2);
        game.AnswerDialog("Yes");
        Assert.Contains("できませんでした", game.AnswerDialog("Ok"));
        game.Host.RunFrames(10);
        Assert.Equal(senderIds.Length - 2, CountRequests());
        Assert.True(HomeGame.CanTap("BackButton"));
        Assert.Equal(
            [FriendState.Friends, FriendState.None, FriendState.Received],
            senderIds.Take(3).Select(id => game.ServerState.Friends[id].State));

        int CountRequests() => players.Children.Count(row => row.Active);

        void TapRequest(int index)
        {
            var button = players.Child(index).FindChild("Buttons/Request");
            game.Host.RunUntil(() => TouchMap.FindTouchPoint(button, out _) != null);
            game.Host.Tap(button);
        }
    }

    [Fact]
    public void Full_friend_list_prevents_new_requests()
    {
        using var game = new HomeGame();
        game.ChangeServerState(static state =>
        {
            for (int id = 40; id < 40 + HomeGame.User.FriendMax; id++)
                state.Friends[id] = new() { State = FriendState.Friends };
        });
        game.Open("FriendWelcome");
        game.Tap(PlayerButtons + "Welcome");
        Assert.Contains("いっぱい", game.AnswerDialog("Ok"));
        Assert.DoesNotContain("friend/request", game.Proxy.RequestedPaths);
        game.Tap("ForwardButton");
        game.AnswerDialog("No");
        game.Tap("ForwardButton");
        game.AnswerDialog("Yes");
        game.WaitForScene("News");
        Assert.True(NewsMain.FromTitle);
    }

    [Fact]
    public void All_friends_are_greeted_with_one_tap()
    {
        using var game = new HomeGame(state =>
        {
            for (int id = 40; id < 47; id++)
                state.Friends[id] = new() { State = FriendState.Friends };
        });
        FriendMain.ExecMode = FriendMain.ExecModeT.Hello;
        game.Open("FriendSelect");
        game.Tap("HelloList/Players/Player/Buttons/Hello");
        game.Host.RunUntil(() => SceneObject.Find<FriendData>().HelloList[0].Friend.likePoint == 10);
        game.Tap("HelloButtons/All");
        game.Host.RunFrames(60);
        game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        // The tap speeds up the six remaining greetings. Without it, they would take twice as long.
        game.Host.RunUntil(() => !game.Host.Get("HelloButtons/All").Active && HomeGame.CanTap("HelloButtons/Forward"), 150);
        Assert.Equal(7, game.Proxy.RequestedPaths.Count(path => path == "friend/like"));
        Assert.All(Enumerable.Range(40, 7), id => Assert.Equal(10, game.ServerState.Friends[id].LikePoint));

        var list = SceneObject.Find<FriendHello>();
        float lastRow = list.BannerGrid.Self.Children[^1].WorldPosition.Y;
        float bottom = list.ViewCamera.ToWorld(new(0, list.ViewCamera.Area.Y)).Y;
        float distance = lastRow - bottom;
        float halfRow = list.BannerGrid.CellHeight / 2;
        Assert.True(distance <= halfRow + 1, $"The list has scrolled too far: its last row is {distance} above the bottom.");

        game.Tap("HelloButtons/Forward");
        game.AnswerDialog("Yes");
        Assert.Contains("ミッション", game.AnswerDialog("Ok"));
        game.WaitForScene("FriendWelcome");
    }

    [Fact]
    public void Search_explains_why_no_request_can_be_sent()
    {
        using var game = new HomeGame();
        OpenMenu(game);
        string ownCode = HomeGame.User.Profile.userCode;
        foreach (var (typedCode, shownCode, message) in new[]
        {
            ("987654321", "987654321", "見つかりませんでした"), (ownCode, ownCode, "見つかりませんでした"),
            ("１１０００００１１", "110000011", "しんせいがとどいています"),
        })
        {
            game.Tap("BannerGrid/Search");
            game.WaitForScene("FriendSearch");
            game.Fill("Search/Code", typedCode);
            game.Tap("Search/Go");
            string text = game.AnswerDialog("Ok");
            Assert.Contains(message, text);
            Assert.Contains(shownCode, text);
            game.WaitForScene("FriendSearch");
            game.Tap("BackButton");
            game.WaitForScene("FriendMenu");
        }
    }

    [Theory]
    [InlineData(0, 0, "30分前")]
    [InlineData(0, 30, "30分前")]
    [InlineData(0, 31, "1時間前")]
    [InlineData(5, 10, "5時間前")]
    [InlineData(72, 0, "3日前")]
    [InlineData(4800, 0, "99日前")]
    public void Last_login_is_shown_in_its_largest_unit(int hours, int minutes, string text) =>
        Assert.Equal(text, FriendRow.FormatTimeAgo(new TimeSpan(hours, minutes, 0)));

    [Theory]
    [InlineData(0, '0', "であい", 0)]
    [InlineData(150, '1', "ともだち", 80)]
    [InlineData(205, '1', "ともだち", 160)]
    [InlineData(250, '2', "なかよし", 160)]
    [InlineData(600, '2', "なかよし", 160)]
    public void Friendship_levels_support_gaps_in_the_master_data(int points, char iconNumber, string level, int barWidth)
    {
        using var host = new TestHost("FriendSelect");
        host.RunFrames(60);
        var list = SceneObject.Find<FriendHello>();
        SceneObject.Find<FriendData>().FriendlyRank =
        [
            new() { min_point = 1, max_point = 99, name = "であい" }, new() { min_point = 100, max_point = 199, name = "ともだち" },
            new() { min_point = 250, max_point = 250, name = "なかよし" },
        ];
        list.ModifyLikePoint(0, points);
        var row = host.Get("HelloList/Players/Player").Get<FriendRow>();
        Assert.Equal(iconNumber, row.Mark.SpriteName[^1]);
        Assert.Equal(level, row.Level.Text);
        Assert.Equal(barWidth, row.Bar.Width);
    }

    static void OpenMenu(HomeGame game)
    {
        game.Tap("MenuRoot/Menu");
        game.WaitForScene("Menu");
        game.Tap("Menues/Friend");
        game.WaitForScene("FriendMenu");
    }

    static (long Id, string Code) CreatePlayer(TestClient other, string name)
    {
        other.CreateAccount(name);
        other.LogIn();
        other.Post<ResponseUserModifyStep>(new RequestUserModifyStep { initCardSetId = "tutorial_card_set_1" });
        return (other.AccountId, other.GetProfile().profile.userCode);
    }
}
