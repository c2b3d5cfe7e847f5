using System.Numerics;

namespace Velmira.Tests.Framework;

public class DeveloperTests
{
    [Fact]
    public void Button_disappears_when_a_tool_stops_drawing_it()
    {
        using var host = new TestHost("TestSystem");
        var tool = new SceneObject("Tool").Add<Tool>();
        var buttonPosition = new Vector2(100, Screen.Height - 100);
        host.RunFrames();
        host.TapAt(buttonPosition);
        Assert.Equal(1, tool.ClickCount);
        host.RunFrames(5);
        Assert.Equal(1, tool.ClickCount);
        tool.Enabled = false;
        host.RunFrames();
        Assert.Null(Input.Pick(buttonPosition));
    }

    [Fact]
    public void Fade_works_without_a_sprite()
    {
        using var host = new TestHost("TestSystem");
        var fade = new SceneObject("Fade").Add<kx_SystemFade>();
        fade.USE_GUI = true;
        host.RunFrames();
        var color = new Color(1, 0, 0, 0.5f);
        fade.SetScreenColor(color);
        host.RunFrames();
        var cover = SceneObject.Find<DeveloperGui>().Self.GetInChildren<Sprite>();
        Assert.Equal((Screen.Width, color), (cover.Width, cover.Color));
        fade.SetScreenColor(new Color(0, 0, 0, 0));
        host.RunFrames();
        Assert.False(cover.Self.IsShown);
    }

    public class Tool : Component
    {
        public int ClickCount;

        protected override void OnFrame()
        {
            DeveloperGui.Text(new Rect(50, 20, 100, 30), "tool");
            if (DeveloperGui.Button(new Rect(50, 50, 100, 100), "click"))
                ClickCount++;
        }
    }
}
