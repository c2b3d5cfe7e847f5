using net;

namespace Velmira;

/// <summary>The players whom the friend screens show.</summary>
public class FriendData : Component
{
    public static List<OtherProfileInfo> FriendList = [];

    /// <summary>Replaces the list by copies of the players, whose tower floor no friend screen shows.</summary>
    public static void SetFriendListFromResponse(List<OtherProfileInfo>? friend_list)
    {
        FriendList.Clear();
        foreach (var friend in friend_list ?? [])
        {
            var copy = friend.Copy();
            copy.towerFloor = 0;
            FriendList.Add(copy);
        }
    }
}
