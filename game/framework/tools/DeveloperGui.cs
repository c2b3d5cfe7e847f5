using System.Numerics;

namespace Velmira;

/// <summary>
/// Buttons and texts that are there only in the frames that ask for them, above everything: for developers' tools, which
/// have no scene file. Places are in pixels from the upper left.
/// </summary>
[StepOrder(int.MaxValue)]
public class DeveloperGui : Component
{
    static readonly Color ButtonColor = new(0.15f, 0.15f, 0.2f, 0.85f);

    static DeveloperGui? instance;

    public SceneObject Part;

    readonly List<SceneObject> parts = [];
    readonly HashSet<SceneObject> clicked = [];

    /// <summary>How many parts were drawn in that frame.</summary>
    int usedParts, lastFrame;

    /// <summary>The parts that nobody asked for in this frame go.</summary>
    protected override void OnLateFrame()
    {
        for (int i = lastFrame == Clock.Frame ? usedParts : 0; i < parts.Count; i++)
            parts[i].SetActive(false);
        clicked.Clear();
    }

    /// <summary>True in the frame in which it is clicked.</summary>
    public static bool Button(Rect area, string text, int size = 20)
    {
        var part = Draw(area, ButtonColor, text, size);
        part.Get<Collider>().Enabled = true;
        return instance!.clicked.Contains(part);
    }

    /// <summary>Without a box behind it.</summary>
    public static void Text(Rect area, string text, int size = 20) => Draw(area, null, text, size);

    public static void Fill(Rect area, Color color) => Draw(area, color, "", 0);

    static SceneObject Draw(Rect area, Color? color, string text, int size)
    {
        if (instance == null)
        {
            instance = kx_uo.GetInstance<DeveloperGui>("KXR/DeveloperGui");
            instance.Self.Keep();
        }
        var part = instance.GetNextPart();
        part.Position = new Vector3(area.X + area.Width / 2 - Screen.Width / 2, Screen.Height / 2 - area.Y - area.Height / 2, 0);
        part.Name = text;
        var background = part.Get<Sprite>();
        (background.Width, background.Height, background.Color) = ((int)area.Width, (int)area.Height, color ?? new Color(1, 1, 1));
        background.Enabled = color != null;
        part.Get<Collider>().Enabled = false;
        var label = part.GetInChildren<Label>();
        (label.Width, label.Height, label.FontSize, label.Text) = ((int)area.Width, (int)area.Height, Math.Max(size, 1), text);
        return part;
    }

    SceneObject GetNextPart()
    {
        if (lastFrame != Clock.Frame)
            (lastFrame, usedParts) = (Clock.Frame, 0);
        if (usedParts == parts.Count)
        {
            var newPart = Part.Clone();
            newPart.SetParent(Self);
            newPart.Get<Button>().Click.Add(() => clicked.Add(newPart));
            parts.Add(newPart);
        }
        var part = parts[usedParts++];
        part.SetActive(true);
        return part;
    }
}
