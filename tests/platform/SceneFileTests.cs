using System.Text;

namespace Velmira.Tests;

public sealed class SceneFileTests : IDisposable
{
    /// <summary>
    /// In this scene, the object "Main" has a <see cref="FileProbe"/>. Its "List" contains "First" and "Second", copies
    /// of the template Test/Row. A click on a row calls <c>FileProbe.Push</c> with the row and <c>FileProbe.Say</c>
    /// with "a; b". "Second" overrides the template's text and click.
    /// </summary>
    readonly TestHost host = new("TestFile");

    public void Dispose() => host.Dispose();

    [Fact]
    public void Attributes_set_values_of_every_type()
    {
        var probe = Build("""
            <Object>
              <FileProbe Count="3" Ratio="0.5" Title="two\nlines" Side="Top" Tint="1 0.5 0" Waits="0.1; 0.2" Names="a; b"/>
            </Object>
            """).Get<FileProbe>();

        Assert.Equal(3, probe.Count);
        Assert.Equal(0.5f, probe.Ratio);
        Assert.Equal("two\nlines", probe.Title);
        Assert.Equal(Side.Top, probe.Side);
        Assert.Equal(new Color(1, 0.5f, 0), probe.Tint);
        Assert.Equal([0.1f, 0.2f], probe.Waits);
        Assert.Equal(["a", "b"], probe.Names);
    }

    [Fact]
    public void Items_set_lists_of_records_and_of_texts_with_semicolons()
    {
        var probe = Build("""
            <Object>
              <FileProbe>
                <Pages><Item Title="one" Target="Child"/><Item Title="a; b" Numbers="1; 2"/></Pages>
                <Texts><Item>with; semicolon</Item><Item>plain</Item></Texts>
              </FileProbe>
              <Object Name="Child"/>
            </Object>
            """).Get<FileProbe>();

        Assert.Equal("one", probe.Pages[0].Title);
        Assert.Equal("Child", probe.Pages[0].Target.Name);
        Assert.Equal("a; b", probe.Pages[1].Title);
        Assert.Equal([1, 2], probe.Pages[1].Numbers);
        Assert.Equal(["with; semicolon", "plain"], probe.Texts);
    }

    [Fact]
    public void Attributes_can_refer_to_objects_and_components()
    {
        var root = Build("""
            <Object Name="Root">
              <Object Name="Main">
                <FileProbe OwnObject="." ParentObject=".." Child="List/First" Buttons="First; Second" Tween="Second/mark"
                           RowTemplate="@Test/Row"/>
                <Object Name="List">
                  <Object Name="First"><Button/></Object>
                  <Object Name="Second"><Button/><Object Name="mark"><TweenPosition/></Object></Object>
                </Object>
              </Object>
            </Object>
            """);

        var probe = root.FindChild("Main").Get<FileProbe>();
        Assert.Equal("Main", probe.OwnObject.Name);
        Assert.Equal("Root", probe.ParentObject.Name);
        Assert.Equal("First", probe.Child.Name);
        Assert.Equal(["First", "Second"], probe.Buttons.Select(static button => button.Self.Name));
        Assert.Equal("mark", probe.Tween.Self.Name);

        // A template isn't part of the scene.
        Assert.Equal("Row", probe.RowTemplate.Name);
        Assert.True(probe.RowTemplate.Parent == null);
        Assert.True(SceneObject.Find("Row") == null);
    }

    [Fact]
    public void A_name_that_is_not_unique_refers_to_a_child_unless_the_path_includes_another_parent()
    {
        var root = Build("""
            <Object Name="Root">
              <Object Name="Ok"><Button/></Object>
              <Object Name="Dialog">
                <FileProbe Buttons="Ok; Root/Ok"/>
                <Object Name="Ok"><Button/></Object>
              </Object>
            </Object>
            """);

        var buttons = root.FindChild("Dialog").Get<FileProbe>().Buttons;
        Assert.Same(root.FindChild("Dialog/Ok"), buttons[0].Self);
        Assert.Same(root.FindChild("Ok"), buttons[1].Self);
    }

    [Fact]
    public void A_scene_can_override_parts_of_a_template()
    {
        Assert.Equal("row", host.Text("First"));
        Assert.Equal("changed", host.Text("Second"));

        // The font size and scale still come from Test/Row.
        Assert.Equal(30, host.Get("Second/title").Get<Label>().FontSize);
        Assert.Equal(2, host.Get("Second").Scale.X);
    }

    [Fact]
    public void A_button_from_a_template_calls_methods_in_the_scene()
    {
        var row = host.Get("First");
        Click(row);
        AssertReceivedClick(host.Get("Main").Get<FileProbe>(), row);
    }

    [Fact]
    public void A_scene_can_override_the_click_of_a_template()
    {
        var probe = host.Get("Main").Get<FileProbe>();
        int count = probe.Count;

        // The scene file binds this click to FileProbe.Add(5).
        Click(host.Get("Second"));

        Assert.Equal(count + 5, probe.Count);
        Assert.Empty(probe.Events);
    }

    [Fact]
    public void A_clone_refers_to_its_own_children()
    {
        // In the scene file, this component refers to its own object, to objects in its list and to the row template.
        var original = host.Get("Main").Get<FileProbe>();

        var clone = original.Self.Clone().Get<FileProbe>();

        Assert.Same(clone.Self, clone.OwnObject);
        Assert.Same(clone.Self.FindChild("List/Second/mark"), clone.Tween.Self);
        Assert.Same(clone.Self.FindChild("List/First"), clone.Pages[0].Target);
        // A template isn't a child, so both refer to the same one.
        Assert.Same(original.RowTemplate, clone.RowTemplate);
    }

    [Fact]
    public void A_clone_copies_lists_but_no_callbacks()
    {
        var original = host.Get("Main").Get<FileProbe>();
        original.Callback = () => { };

        var clone = original.Self.Clone().Get<FileProbe>();

        Assert.Equal(original.Names, clone.Names);
        Assert.NotSame(original.Waits, clone.Waits);
        Assert.NotSame(original.Pages[0], clone.Pages[0]);
        Assert.Null(clone.Callback);
    }

    [Fact]
    public void A_button_calls_the_nearest_component_among_its_parents()
    {
        var otherProbe = host.Get("Main").Get<FileProbe>();
        var parentProbe = otherProbe.Self.Clone().Get<FileProbe>();
        var row = otherProbe.RowTemplate.Clone();
        row.SetParent(parentProbe.Self);

        Click(row);

        AssertReceivedClick(parentProbe, row);
        Assert.Empty(otherProbe.Events);
    }

    [Fact]
    public void A_cloned_collider_still_follows_the_size_of_its_widget()
    {
        var source = new SceneObject("source");
        source.Add<Collider>();
        source.Add<Picture>().Pivot = Pivot.Left;
        source.Get<Picture>().Width = 100;

        var clone = source.Clone();
        clone.Get<Picture>().Width = 300;

        Assert.Equal(300, clone.Get<Collider>().Size.X);
        Assert.Equal(300 / 2, clone.Get<Collider>().Center.X);
    }

    /// <summary>The tested text begins in the second line of the file.</summary>
    [Theory]
    [InlineData("<Object Size='3'/>", "(2): Object has no Size.")]
    [InlineData("<NoSuchThing/>", "(2): Unknown component NoSuchThing.")]
    [InlineData("<Uncreatable/>", "(2): Could not create Uncreatable: ")]
    [InlineData("<Use Template='No/Such'/>", "(2): Template \"No/Such\" not found.")]
    [InlineData("<Button Click='FileProbe.Fly'/>", "(2): FileProbe has no method Fly with 0 arguments.")]
    [InlineData("<Label Outline='inky'/>", "(2): Unknown color \"inky\".")]
    [InlineData("<FileProbe Colour='1 0 0'/>", "(2): FileProbe has no Colour.")]
    [InlineData("<FileProbe Child='Nobody'/>", "(2): Object \"Nobody\" not found.")]
    [InlineData("<FileProbe\nTween='.'/>", "(3): \".\" has no TweenPosition.")]
    [InlineData("<FileProbe Side=''/>", "(2): \"\" is not a valid Side.")]
    [InlineData("<FileProbe Count='many'/>", "(2): \"many\" is not a valid Int32.")]
    [InlineData("<FileProbe Count='1,000'/>", "(2): \"1,000\" is not a valid Int32.")]
    [InlineData("<FileProbe Ratio='0,3'/>", "(2): \"0,3\" is not a valid Single.")]
    [InlineData("<FileProbe Waits='0.1; 0,2'/>", "(2): \"0,2\" is not a valid Single.")]
    [InlineData("<FileProbe Tint='1 0,5 0'/>", "(2): \"1 0,5 0\" is not a valid Color.")]
    [InlineData("<Obj", "(2): ")] // the text comes from .NET
    public void An_error_is_logged_with_its_line(string lines, string error)
    {
        host.AllowErrors = true;

        SceneFile.BuildTemplate("Bad.xml", Encoding.UTF8.GetBytes($"<Object>\n{lines}</Object>"));

        Assert.StartsWith("Bad.xml" + error, Assert.Single(host.LogLines));
    }

    [Fact]
    public void Every_error_is_logged_and_the_rest_of_the_file_is_built()
    {
        host.AllowErrors = true;

        var built = Build("""
            <Object>
              <FileProbe Count="many" Title="kept"/>
              <NoSuchThing/>
              <Label Color="ink" Outline="inky"/>
            </Object>
            """);

        // "many", NoSuchThing and "inky" are wrong.
        Assert.Equal(3, host.LogLines.Count);
        Assert.Equal("kept", built.Get<FileProbe>().Title);
        // The value of "ink" in content/Resources/Colors.txt
        Assert.Equal(new Color(0.408f, 0, 0.573f), built.Get<Label>().Color);
    }

    /// <summary>The game finds this error only when it plays the clip, but the check of all files finds it, too.</summary>
    [Fact]
    public void The_file_check_finds_errors_in_clips()
    {
        host.AllowErrors = true;
        byte[] file = """
            <Object>
              <AnimPlayer><Clips><Item Name="Play" Length="1"><Keys><Item Path="z" Field="Scale" T="0" V="1 1"/></Keys></Item></Clips></AnimPlayer>
            </Object>
            """u8.ToArray();

        Assert.Contains("Bad.xml(2): Clip Play: Object \"z\" not found.", FileCheck.Check("Bad.xml", file));
    }

    static SceneObject Build(string file) => SceneFile.BuildTemplate("Test.xml", Encoding.UTF8.GetBytes(file))!;

    static void Click(SceneObject button) => button.Get<Button>().Click.Run(button);

    /// <summary>In the template, the row's click is bound to <c>FileProbe.Push(.); FileProbe.Say('a; b')</c>.</summary>
    static void AssertReceivedClick(FileProbe probe, SceneObject row) => Assert.Equal([row.Name, "a; b"], probe.Events);

    public sealed class Uncreatable : Component
    {
        public Uncreatable() => throw new InvalidDataException("on purpose");
    }
}
