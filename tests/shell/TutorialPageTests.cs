namespace Velmira.Tests.Shell;

public sealed class TutorialPageTests : IDisposable
{
    readonly TestHost host = new("TestSystem", "ShellPage");
    readonly CommonTutorial tutorial = Resources.Load<SceneObject>("IF_Common/Tutorial/TutoPazzle").Clone().Get<CommonTutorial>();
    int finishCount;

    public TutorialPageTests()
    {
        tutorial.Self.SetParent(host.Get("Ui"));
        tutorial.Play([new() { Msg = "first" }, new() { Msg = "" }, new() { Msg = "last" }], () => finishCount++);
        host.RunFrames();
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void Page_without_text_keeps_the_previous_text()
    {
        host.Tap("ButtonNext");
        Assert.Equal(1, tutorial.PageNum);
        Assert.Equal("first", tutorial.LabelMsg.Text);

        host.Tap("ButtonNext");
        Assert.Equal("last", tutorial.LabelMsg.Text);
    }

    [Fact]
    public void Each_page_shows_only_the_buttons_that_can_be_used()
    {
        Assert.Equal([tutorial.ButtonNext], GetShownButtons());

        host.Tap("ButtonNext");
        Assert.Equal([tutorial.ButtonBack, tutorial.ButtonNext], GetShownButtons());

        host.Tap("ButtonNext");
        Assert.Equal([tutorial.ButtonBack, tutorial.ButtonFinish], GetShownButtons());

        IEnumerable<SceneObject> GetShownButtons() =>
            new[] { tutorial.ButtonBack, tutorial.ButtonNext, tutorial.ButtonFinish }.Where(static button => button.Active);
    }

    [Fact]
    public void There_is_no_page_before_the_first_or_after_the_last()
    {
        tutorial.PushBack();
        Assert.Equal(0, tutorial.PageNum);

        tutorial.PushNext();
        tutorial.PushNext();
        tutorial.PushNext();
        Assert.Equal(2, tutorial.PageNum);
    }

    [Fact]
    public void Last_page_ends_the_tutorial()
    {
        host.Tap("ButtonNext");
        host.Tap("ButtonNext");

        host.Tap("ButtonFinish");

        Assert.Equal(1, finishCount);
        Assert.False(tutorial.IsBusy());
    }

    [Fact]
    public void Hiding_the_mascot_keeps_the_text()
    {
        tutorial.MofuActive(false);

        Assert.False(host.Get("s_mofu").IsShown);
        Assert.True(tutorial.LabelMsg.Self.IsShown);
    }
}
