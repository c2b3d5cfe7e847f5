using net;

namespace Velmira;

/// <summary>
/// Shows the player found by a search. If this player is already a friend or has a pending friend request, a message is
/// shown instead.
/// </summary>
public class FriendSearchResult : FriendSelectBanner
{
    internal const int Found = 1;

    /// <summary>The code that the player has entered.</summary>
    public static long FriendUserCode;

    /// <summary>Equals <see cref="Found"/> if a player with the entered code exists.</summary>
    public static int SearchResult;

    /// <summary>Relationship with the player found, such as <see cref="FriendState.Friends"/>.</summary>
    public int OtherProfileInfoFriendState;

    protected override FriendMain.ExecModeT Mode => FriendMain.ExecModeT.SearchResult;

    protected override List<FriendData.FriendInfoT> List => Data.SearchList;

    protected override void CreateList()
    {
        Log.Line($"FriendSearchResult() FriendUserCode={FriendUserCode}: Result={SearchResult}");
        Data.InitSearchResult();
        if (List.Count == 0)
            return;

        if (!Logined.Instance.IsLogined)
            SearchResult = Found;
        OtherProfileInfoFriendState = List[0].Friend.friendState;
    }

    protected override void CreateBanners()
    {
        if (OtherProfileInfoFriendState == (int)FriendState.None)
            base.CreateBanners();
        else
            BannerBase.SetActive(false);
    }
}
