using System.Text;

namespace Velmira.Tests;

public class SceneFileTests
{
    [Fact]
    public void A_scene_file_can_set_fields_of_every_kind()
    {
        using var host = new TestHost("TestFile");
        var probe = host.Get("Main").Get<FileProbe>();
        Assert.Equal(3, probe.Count);
        Assert.Equal(0.5f, probe.Ratio);
        Assert.Equal("two\nlines", probe.Title);
        Assert.Equal(Side.Top, probe.Side);
        Assert.Equal(new Color(1, 0.5f, 0), probe.Tint);
        Assert.Equal([0.1f, 0.2f], probe.Waits);
        Assert.Equal(["a", "b"], probe.Names);
        Assert.Equal(["with; semicolon", "plain"], probe.Texts);

        Assert.Equal("Main", probe.Own.Name);
        Assert.Equal("Root", probe.Above.Name);
        Assert.Equal("First", probe.Child.Name);
        Assert.Equal("Second", probe.Targets[1].Self.Name);
        Assert.Same(host.Get("Second/mark").Get<TweenPosition>(), probe.Rise);

        // A template isn't part of the scene.
        Assert.Equal("Row", probe.Stored.Name);
        Assert.True(probe.Stored.Parent == null);
        Assert.True(SceneObject.Find("Row") == null);

        Assert.Equal(("one", "First"), (probe.Pages[0].Title, probe.Pages[0].Target.Name));
        Assert.Equal(("a; b", 2), (probe.Pages[1].Title, probe.Pages[1].Numbers[1]));
    }

    [Fact]
    public void A_template_can_be_overridden_and_its_events_find_targets_in_the_scene()
    {
        using var host = new TestHost("TestFile");
        var probe = host.Get("Main").Get<FileProbe>();
        Assert.Equal("row", host.Text("First"));
        Assert.Equal("changed", host.Text("Second"));
        Assert.Equal(30, host.Get("Second/title").Get<Label>().FontSize);
        Assert.Equal(2, host.Get("Second").Scale.X);

        host.Get("First").Get<Button>().Click.Run(host.Get("First"));
        Assert.Equal(["First", "a; b"], probe.Events);
        host.Get("Second").Get<Button>().Click.Run(host.Get("Second"));
        Assert.Equal((8, 2), (probe.Count, probe.Events.Count));
    }

    [Fact]
    public void A_clone_refers_to_its_own_children_and_shares_no_lists()
    {
        using var host = new TestHost("TestFile");
        var probe = host.Get("Main").Get<FileProbe>();
        probe.Handler = () => { };
        var copy = host.Get("Main").Clone().Get<FileProbe>();
        Assert.Same(copy.Self, copy.Own);
        Assert.Same(copy.Self.FindChild("List/Second/mark"), copy.Rise.Self);
        Assert.Same(copy.Self.FindChild("List/First"), copy.Pages[0].Target);
        Assert.Same(probe.Stored, copy.Stored);
        Assert.NotSame(probe.Waits, copy.Waits);
        Assert.NotSame(probe.Pages[0], copy.Pages[0]);
        Assert.Equal(probe.Names, copy.Names);
        Assert.Null(copy.Handler);

        var row = probe.Stored.Clone();
        row.Name = "Third";
        row.SetParent(copy.Self);
        row.Get<Button>().Click.Run(row);
        Assert.Equal(["Third", "a; b"], copy.Events);
        Assert.Empty(probe.Events);
    }

    [Fact]
    public void A_cloned_collider_still_follows_the_size_of_its_widget()
    {
        using var host = new TestHost();
        var source = new SceneObject("source");
        source.Add<Collider>();
        source.Add<Picture>().Pivot = Pivot.Left;
        source.Get<Picture>().Width = 100;
        var copy = source.Clone();
        copy.Get<Picture>().Width = 300;
        Assert.Equal((300, 150), (copy.Get<Collider>().Size.X, copy.Get<Collider>().Center.X));
    }

    [Fact]
    public void Every_error_is_logged_with_its_line_and_the_rest_is_built()
    {
        using var host = new TestHost { AllowErrors = true };
        const string File = """
            <Object Name="Bad" Size="3">
              <FileProbe Count="many" Colour="1 0 0" Title="kept" Side=""/>
              <NoSuchThing/><Uncreatable/>
              <Button Click="FileProbe.Fly"/>
              <FileProbe Child="Nobody"
                         Rise="."/>
              <Object Name="x"/>
              <Object Name="y"><Object Name="x"/><FileProbe Own="Bad/x" Child="x"/></Object>
              <Use Template="No/Such"/>
              <AnimPlayer><Clips><Item Name="Play" Length="1"><Keys><Item Path="z" Field="Scale" T="0" V="1 1"/></Keys></Item></Clips></AnimPlayer>
              <Label Color="ink" Outline="inky"/>
            </Object>
            """;
        var built = SceneFile.BuildTemplate("Bad.xml", Encoding.UTF8.GetBytes(File))!;
        Assert.Equal("kept", built.Get<FileProbe>().Title);
        Assert.Equal(new Color(0.408f, 0, 0.573f), built.Get<Label>().Color);
        // Compare only the file, the line and the first three characters of each message.
        string[] errors = [.. host.LogLines.Select(static line => line[..(line.IndexOf(':') + 5)])];
        Assert.Equal(
            ["Bad.xml(1): Obj", "Bad.xml(2): \"ma", "Bad.xml(2): Fil", "Bad.xml(2): \"\" ", "Bad.xml(3): Unk", "Bad.xml(4): Fil", "Bad.xml(11): Unk",
             "Bad.xml(3): Cou", "Bad.xml(9): Tem", "Bad.xml(5): Obj", "Bad.xml(6): \".\""],
            errors);
        Assert.Contains("Bad.xml(10): Clip Play: Object \"z\" not found.", FileCheck.Check("Bad.xml", Encoding.UTF8.GetBytes(File)));
        SceneFile.BuildTemplate("Truncated.xml", "<Object><Obj"u8.ToArray());
        Assert.StartsWith("Truncated.xml(1): ", host.LogLines[^1]);
    }

    [Theory]
    [InlineData("Ratio=\"0,3\"")]
    [InlineData("Count=\"1,000\"")]
    [InlineData("Waits=\"0.1; 0,2\"")]
    [InlineData("Tint=\"1 0,5 0\"")]
    public void Number_with_a_comma_is_an_error(string attribute)
    {
        using var host = new TestHost { AllowErrors = true };
        SceneFile.BuildTemplate("Comma.xml", Encoding.UTF8.GetBytes($"<Object>\n<FileProbe {attribute}/></Object>"));
        Assert.StartsWith("Comma.xml(2): ", Assert.Single(host.LogLines));
    }

    public sealed class Uncreatable : Component
    {
        public Uncreatable() => throw new InvalidDataException("on purpose");
    }
}
