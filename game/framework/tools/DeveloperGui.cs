using System.Numerics;

namespace Velmira;

/// <summary>
/// Immediate-mode GUI for developer tools: buttons and text must be redrawn every frame. They appear in front of
/// everything else. Positions are in pixels from the upper left corner.
/// </summary>
[StepOrder(int.MaxValue)]
public class DeveloperGui : Component
{
    static readonly Color ButtonColor = new(0.15f, 0.15f, 0.2f, 0.85f);

    static DeveloperGui? instance;

    /// <summary>Template for all buttons and texts.</summary>
    public SceneObject Part;

    readonly List<SceneObject> controls = [];
    readonly HashSet<SceneObject> clickedParts = [];

    /// <summary>Number of parts drawn in <see cref="lastFrame"/>.</summary>
    int drawnPartCount;

    /// <summary>The most recent frame in which anything was drawn.</summary>
    int lastFrame;

    /// <summary>Hides the parts that weren't drawn in this frame.</summary>
    protected override void OnLateFrame()
    {
        int firstUnused = lastFrame == Clock.Frame ? drawnPartCount : 0;
        for (int i = firstUnused; i < controls.Count; i++)
            controls[i].SetActive(false);
        clickedParts.Clear();
    }

    /// <summary>Draws a button. Returns true in the frame in which it is clicked.</summary>
    public static bool Button(Rect area, string text, int size = 20)
    {
        var part = Draw(area, ButtonColor, text, size);
        part.Get<Collider>().Enabled = true;
        return GetInstance().clickedParts.Contains(part);
    }

    /// <summary>Draws text without a background.</summary>
    public static void Text(Rect area, string text, int size = 20) => Draw(area, color: null, text, size);

    public static void Fill(Rect area, Color color) => Draw(area, color, text: "", size: 0);

    static DeveloperGui GetInstance()
    {
        if (instance == null)
        {
            instance = kx_uo.GetInstance<DeveloperGui>("KXR/DeveloperGui");
            instance.Self.Keep();
        }
        return instance;
    }

    /// <param name="color">The background color. Null for no background.</param>
    static SceneObject Draw(Rect area, Color? color, string text, int size)
    {
        var part = GetInstance().GetNextControl();
        part.Name = text;
        float centerX = area.X + area.Width / 2;
        float centerY = area.Y + area.Height / 2;
        part.Position = new Vector3(centerX - Screen.Width / 2, Screen.Height / 2 - centerY, 0);
        part.Get<Collider>().Enabled = false;

        var background = part.Get<Sprite>();
        background.Width = (int)area.Width;
        background.Height = (int)area.Height;
        background.Color = color ?? new Color(1, 1, 1);
        background.Enabled = color != null;

        var label = part.GetInChildren<Label>();
        label.Width = (int)area.Width;
        label.Height = (int)area.Height;
        label.FontSize = Math.Max(size, 1);
        label.Text = text;
        return part;
    }

    SceneObject GetNextControl()
    {
        if (lastFrame != Clock.Frame)
        {
            lastFrame = Clock.Frame;
            drawnPartCount = 0;
        }
        if (drawnPartCount == controls.Count)
        {
            var newPart = Part.Clone();
            newPart.SetParent(Self);
            newPart.Get<Button>().Click.Add(() => clickedParts.Add(newPart));
            controls.Add(newPart);
        }
        var part = controls[drawnPartCount++];
        part.SetActive(true);
        return part;
    }
}
