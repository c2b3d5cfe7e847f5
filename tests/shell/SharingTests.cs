namespace Velmira.Tests.Shell;

public class SharingTests
{
    [Fact]
    public void Screenshot_is_taken_without_the_buttons()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var button = new SceneObject("share button");
        var inactiveButton = new SceneObject("inactive button");
        inactiveButton.SetActive(false);
        var share = host.Get("RoomA").Add<PostMessage>();
        share.HideButton = [button, inactiveButton];

        share.PostPicture("いまここ！");
        Assert.True(share.IsBusy);
        Assert.False(button.Active);

        // The screenshot is taken at the end of this frame.
        host.RunFrames();
        Assert.True(share.IsBusy);
        Assert.True(button.Active);
        Assert.False(inactiveButton.Active);

        host.RunUntil(() => !share.IsBusy, 10);
        Assert.Equal("いまここ！ ", Device.Clipboard);
        Assert.Single(Directory.GetFiles(Files.Folder, "Velmira *.jpg"));
    }

    [Fact]
    public void Text_can_be_copied_to_the_clipboard()
    {
        using var host = new TestHost();
        ClipBoard.CopyBuffer("ABCD-1234");
        Assert.Equal("ABCD-1234", Device.Clipboard);
    }
}
