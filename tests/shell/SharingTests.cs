namespace Velmira.Tests.Shell;

public class SharingTests
{
    [Fact]
    public void Buttons_are_hidden_only_while_the_screenshot_is_taken()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var button = new SceneObject("share button");
        var inactiveButton = new SceneObject("inactive button");
        inactiveButton.SetActive(false);
        var share = host.Get("RoomA").Add<PostMessage>();
        share.HideButton = [button, inactiveButton];

        share.PostPicture("いまここ！");
        Assert.False(button.Active);

        // The screenshot is taken at the end of this frame.
        host.RunFrames();
        Assert.True(button.Active);
        Assert.False(inactiveButton.Active);
    }

    [Fact]
    public void Sharing_saves_the_screenshot_and_copies_the_text()
    {
        const string Text = "いまここ！";
        using var host = new TestHost("TestSystem", "RoomA");
        var share = host.Get("RoomA").Add<PostMessage>();

        share.PostPicture(Text);
        Assert.True(share.IsBusy);
        host.RunUntil(() => !share.IsBusy);

        Assert.Single(Directory.GetFiles(Files.Folder, "Velmira *.jpg"));
        // The space separates the text from what the player adds to it.
        Assert.Equal(Text + " ", Device.Clipboard);
    }

    [Fact]
    public void Text_can_be_copied_to_the_clipboard()
    {
        using var host = new TestHost();

        ClipBoard.CopyBuffer("ABCD-1234");

        Assert.Equal("ABCD-1234", Device.Clipboard);
    }
}
