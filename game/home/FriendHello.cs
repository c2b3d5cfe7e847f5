namespace Velmira;

/// <summary>Friends to greet.</summary>
public class FriendHello : FriendSelectBanner
{
    protected override FriendMain.ExecModeT Mode => FriendMain.ExecModeT.Hello;

    protected override List<FriendData.FriendInfoT> List => Data.HelloList;

    /// <summary>Shows the friendship that a greeting has made.</summary>
    public void ModifyLikePoint(int idx, int new_point)
    {
        List[idx].Friend.likePoint = new_point;
        SetFriendlyRank(idx, List[idx]);
    }

    protected override void MakeList() => Data.InitHello();

    protected override void ShowScreenParts() => Main.HelloButtons.SetActive(true);
}
