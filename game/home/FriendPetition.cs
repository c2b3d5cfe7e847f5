namespace Velmira;

/// <summary>Friend requests that the player has sent.</summary>
public class FriendPetition : FriendSelectBanner
{
    protected override FriendMain.ExecModeT Mode => FriendMain.ExecModeT.Petition;

    protected override List<FriendData.FriendInfoT> List => Data.PetitionList;

    protected override void CreateList() => Data.InitPetition();
}
