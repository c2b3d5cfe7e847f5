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
    int used, frame;

    /// <summary>The parts that nobody asked for in this frame go.</summary>
    protected override void OnLateFrame()
    {
        for (int i = frame == Clock.Frame ? used : 0; i < parts.Count; i++)
            parts[i].SetActive(false);
        clicked.Clear();
    }

    /// <summary>True in the frame in which it is clicked.</summary>
    public static bool Button(Rect place, string text, int size = 20)
    {
        var part = Draw(place, ButtonColor, text, size);
        part.Get<Collider>().Enabled = true;
        return instance!.clicked.Contains(part);
    }

    /// <summary>Without a box behind it.</summary>
    public static void Text(Rect place, string text, int size = 20) => Draw(place, null, text, size);

    public static void Fill(Rect place, Color color) => Draw(place, color, "", 0);

    static SceneObject Draw(Rect place, Color? color, string text, int size)
    {
        if (instance == null)
        {
            instance = kx_uo.GetInstance<DeveloperGui>("KXR/DeveloperGui");
            instance.Self.Keep();
        }
        var part = instance.Next();
        part.Position = new Vector3(place.X + place.Width / 2 - Screen.Width / 2, Screen.Height / 2 - place.Y - place.Height / 2, 0);
        part.Name = text;
        var box = part.Get<Sprite>();
        (box.Width, box.Height, box.Color) = ((int)place.Width, (int)place.Height, color ?? new Color(1, 1, 1));
        box.Enabled = color != null;
        part.Get<Collider>().Enabled = false;
        var label = part.GetInChildren<Label>();
        (label.Width, label.Height, label.FontSize, label.Text) = ((int)place.Width, (int)place.Height, Math.Max(size, 1), text);
        return part;
    }

    SceneObject Next()
    {
        if (frame != Clock.Frame)
            (frame, used) = (Clock.Frame, 0);
        if (used == parts.Count)
        {
            var made = Part.Clone();
            made.SetParent(Self);
            made.Get<Button>().Click.Add(() => clicked.Add(made));
            parts.Add(made);
        }
        var part = parts[used++];
        part.SetActive(true);
        return part;
    }
}
