namespace Velmira;

/// <summary>Friend list with buttons that end a friendship.</summary>
public class FriendGoodbye : FriendSelectBanner
{
    protected override FriendMain.ExecModeT Mode => FriendMain.ExecModeT.Goodbye;

    protected override List<FriendData.FriendInfoT> List => Data.GoodbyeList;

    public override void ModifySelectedData(int idx)
    {
        base.ModifySelectedData(idx);
        SetListCnt();
    }

    protected override void CreateList() => Data.InitGoodbye();

    protected override void ShowListControls()
    {
        base.ShowListControls();
        SetListCnt();
    }

    void SetListCnt()
    {
        Main.GoodbyListCnt.Self.SetActive(true);
        Main.GoodbyListCnt.Text = $"{List.Count(static friend => !friend.DoneSelect)}/{FriendScreen.FriendMax}";
    }
}
