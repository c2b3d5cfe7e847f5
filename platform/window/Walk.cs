using System.Collections.Concurrent;
using System.Numerics;

namespace Platform;

/// <summary>
/// Plays the game in its real window from a list of steps, one a line: "scene NAME" waits for a scene, "see OBJECT"
/// for an object to show, "tap OBJECT" taps it as soon as a finger can reach it ("tap OBJECT#3" the third of that name
/// at its place), "touch" taps the middle of the screen, "touch SCENE" does so until that scene comes and "touch SCENE
/// OBJECT OBJECT" taps any of those instead where a finger can reach it, "type TEXT" types into the field,
/// "wait SECONDS", "shot FILE" saves the picture, "swipe UNITS" moves a finger up from the middle, "wheel NOTCHES" turns
/// the mouse wheel there, "pace N" lets N times as many frames pass, "patience SECONDS" tells how long a step may take,
/// "measure" begins to measure and "report NAME" prints what the frames since then took. A step that cannot be done in
/// time ends the game with a failure.
/// </summary>
sealed class Walk
{
    const float TouchPause = 0.25f;

    const int SwipeFrames = 20;

    readonly Queue<(string Verb, string What)> steps;
    readonly FrameMeter meter = new();
    readonly ConcurrentQueue<string> errors = [];
    float stepTimeout = 30;
    double stepStartTime;
    double lastTouchTime;
    Vector2? pressedPoint;
    int swipeFrame;

    internal Walk(string file)
    {
        var lines = File.ReadLines(file).Select(static l => l.Trim()).Where(static l => l.Length > 0 && l[0] != '#');
        steps = new(lines.Select(static l => l.Split(' ', 2)).Select(static words => (words[0], words[^1])));
        Log.ErrorListener = errors.Enqueue;
    }

    /// <summary>Once the game has ended: what went wrong, or null.</summary>
    internal string? Failure => errors.TryPeek(out string? fault) ? fault
        : steps.TryPeek(out var next) ? $"The game ended before \"{next.Verb} {next.What}\"." : null;

    /// <summary>How many frames pass in the time of one.</summary>
    internal int Pace { get; private set; } = 1;

    /// <summary>One frame; false when the walk is over.</summary>
    internal bool Step()
    {
        meter.CountFrame();
        if (pressedPoint is { } point)
        {
            WindowInput.SendButton(point, down: false);
            pressedPoint = null;
        }
        else if (steps.TryPeek(out var step))
        {
            string? obstacle = TryStep(step.Verb, step.What);
            if (obstacle == null)
            {
                Console.WriteLine(step.Verb == step.What ? step.Verb : $"{step.Verb} {step.What}");
                steps.Dequeue();
                stepStartTime = Clock.Real;
            }
            else if (Clock.Real - stepStartTime > stepTimeout)
            {
                errors.Enqueue($"\"{step.Verb} {step.What}\" was not possible: {obstacle}. A finger reaches: {string.Join(", ", Buttons())}.");
            }
        }
        return errors.IsEmpty && (steps.Count > 0 || pressedPoint != null);
    }

    /// <summary>Null when the step is done, else what is in its way.</summary>
    string? TryStep(string verb, string what)
    {
        switch (verb)
        {
            case "scene":
                return Scenes.Active == what ? null : $"the scene is \"{Scenes.Active}\"";
            case "see":
                var seen = Find(what);
                return seen != null && seen.IsShown ? null : "it is not there";
            case "tap":
                return Tap(Find(what));
            case "touch" when what == verb:
                Press(new Vector2(Screen.Width, Screen.Height) / 2);
                return null;
            case "touch":
                return TouchUntilScene(what.Split(' '));
            case "type":
                WindowInput.SendText(what);
                return null;
            case "wait":
                return Clock.Real - stepStartTime >= float.Parse(what) ? null : "the time is not over";
            case "swipe":
                return Swipe(float.Parse(what)) ? null : "the finger still moves";
            case "wheel":
                WindowInput.SendMove(new Vector2(Screen.Width, Screen.Height) / 2);
                WindowInput.SendWheel(float.Parse(what));
                return null;
            case "pace":
                Pace = int.Parse(what);
                return null;
            case "patience":
                stepTimeout = float.Parse(what);
                return null;
            case "measure":
                meter.Begin();
                return null;
            case "report":
                meter.Report(what);
                return null;
            case "shot":
                Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(what))!);
                File.WriteAllBytes(what, WindowHost.Capture(what.EndsWith(".png", StringComparison.Ordinal)));
                return null;
            default:
                return "there is no such step";
        }
    }

    string? TouchUntilScene(string[] sceneAndButtons)
    {
        if (Scenes.Active == sceneAndButtons[0])
            return null;
        if (Clock.Real - lastTouchTime >= TouchPause)
        {
            lastTouchTime = Clock.Real;
            if (!sceneAndButtons.Skip(1).Any(button => Tap(Find(button)) == null))
                Press(new Vector2(Screen.Width, Screen.Height) / 2);
        }
        return $"the scene is \"{Scenes.Active}\"";
    }

    string? Tap(SceneObject? target)
    {
        if (target == null)
            return "it is not there";
        if (TouchMap.FindTouchPoint(target, out string reason) is not { } point)
            return reason;
        WidgetEvents.ForgetClick();
        Press(point);
        return null;
    }

    /// <summary>One frame of it; true when the finger has left the screen.</summary>
    bool Swipe(float distance)
    {
        var point = new Vector2(Screen.Width, Screen.Height + (distance * (2f * swipeFrame / SwipeFrames - 1))) / 2;
        switch (swipeFrame++)
        {
            case 0:
                WindowInput.SendButton(point, down: true);
                return false;
            case < SwipeFrames:
                WindowInput.SendMove(point);
                return false;
            default:
                WindowInput.SendButton(point, down: false);
                swipeFrame = 0;
                return true;
        }
    }

    void Press(Vector2 point)
    {
        pressedPoint = point;
        WindowInput.SendButton(point, down: true);
    }

    internal static IEnumerable<string> Buttons()
    {
        DrawList.Refresh();
        return DrawList.Colliders.ToArray().Select(static collider => collider.Item.Self)
            .Where(static self => self.Get<Button>() != null && TouchMap.FindTouchPoint(self, out _) != null).Select(static self => self.Path);
    }

    /// <summary>"Banner#3" is the third of its brothers of that name, "Banner#3/Ok" a child of it.</summary>
    static SceneObject? Find(string path)
    {
        string[] parts = path.Split('#');
        var first = SceneObject.Find(parts[0]) ?? SceneObject.FindByPath(parts[0]);
        if (parts.Length == 1 || first == null)
            return first;
        string[] rest = parts[1].Split('/', 2);
        var sibling = first.Parent.Children.Where(item => item.Name == first.Name)
            .ElementAtOrDefault(int.Parse(rest[0]) - 1);
        return rest.Length == 1 ? sibling : sibling?.FindChild(rest[1]);
    }
}
