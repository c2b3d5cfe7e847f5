using System.Numerics;

namespace Velmira.Tests.Framework;

public class DeveloperTests
{
    [Fact]
    public void Click_on_a_button_is_reported_once()
    {
        using var host = new TestHost("TestSystem");
        var tool = new SceneObject("Tool").Add<Tool>();
        host.RunFrames();

        host.TapAt(Tool.ButtonCenter);
        Assert.Equal(1, tool.ClickCount);

        host.RunFrames(5);
        Assert.Equal(1, tool.ClickCount);
    }

    [Fact]
    public void Button_disappears_when_its_tool_stops_drawing_it()
    {
        using var host = new TestHost("TestSystem");
        var tool = new SceneObject("Tool").Add<Tool>();
        host.RunFrames();
        Assert.NotNull(Input.Pick(Tool.ButtonCenter));

        tool.Enabled = false;
        host.RunFrames();

        Assert.Null(Input.Pick(Tool.ButtonCenter));
    }

    [Fact]
    public void Fade_without_a_sprite_covers_the_screen_with_a_developer_control()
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

    /// <summary>A developer tool with a single button.</summary>
    public class Tool : Component
    {
        /// <summary>Area of the button. Its y coordinate counts from the top of the screen.</summary>
        static readonly Rect ButtonArea = new(50, 50, 100, 100);

        public int ClickCount;

        /// <summary>Center of the button, in pixels from the lower left corner.</summary>
        public static Vector2 ButtonCenter =>
            new(ButtonArea.X + ButtonArea.Width / 2, Screen.Height - (ButtonArea.Y + ButtonArea.Height / 2));

        protected override void OnFrame()
        {
            DeveloperGui.Text(new Rect(50, 20, 100, 30), "tool");
            if (DeveloperGui.Button(ButtonArea, "click"))
                ClickCount++;
        }
    }
}
