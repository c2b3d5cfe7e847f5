using System.Numerics;

namespace Velmira.Tests.Framework;

public class DeveloperTests
{
    [Fact]
    public void Button_can_be_clicked_until_its_tool_stops_drawing_it()
    {
        using var host = new TestHost("TestSystem");
        var tool = new SceneObject("Tool").Add<Tool>();
        host.RunFrames();

        var buttonCenter = new Vector2(100, Screen.Height - 100);
        host.TapAt(buttonCenter);
        host.RunFrames(5);
        Assert.Equal(1, tool.ClickCount);

        tool.Enabled = false;
        host.RunFrames();
        Assert.Null(Input.Pick(buttonCenter));
    }

    [Fact]
    public void Fade_works_without_a_sprite()
    {
        var transparentRed = new Color(1, 0, 0, 0.5f);
        using var host = new TestHost("TestSystem");
        var fade = new SceneObject("Fade").Add<kx_SystemFade>();
        fade.USE_GUI = true;
        host.RunFrames();

        fade.SetScreenColor(transparentRed);
        host.RunFrames();
        var cover = SceneObject.Find<DeveloperGui>().Self.GetInChildren<Sprite>();
        Assert.Equal(transparentRed, cover.Color);
        Assert.Equal(Screen.Width, cover.Width);

        fade.SetScreenColor(transparentRed with { A = 0 });
        host.RunFrames();
        Assert.False(cover.Self.IsShown);
    }

    public class Tool : Component
    {
        /// <summary>Area of the button. Its y coordinate counts from the top of the screen.</summary>
        static readonly Rect ButtonArea = new(50, 50, 100, 100);

        public int ClickCount;

        protected override void OnFrame()
        {
            DeveloperGui.Text(new Rect(50, 20, 100, 30), "tool");
            if (DeveloperGui.Button(ButtonArea, "click"))
                ClickCount++;
        }
    }
}
