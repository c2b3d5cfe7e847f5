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
    static readonly Color Nothing = new(0, 0, 0, 0);

    static DeveloperGui? instance;

    public SceneObject Part;

    readonly List<SceneObject> parts = [];
    readonly HashSet<SceneObject> clicked = [];
    int used;

    /// <summary>The parts that nobody asked for in this frame go.</summary>
    protected override void OnLateFrame()
    {
        for (int i = used; i < parts.Count; i++)
            parts[i].SetActive(false);
        used = 0;
        clicked.Clear();
    }

    /// <summary>True in the frame in which it is clicked.</summary>
    public static bool Button(Rect place, string text, int size = 20)
    {
        var part = Draw(place, ButtonColor, text, size);
        part.Get<Collider>().Enabled = true;
        return instance!.clicked.Contains(part);
    }

    public static void Text(Rect place, string text, int size = 20) => Draw(place, Nothing, text, size);

    public static void Fill(Rect place, Color color) => Draw(place, color, "", 0);

    static SceneObject Draw(Rect place, Color color, string text, int size)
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
        (box.Width, box.Height, box.Color) = ((int)place.Width, (int)place.Height, color);
        box.Enabled = color.A > 0;
        part.Get<Collider>().Enabled = false;
        var label = part.Child(0).Get<Label>();
        (label.Width, label.Height, label.FontSize, label.Text) = ((int)place.Width, (int)place.Height, Math.Max(size, 1), text);
        return part;
    }

    SceneObject Next()
    {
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
