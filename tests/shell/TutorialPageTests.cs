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
    public void Buttons_lead_from_the_first_to_the_last_page()
    {
        Assert.Equal([tutorial.ButtonNext], GetShownButtons());
        tutorial.PushBack();
        Assert.Equal(0, tutorial.PageNum);

        host.Tap("ButtonNext");
        Assert.Equal([tutorial.ButtonBack, tutorial.ButtonNext], GetShownButtons());

        host.Tap("ButtonNext");
        Assert.Equal([tutorial.ButtonBack, tutorial.ButtonFinish], GetShownButtons());
        tutorial.PushNext();
        Assert.Equal(2, tutorial.PageNum);

        host.Tap("ButtonFinish");
        Assert.Equal(1, finishCount);
        Assert.False(tutorial.IsBusy());

        IEnumerable<SceneObject> GetShownButtons() =>
            new[] { tutorial.ButtonBack, tutorial.ButtonNext, tutorial.ButtonFinish }.Where(static button => button.Active);
    }

    [Fact]
    public void Hiding_the_mascot_keeps_the_text()
    {
        tutorial.MofuActive(false);
        Assert.False(host.Get("s_mofu").IsShown);
        Assert.True(tutorial.LabelMsg.Self.IsShown);
    }
}
