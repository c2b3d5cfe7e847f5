namespace Velmira;

/// <summary>Players whom the player has asked, and who have not answered.</summary>
public class FriendPetition : FriendSelectBanner
{
    protected override FriendMain.ExecModeT Mode => FriendMain.ExecModeT.Petition;

    protected override List<FriendData.FriendInfoT> List => Data.PetitionList;

    protected override void MakeList() => Data.InitPetition();
}
