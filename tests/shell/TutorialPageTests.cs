namespace Velmira.Tests.Shell;

public class TutorialPageTests
{
    [Fact]
    public void Page_without_text_keeps_the_previous_text()
    {
        using var host = new TestHost("TestSystem", "ShellPage");
        var player = Resources.Load<SceneObject>("IF_Common/Tutorial/TutoPazzle").Clone().Get<CommonTutorial>();
        player.Self.SetParent(host.Get("Ui"));
        int finishCount = 0;
        player.Play([new() { Msg = "first" }, new() { Msg = "" }, new() { Msg = "last" }], () => finishCount++);
        host.RunFrames();
        Assert.Equal((false, true, false), GetShownButtons());

        player.PushBack();
        host.Tap("ButtonNext");
        Assert.Equal(1, player.PageNum);
        Assert.Equal("first", player.LabelMsg.Text);
        Assert.Equal((true, true, false), GetShownButtons());
        host.Tap("ButtonNext");
        player.PushNext();
        Assert.Equal(2, player.PageNum);
        Assert.Equal("last", player.LabelMsg.Text);
        Assert.Equal((true, false, true), GetShownButtons());

        player.MofuActive(false);
        Assert.False(host.Get("s_mofu").IsShown);
        Assert.True(player.LabelMsg.Self.IsShown);
        host.RunFrames();
        host.Tap("ButtonFinish");
        Assert.Equal(1, finishCount);
        Assert.False(player.IsBusy());

        (bool Back, bool Next, bool Finish) GetShownButtons() =>
            (player.ButtonBack.Active, player.ButtonNext.Active, player.ButtonFinish.Active);
    }
}
