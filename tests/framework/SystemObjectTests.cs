namespace Velmira.Tests.Framework;

public sealed class SystemObjectTests : IDisposable
{
    /// <summary>The game in a scene without system objects.</summary>
    readonly TestHost host = new("RoomA");
    readonly SceneObject root = new("Root");

    public void Dispose() => host.Dispose();

    [Fact]
    public void Missing_system_objects_are_created_if_they_have_a_template()
    {
        Assert.True(kx_uo.Fade());
        Assert.Same(kx_uo.GetRootSystem2D(), kx_uo.GetFade().Self.Parent);
        Assert.NotNull(kx_uo.GetSound());
        Assert.NotNull(kx_uo.GetPad());

        const string UnknownTemplate = "KXR/Nothing";
        Assert.Null(kx_uo.GetInstance<Toggle>(UnknownTemplate));
    }

    [Fact]
    public void System_objects_survive_a_scene_change()
    {
        var (fade, sound) = (kx_uo.GetFade(), kx_uo.GetSound());

        Scenes.Load("RoomB");
        host.RunFrames(2);

        Assert.Same(fade, kx_uo.GetFade());
        Assert.Same(sound, kx_uo.GetSound());
    }

    [Fact]
    public void Direct_child_is_found_before_a_deeper_one()
    {
        var box = AddChild(root, "Box");
        AddChild(box, "Icon");
        var directIcon = AddChild(root, "Icon");

        Assert.Same(directIcon, kx_uo.FindChild(root, "Icon", reflexive: true));
    }

    [Fact]
    public void Deep_search_can_skip_hidden_objects()
    {
        var box = AddChild(root, "Box");
        var iconInBox = AddChild(box, "Icon");
        var iconAfterBox = AddChild(root, "Icon");
        Assert.Same(iconInBox, root.FindDeep("Icon"));

        box.SetActive(false);

        Assert.Same(iconAfterBox, root.FindDeep("Icon", includeInactive: false));
    }

    [Fact]
    public void Child_is_found_by_part_of_its_name_only_on_request()
    {
        var icon = AddChild(root, "Icon");

        Assert.Same(icon, kx_uo.FindChildContains(root, "co", reflexive: false));
        Assert.Null(kx_uo.FindChild(root, "Ico", reflexive: true));
    }

    [Fact]
    public void Ancestor_above_the_direct_parent_is_found_only_on_request()
    {
        var icon = AddChild(AddChild(root, "Box"), "Icon");

        Assert.Same(root, kx_uo.FindParent(icon, root.Name, reflexive: true));
        Assert.Null(kx_uo.FindParent(icon, root.Name, reflexive: false));
    }

    static SceneObject AddChild(SceneObject parent, string name)
    {
        var child = new SceneObject(name);
        child.SetParent(parent);
        return child;
    }
}
