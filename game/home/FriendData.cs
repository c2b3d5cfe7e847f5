using net;

namespace Velmira;

/// <summary>The lists of players shown on the friend screens.</summary>
public class FriendData : Component
{
    /// <summary>A player in one of the lists.</summary>
    public class FriendInfoT
    {
        public OtherProfileInfo Friend = new();
        public bool IsNew;

        /// <summary>
        /// Whether the button in this player's row has already been used, for example to send a greeting.
        /// </summary>
        public bool DoneSelect;
    }

    /// <summary>The player's friends and all pending friend requests, or the search result.</summary>
    public static List<OtherProfileInfo> FriendList = [];

    static readonly string[] SampleNames = ["みなと", "こはる", "そら", "ゆず", "ぽんず", "あんず"];

    public bool WebAPIFriendDone, WebAPIFriendOk;
    public List<FriendInfoT> HelloList = [], WelcomeList = [], GoodbyeList = [], PetitionList = [], RequestList = [], SearchList = [];

    /// <summary>Friendship levels, lowest first.</summary>
    public List<MasterFriendly> FriendlyRank = [];

    static UserData User => UserPrefs.Instance.User;

    /// <summary>
    /// Replaces the contents of <see cref="FriendList"/> with copies of the given players, without their tower floors.
    /// </summary>
    public static void SetFriendListFromResponse(List<OtherProfileInfo>? friend_list)
    {
        FriendList.Clear();
        FriendList.AddRange((friend_list ?? []).Select(CopyWithoutTowerFloor));
    }

    /// <summary>
    /// Requests the friend list, unless the mode shows recommended players or a search result, which are already
    /// available.
    /// </summary>
    public void WebAPIFriend(FriendMain.ExecModeT mode)
    {
        if (!Logined.Instance.IsLogined)
        {
            MakeDummyFriendList();
            WebAPIFriendDone = WebAPIFriendOk = true;
            return;
        }

        bool isListAvailable = mode is FriendMain.ExecModeT.Welcome or FriendMain.ExecModeT.SearchResult;
        WebAPIFriendDone = WebAPIFriendOk = isListAvailable;
        if (!isListAvailable)
            WebAPI.FriendGetList(FriendGetListCallback);
    }

    public void FriendGetListCallback(ResponseFriendGetList response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RetryCallback);
            return;
        }

        FriendList.Clear();
        FriendList.AddRange(response.friends ?? []);

        User.FriendReceiveCount = FriendList.Count(static friend => friend.friendState == (int)FriendState.Received);
        WebAPIFriendDone = WebAPIFriendOk = true;
    }

    /// <summary>
    /// Called when the error dialog is closed. Marks the request as done but not successful, so that the screen retries
    /// it.
    /// </summary>
    public void RetryCallback()
    {
        vosk.Web.SetRetryMode(true);
        WebAPIFriendDone = true;
    }

    /// <summary>Fills the list with sample players. Used if the player isn't logged in.</summary>
    public void MakeDummyFriendList()
    {
        FriendList.Clear();

        Add(FriendState.Friends, rank: 1, likePoint: 15, loginAt: 1464853763);
        Add(FriendState.Received, rank: 5, likePoint: 60, loginAt: 1464853763);
        Add(FriendState.Sent, rank: 15, likePoint: 115, loginAt: 1466482029);
        Add(FriendState.Friends, rank: 20, likePoint: 170, loginAt: 1466472657);
        Add(FriendState.Received, rank: 25, likePoint: 225, loginAt: 1466472657);
        Add(FriendState.Sent, rank: 30, likePoint: 280, loginAt: 1466482029);

        static void Add(FriendState state, int rank, int likePoint, long loginAt)
        {
            int id = FriendList.Count + 1;
            FriendList.Add(new OtherProfileInfo
            {
                userId = id, name = SampleNames[id - 1], comment = "", friendState = (int)state, rank = rank, likePoint = likePoint,
                leaderCardId = id.ToString(), titleId = "", loginAt = loginAt,
            });
        }
    }

    public void SetFriendlyRank()
    {
        if (Logined.Instance.IsLogined && WebMasterData.Instance.Master?.masterFriendly is { Count: > 0 } levels)
            FriendlyRank.AddRange(levels);
        else
            MakeDummyFriendlyRank();
    }

    public void MakeDummyFriendlyRank()
    {
        const int PointsPerLevel = 100;
        string[] names = ["であい", "ともだち", "なかよし", "しんゆう", "だいしんゆう"];

        for (int i = 0; i < names.Length; i++)
        {
            int minPoints = i * PointsPerLevel;
            int maxPoints = minPoints + PointsPerLevel - 1;
            FriendlyRank.Add(new MasterFriendly { min_point = Math.Max(1, minPoints), max_point = maxPoints, name = names[i] });
        }
    }

    public void InitHello() => HelloList = GetFriendsByLastLogin();

    public void InitGoodbye() => GoodbyeList = GetFriendsByLastLogin();

    public void InitPetition() => PetitionList = GetByState(FriendList, FriendState.Sent);

    public void InitRequest() => RequestList = GetByState(FriendList, FriendState.Received);

    public void InitWelcome() => WelcomeList = GetByState(User.OtherProfileInfo, FriendState.None);

    public void InitSearchResult() => SearchList = [.. FriendList.Select(static friend => new FriendInfoT { Friend = friend })];

    static OtherProfileInfo CopyWithoutTowerFloor(OtherProfileInfo player)
    {
        var copy = player.Copy();
        copy.towerFloor = 0;
        return copy;
    }

    static List<FriendInfoT> GetFriendsByLastLogin() => [.. GetByState(FriendList, FriendState.Friends).OrderByDescending(static entry => entry.Friend.loginAt)];

    static List<FriendInfoT> GetByState(List<OtherProfileInfo> players, FriendState state) =>
        [.. players.Where(player => player.friendState == (int)state).Select(static player => new FriendInfoT { Friend = player })];
}
