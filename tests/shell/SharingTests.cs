namespace Velmira.Tests.Shell;

public class SharingTests
{
    [Fact]
    public void A_shared_picture_is_taken_without_the_buttons()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var button = new SceneObject("share button");
        var share = host.Get("RoomA").Add<PostMessage>();
        share.HideButton = [button];

        share.PostPicture("いまここ！");
        Assert.Equal((true, false), (share.IsBusy, button.Active));
        host.Frames();
        Assert.Equal((true, true), (share.IsBusy, button.Active));
        host.Until(() => !share.IsBusy, 10);
        Assert.Equal("いまここ！ ", Device.Clipboard);
        Assert.NotNull(Files.Read("share.jpg"));

        ClipBoard.CopyBuffer("ABCD-1234");
        Assert.Equal("ABCD-1234", Device.Clipboard);
    }
}
