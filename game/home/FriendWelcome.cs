namespace Velmira;

/// <summary>List of players whom the server recommends as friends.</summary>
public class FriendWelcome : FriendSelectBanner
{
    protected override FriendMain.ExecModeT Mode => FriendMain.ExecModeT.Welcome;

    protected override List<FriendData.FriendInfoT> List => Data.WelcomeList;

    protected override void CreateList() => Data.InitWelcome();

    protected override void ShowListControls()
    {
    }
}
