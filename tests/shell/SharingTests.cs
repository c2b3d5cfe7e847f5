namespace Velmira.Tests.Shell;

public class SharingTests
{
    [Fact]
    public void Screenshot_is_taken_without_the_buttons()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var button = new SceneObject("share button");
        var hiddenButton = new SceneObject("hidden button");
        hiddenButton.SetActive(false);
        var share = host.Get("RoomA").Add<PostMessage>();
        share.HideButton = [button, hiddenButton];

        share.PostPicture("いまここ！");
        Assert.True(share.IsBusy);
        Assert.False(button.Active);
        host.RunFrames();
        Assert.True(share.IsBusy);
        Assert.True(button.Active);
        Assert.False(hiddenButton.Active);
        host.RunUntil(() => !share.IsBusy, 10);
        Assert.Equal("いまここ！ ", Device.Clipboard);
        Assert.Single(Directory.GetFiles(Files.Folder, "Velmira *.jpg"));

        ClipBoard.CopyBuffer("ABCD-1234");
        Assert.Equal("ABCD-1234", Device.Clipboard);
    }
}
