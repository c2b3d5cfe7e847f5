using net;
using Velmira.Server;

namespace Velmira.Tests.Home;

public class FriendScreenTests
{
    const string PlayerButtons = "PlayerList/Players/Player/Buttons/";

    /// <summary>This name looks like a color tag and placeholders, but must be shown as it is.</summary>
    const string FriendName = "[-]{1}{0}";

    const int PointsPerGreeting = 10;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Search_finds_a_player_by_code(bool isResponseLost)
    {
        using var game = new HomeGame();
        using var other = TestClient.CreateNewPlayer(game.Server, FriendName);
        string code = other.GetProfile().profile.userCode;
        OpenSearch(game);
        game.Fill("Search/Code", code);

        SendRequest(game, "friend/search", isResponseLost, () => game.Tap("Search/Go"));
        game.WaitForScene("FriendSelect");

        Assert.Equal(FriendName, game.Host.Text("PlayerList/Players/Player/Name"));
    }

    [Fact]
    public void Search_accepts_full_width_digits()
    {
        using var game = new HomeGame();
        using var other = TestClient.CreateNewPlayer(game.Server, FriendName);
        string code = other.GetProfile().profile.userCode;
        string fullWidthCode = string.Concat(code.Select(static digit => (char)(digit - '0' + '０')));
        OpenSearch(game);

        game.Fill("Search/Code", fullWidthCode);
        game.Tap("Search/Go");
        game.WaitForScene("FriendSelect");

        Assert.Equal(FriendName, game.Host.Text("PlayerList/Players/Player/Name"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Found_player_receives_a_friend_request(bool isResponseLost)
    {
        using var game = new HomeGame();
        using var other = TestClient.CreateNewPlayer(game.Server, FriendName);
        string code = other.GetProfile().profile.userCode;
        OpenSearch(game);
        game.Fill("Search/Code", code);
        game.Tap("Search/Go");
        game.WaitForScene("FriendSelect");

        game.Tap(PlayerButtons + "SearchResult");
        game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
        Assert.Equal(GetDialogText(MessageId.ConfirmFriendRequest), CommonDialog.Instance.Body.Text);
        SendRequest(game, "friend/request", isResponseLost, () => game.AnswerDialog("Yes"));
        game.AnswerDialog("Ok");
        game.WaitForScene("FriendMenu");

        // The other player can only accept a request that has arrived.
        other.Post<ResponseFriendAccept>(new RequestFriendAccept { targetUserId = game.Player.AccountId });
        Assert.Equal(FriendState.Friends, game.ServerState.Friends[other.AccountId].State);
    }

    [Fact]
    public void Sent_friend_requests_have_their_own_list()
    {
        const FriendMain.ExecModeT SentRequests = FriendMain.ExecModeT.Petition;
        using var game = new HomeGame();
        using var other = TestClient.CreateNewPlayer(game.Server, FriendName);
        SetFriendState(game, other, FriendState.Sent);
        OpenMenu(game);

        game.Tap("BannerGrid/Sent");
        game.WaitForScene("FriendSelect");

        Assert.Equal(SentRequests, FriendMain.ExecMode);
        Assert.Equal(FriendName, game.Host.Text("PlayerList/Players/Player/Name"));
        game.Tap("BackButton");
        game.WaitForScene("FriendMenu");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Greeting_a_friend_gives_points_once(bool isResponseLost)
    {
        using var game = new HomeGame();
        using var other = TestClient.CreateNewPlayer(game.Server, FriendName);
        SetFriendState(game, other, FriendState.Friends);
        OpenGreetings(game);

        SendRequest(game, "friend/like", isResponseLost, () => game.Tap("HelloList/Players/Player/Buttons/Hello"));

        game.Host.RunUntil(() => FriendData.FriendList.Single(friend => friend.userId == other.AccountId).likePoint == PointsPerGreeting);
        Assert.Equal(PointsPerGreeting, game.ServerState.Friends[other.AccountId].LikePoint);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Removing_the_last_friend_returns_to_the_menu(bool isResponseLost)
    {
        using var game = new HomeGame();
        using var other = TestClient.CreateNewPlayer(game.Server, FriendName);
        SetFriendState(game, other, FriendState.Friends);
        OpenMenu(game);
        game.Tap("BannerGrid/Friends");
        game.WaitForScene("FriendSelect");
        Assert.Equal($"1/{HomeGame.User.FriendMax}", game.Host.Text("GoodbyListCnt"));

        game.Tap(PlayerButtons + "Goodbye");
        SendRequest(game, "friend/disolve", isResponseLost, () => game.AnswerDialog("Yes"));
        string confirmation = game.AnswerDialog("Ok");
        string emptyListNotice = game.AnswerDialog("Ok");
        game.WaitForScene("FriendMenu");

        Assert.Equal(GetDialogText(MessageId.FriendRemoved), confirmation);
        Assert.Equal(GetDialogText(MessageId.NoFriends), emptyListNotice);
        Assert.Equal(FriendState.None, game.ServerState.Friends[other.AccountId].State);
    }

    [Theory]
    [InlineData(0, "Yes", FriendState.Friends)]
    [InlineData(1, "No", FriendState.None)]
    public void Answered_friend_request_disappears(int row, string answer, FriendState expectedState)
    {
        using var game = new HomeGame();
        long[] senderIds = OpenReceivedRequests(game);
        var button = game.Host.Get("PlayerList/Players").Child(row).FindChild("Buttons/Request");

        game.Host.RunUntil(() => TouchMap.FindTouchPoint(button, out _) != null);
        game.Host.Tap(button);
        game.AnswerDialog(answer);
        game.AnswerDialog("Ok");
        game.Host.RunFrames(2);

        Assert.Equal(expectedState, game.ServerState.Friends[senderIds[row]].State);
        Assert.Equal(senderIds.Length - 1, CountShownRequests(game));
        Assert.Equal(senderIds.Length - 1, HomeGame.User.FriendReceiveCount);
    }

    [Fact]
    public void Friend_request_can_be_kept_for_later()
    {
        using var game = new HomeGame();
        long[] senderIds = OpenReceivedRequests(game);

        game.Tap(PlayerButtons + "Request");
        game.AnswerDialog("Cancel");
        Assert.Equal(senderIds.Length, CountShownRequests(game));

        game.Tap(PlayerButtons + "Request");
        game.AnswerDialog("Yes");
        game.AnswerDialog("Ok");
        Assert.Equal(FriendState.Friends, game.ServerState.Friends[senderIds[0]].State);
    }

    [Fact]
    public void Friend_request_that_was_handled_on_another_device_shows_an_error()
    {
        using var game = new HomeGame();
        long[] senderIds = OpenReceivedRequests(game);
        game.Proxy.Fault = new("friend/accept", $$"""{"statusCode":{{vosk.SystemErrorCode.FRIEND_STATUS_ERROR}}}""");

        game.Tap(PlayerButtons + "Request");
        game.AnswerDialog("Yes");
        string error = game.AnswerDialog("Ok");
        game.Host.RunFrames(10);

        Assert.Contains(WebMasterData.Instance.GetMessage(MessageId.FriendStatusChanged), error);
        // Only a successful answer removes the request from the list.
        Assert.Equal(senderIds.Length, CountShownRequests(game));
        Assert.True(HomeGame.CanTap("BackButton"));
    }

    [Fact]
    public void Full_friend_list_prevents_new_requests()
    {
        using var game = new HomeGame();
        game.ChangeServerState(static state => AddBots(state, HomeGame.User.FriendMax));
        game.Open("FriendWelcome");

        game.Tap(PlayerButtons + "Welcome");
        string message = game.AnswerDialog("Ok");

        Assert.Equal(GetDialogText(MessageId.FriendListFull), message);
        Assert.DoesNotContain("friend/request", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Leaving_the_suggested_friends_asks_first_and_opens_the_news()
    {
        using var game = new HomeGame();
        game.Open("FriendWelcome");

        game.Tap("ForwardButton");
        game.AnswerDialog("No");
        Assert.Equal("FriendWelcome", Scenes.Active);

        game.Tap("ForwardButton");
        game.AnswerDialog("Yes");
        game.WaitForScene("News");
        // Closing the news then opens the missions, as after a login.
        Assert.True(NewsMain.FromTitle);
    }

    [Fact]
    public void All_remaining_friends_are_greeted_with_one_tap()
    {
        const int FriendCount = 7;
        using var game = new HomeGame(static state => AddBots(state, FriendCount));
        OpenGreetings(game);
        game.Tap("HelloList/Players/Player/Buttons/Hello");
        game.Host.RunUntil(() => SceneObject.Find<FriendData>().HelloList[0].Friend.likePoint == PointsPerGreeting);

        game.Tap("HelloButtons/All");
        WaitForLastGreeting(game);

        Assert.Equal(FriendCount, game.Proxy.RequestedPaths.Count(static path => path == "friend/like"));
        var friends = game.ServerState.Friends.Values.Where(static friend => friend.State == FriendState.Friends);
        Assert.Equal(Enumerable.Repeat(PointsPerGreeting, FriendCount), friends.Select(static friend => friend.LikePoint));
    }

    [Fact]
    public void Leaving_the_greetings_announces_cleared_missions_and_opens_the_suggested_friends()
    {
        using var game = new HomeGame(static state => AddBots(state, count: 7));
        OpenGreetings(game);
        // Greeting friends clears missions.
        game.Tap("HelloButtons/All");
        WaitForLastGreeting(game);

        game.Tap("HelloButtons/Forward");
        game.AnswerDialog("Yes");
        string message = game.AnswerDialog("Ok");

        Assert.Equal(GetDialogText(MessageId.MissionCleared), message);
        game.WaitForScene("FriendWelcome");
    }

    [Fact]
    public void Tap_speeds_up_the_greetings()
    {
        double normalTime = MeasureGreetings(isTapping: false);
        double shortTime = MeasureGreetings(isTapping: true);

        Assert.True(shortTime < 0.6f * normalTime, $"The greetings took {shortTime} seconds with a tap and {normalTime} without.");

        // Returns the time in seconds.
        static double MeasureGreetings(bool isTapping)
        {
            using var game = new HomeGame(static state => AddBots(state, count: 7));
            OpenGreetings(game);
            game.Tap("HelloButtons/All");
            double startTime = Clock.Real;

            game.Host.RunFrames(60);
            if (isTapping)
                game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
            WaitForLastGreeting(game);
            return Clock.Real - startTime;
        }
    }

    [Fact]
    public void Greeting_list_scrolls_only_to_its_end()
    {
        using var game = new HomeGame(static state => AddBots(state, count: 7));
        OpenGreetings(game);

        game.Tap("HelloButtons/All");
        WaitForLastGreeting(game);

        var list = SceneObject.Find<FriendHello>();
        float lastRowBottom = list.BannerGrid.Self.Children[^1].WorldPosition.Y - (list.BannerGrid.CellHeight / 2);
        float screenBottom = list.ViewCamera.ToWorld(new(0, list.ViewCamera.Area.Y)).Y;
        float gap = lastRowBottom - screenBottom;
        Assert.True(gap <= 1, $"The list has scrolled too far: there is a gap of {gap} below its last row.");
    }

    [Fact]
    public void Search_finds_neither_unknown_players_nor_the_player()
    {
        const string UnknownCode = "987654321";
        using var game = new HomeGame();
        string ownCode = HomeGame.User.Profile.userCode;
        string notFound = WebMasterData.Instance.GetMessage(MessageId.PlayerNotFound);

        OpenSearch(game);

        string messageForUnknownCode = Search(game, UnknownCode);
        string messageForOwnCode = Search(game, ownCode);

        Assert.Equal(notFound.Replace("{0}", UnknownCode), messageForUnknownCode);
        Assert.Equal(notFound.Replace("{0}", ownCode), messageForOwnCode);
    }

    [Fact]
    public void Search_for_a_player_who_has_sent_a_friend_request_mentions_the_request()
    {
        using var game = new HomeGame();
        using var other = TestClient.CreateNewPlayer(game.Server, FriendName);
        string code = other.GetProfile().profile.userCode;
        SetFriendState(game, other, FriendState.Received);
        OpenSearch(game);

        string message = Search(game, code);

        Assert.Contains(code, message);
        Assert.EndsWith(WebMasterData.Instance.GetMessage(MessageId.RequestAlreadyReceived), message);
    }

    /// <summary>Times of less than an hour are rounded up to 30 minutes or an hour.</summary>
    [Theory]
    [InlineData(0, 0, "30分前")]
    [InlineData(0, 30, "30分前")]
    [InlineData(0, 31, "1時間前")]
    [InlineData(5, 10, "5時間前")]
    [InlineData(3 * 24, 0, "3日前")]
    [InlineData(200 * 24, 0, "99日前")]
    public void Last_login_is_shown_in_its_largest_unit_up_to_99_days(int hours, int minutes, string text) =>
        Assert.Equal(text, FriendRow.FormatTimeAgo(new TimeSpan(hours, minutes, 0)));

    /// <summary>
    /// The second level ends at 199 points, and the third starts at 250. In between, the second has a full bar.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(150, 1, 0.5f)]
    [InlineData(205, 1, 1)]
    [InlineData(250, 2, 1)]
    [InlineData(600, 2, 1)]
    public void Friendship_levels_support_gaps_in_the_master_data(int points, int expectedLevel, float expectedProgress)
    {
        const int FullBarWidth = 160;
        using var host = new TestHost("FriendSelect");
        host.RunFrames(60);
        List<MasterFriendly> levels =
        [
            new() { min_point = 1, max_point = 99, name = "であい" }, new() { min_point = 100, max_point = 199, name = "ともだち" },
            new() { min_point = 250, max_point = 250, name = "なかよし" },
        ];
        SceneObject.Find<FriendData>().FriendlyRank = levels;

        SceneObject.Find<FriendHello>().ModifyLikePoint(idx: 0, points);

        var row = host.Get("HelloList/Players/Player").Get<FriendRow>();
        Assert.Equal(levels[expectedLevel].name, row.Level.Text);
        Assert.EndsWith($"{expectedLevel}", row.Mark.SpriteName);
        Assert.Equal((int)(expectedProgress * FullBarWidth), row.Bar.Width);
    }

    /// <summary>Does something that sends a request. If its response gets lost, taps the retry button.</summary>
    static void SendRequest(HomeGame game, string path, bool isResponseLost, Action send)
    {
        if (!isResponseLost)
        {
            send();
            return;
        }

        game.Proxy.Fault = new(path, ReachesServer: true);
        send();
        game.Host.RunUntil(() => HomeGame.CanTap("Buttons/Retry"));
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
    }

    /// <summary>Opens the list of friend requests that the bots have sent. Returns the senders' IDs.</summary>
    static long[] OpenReceivedRequests(HomeGame game)
    {
        game.Tap("MenuRoot/FriendRequest");
        game.WaitForScene("FriendSelect");
        return [.. SceneObject.Find<FriendData>().RequestList.Select(static entry => entry.Friend.userId)];
    }

    static int CountShownRequests(HomeGame game) => game.Host.Get("PlayerList/Players").Children.Count(static row => row.Active);

    /// <summary>Opens the list of friends to greet.</summary>
    static void OpenGreetings(HomeGame game)
    {
        FriendMain.ExecMode = FriendMain.ExecModeT.Hello;
        game.Open("FriendSelect");
    }

    static void WaitForLastGreeting(HomeGame game) =>
        game.Host.RunUntil(() => !game.Host.Get("HelloButtons/All").Active && HomeGame.CanTap("HelloButtons/Forward"));

    /// <summary>Searches for a player who can't become a friend. Returns the message that explains why.</summary>
    static string Search(HomeGame game, string code)
    {
        game.Fill("Search/Code", code);
        game.Tap("Search/Go");
        string message = game.AnswerDialog("Ok");
        game.WaitForScene("FriendSearch");
        return message;
    }

    /// <summary>Returns the text of a dialog about <see cref="FriendName"/>.</summary>
    /// <param name="titleId">Message ID of the dialog's title. The next ID is the dialog's text.</param>
    static string GetDialogText(int titleId) => WebMasterData.Instance.GetMessage(titleId + 1).Replace("{0}", FriendName);

    /// <summary>Makes the player friends with the given number of bots.</summary>
    static void AddBots(PlayerState state, int count)
    {
        const int FirstId = 40;
        for (int id = FirstId; id < FirstId + count; id++)
            state.Friends[id] = new() { State = FriendState.Friends };
    }

    static void SetFriendState(HomeGame game, TestClient other, FriendState friendState) =>
        game.ChangeServerState(state => state.Friends[other.AccountId] = new() { State = friendState });

    static void OpenMenu(HomeGame game)
    {
        game.Tap("MenuRoot/Menu");
        game.WaitForScene("Menu");
        game.Tap("Menues/Friend");
        game.WaitForScene("FriendMenu");
    }

    static void OpenSearch(HomeGame game)
    {
        OpenMenu(game);
        game.Tap("BannerGrid/Search");
        game.WaitForScene("FriendSearch");
    }
}
