namespace Velmira;

/// <summary>Friend list with buttons that send a greeting.</summary>
public class FriendHello : FriendSelectBanner
{
    protected override FriendMain.ExecModeT Mode => FriendMain.ExecModeT.Hello;

    protected override List<FriendData.FriendInfoT> List => Data.HelloList;

    /// <summary>Sets a friend's friendship points and updates the level in the friend's row.</summary>
    public void ModifyLikePoint(int idx, int new_point)
    {
        List[idx].Friend.likePoint = new_point;
        SetFriendlyRank(idx, List[idx]);
    }

    protected override void CreateList() => Data.InitHello();

    protected override void ShowListControls() => Main.HelloButtons.SetActive(true);
}
