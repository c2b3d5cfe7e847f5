namespace Velmira;

/// <summary>The player whom a search has found. One who is known already has no banner: the screen only tells of it.</summary>
public class FriendSearchResult : FriendSelectBanner
{
    /// <summary>The code that was searched for.</summary>
    public static long FriendUserCode;

    /// <summary>1: a player has that code.</summary>
    public static int SearchResult;

    /// <summary>The relation to the found player.</summary>
    public int OtherProfileInfoFriendState;

    protected override FriendMain.ExecModeT Mode => FriendMain.ExecModeT.SearchResult;

    protected override List<FriendData.FriendInfoT> List => Data.SearchList;

    protected override void MakeList()
    {
        Log.Line($"FriendSearchResult() FriendUserCode={FriendUserCode}: Result={SearchResult}");
        Data.InitSearchResult();
        if (List.Count == 0)
            return;
        if (!Logined.Instance.IsLogined)
            SearchResult = 1;
        OtherProfileInfoFriendState = List[0].Friend.friendState;
    }

    protected override void MakeBanners()
    {
        if (OtherProfileInfoFriendState == 0)
            base.MakeBanners();
        else
            BannerBase.SetActive(false);
    }
}
