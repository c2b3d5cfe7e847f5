namespace Velmira.Tests.Shell;

public class TutorialPageTests
{
    [Fact]
    public void Pages_are_turned_with_what_each_leaves_out_kept_from_the_last()
    {
        using var host = new TestHost("TestSystem", "ShellPage");
        var player = Resources.Load<SceneObject>("IF_Common/Tutorial/TutoPazzle").Clone().Get<CommonTutorial>();
        player.Self.SetParent(host.Get("Ui"));
        int ends = 0;
        player.Play([new() { Msg = "first" }, new() { Msg = "" }, new() { Msg = "last" }], () => ends++);
        host.Frames();
        Assert.Equal((false, true, false), Buttons());

        player.PushBack();
        host.Tap("ButtonNext");
        Assert.Equal((1, "first"), (player.PageNum, player.LabelMsg.Text));
        Assert.Equal((true, true, false), Buttons());
        host.Tap("ButtonNext");
        player.PushNext();
        Assert.Equal((2, "last"), (player.PageNum, player.LabelMsg.Text));
        Assert.Equal((true, false, true), Buttons());

        player.MofuActive(false);
        Assert.Equal((false, true), (host.Get("s_mofu").Shown, player.LabelMsg.Self.Shown));
        host.Frames();
        host.Tap("ButtonFinish");
        Assert.Equal((1, false), (ends, player.IsBusy()));

        (bool Back, bool Next, bool Finish) Buttons() =>
            (player.ButtonBack.Active, player.ButtonNext.Active, player.ButtonFinish.Active);
    }
}
