namespace Velmira;

/// <summary>Players recommended by the server.</summary>
public class FriendWelcome : FriendSelectBanner
{
    protected override FriendMain.ExecModeT Mode => FriendMain.ExecModeT.Welcome;

    protected override List<FriendData.FriendInfoT> List => Data.WelcomeList;

    protected override void MakeList() => Data.InitWelcome();

    protected override void ShowListControls()
    {
    }
}
