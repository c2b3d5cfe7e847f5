namespace Velmira;

/// <summary>Friend requests that the player has received.</summary>
public class FriendRequest : FriendSelectBanner
{
    protected override FriendMain.ExecModeT Mode => FriendMain.ExecModeT.Request;

    protected override List<FriendData.FriendInfoT> List => Data.RequestList;

    protected override void CreateList() => Data.InitRequest();
}
