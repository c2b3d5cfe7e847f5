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

    /// <summary>Template for all controls: buttons, labels and backgrounds.</summary>
    public SceneObject Template;

    readonly List<SceneObject> controls = [];
    readonly HashSet<SceneObject> clickedControls = [];

    /// <summary>Number of controls drawn in <see cref="lastFrame"/>.</summary>
    int drawnControlCount;

    /// <summary>The most recent frame in which anything was drawn.</summary>
    int lastFrame;

    /// <summary>Hides the controls that weren't drawn in this frame.</summary>
    protected override void OnLateFrame()
    {
        int firstUnused = lastFrame == Clock.Frame ? drawnControlCount : 0;
        for (int i = firstUnused; i < controls.Count; i++)
            controls[i].SetActive(false);
        clickedControls.Clear();
    }

    /// <summary>Draws a button. Returns true in the frame in which it is clicked.</summary>
    public static bool Button(Rect area, string text, int size = 20)
    {
        var control = Draw(area, ButtonColor, text, size);
        control.Get<Collider>().Enabled = true;
        return GetInstance().clickedControls.Contains(control);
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
        var control = GetInstance().GetNextControl();
        control.Name = text;
        float centerX = area.X + area.Width / 2;
        float centerY = area.Y + area.Height / 2;
        control.Position = new Vector3(centerX - Screen.Width / 2, Screen.Height / 2 - centerY, 0);
        control.Get<Collider>().Enabled = false;

        var background = control.Get<Sprite>();
        background.Width = (int)area.Width;
        background.Height = (int)area.Height;
        background.Color = color ?? new Color(1, 1, 1);
        background.Enabled = color != null;

        var label = control.GetInChildren<Label>();
        label.Width = (int)area.Width;
        label.Height = (int)area.Height;
        label.FontSize = Math.Max(size, 1);
        label.Text = text;

        return control;
    }

    SceneObject GetNextControl()
    {
        if (lastFrame != Clock.Frame)
        {
            lastFrame = Clock.Frame;
            drawnControlCount = 0;
        }

        if (drawnControlCount == controls.Count)
        {
            var newControl = Template.Clone();
            newControl.SetParent(Self);
            newControl.Get<Button>().Click.Add(() => clickedControls.Add(newControl));
            controls.Add(newControl);
        }

        var control = controls[drawnControlCount++];
        control.SetActive(true);
        return control;
    }
}
