namespace Velmira.Tests.Framework;

public class DeveloperTests
{
    [Fact]
    public void Button_disappears_when_a_tool_stops_drawing_it()
    {
        using var host = new TestHost("TestSystem");
        var tool = new SceneObject("Tool").Add<Tool>();
        host.Frames();
        host.TapAt(new(100, Screen.Height - 100));
        Assert.Equal(1, tool.Clicks);
        host.Frames(5);
        Assert.Equal(1, tool.Clicks);
        tool.Enabled = false;
        host.Frames();
        Assert.Null(Input.Pick(new(100, Screen.Height - 100)));
    }

    [Fact]
    public void Fade_works_without_a_sprite()
    {
        using var host = new TestHost("TestSystem");
        var fade = new SceneObject("Fade").Add<kx_SystemFade>();
        fade.USE_GUI = true;
        host.Frames();
        fade.SetScreenColor(new Color(1, 0, 0, 0.5f));
        host.Frames();
        var drawn = SceneObject.Find<DeveloperGui>().Self.GetInChildren<Sprite>();
        Assert.Equal((Screen.Width, new Color(1, 0, 0, 0.5f)), (drawn.Width, drawn.Color));
        fade.SetScreenColor(new Color(0, 0, 0, 0));
        host.Frames();
        Assert.False(drawn.Self.IsShown);
    }

    public class Tool : Component
    {
        public int Clicks;

        protected override void OnFrame()
        {
            DeveloperGui.Text(new Rect(50, 20, 100, 30), "tool");
            if (DeveloperGui.Button(new Rect(50, 50, 100, 100), "click"))
                Clicks++;
        }
    }
}
