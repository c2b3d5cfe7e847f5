using System.Globalization;
using System.Numerics;

namespace Platform;

/// <summary>
/// Plays the game in its real window from a list of steps, one a line: "scene NAME" waits for a scene, "see OBJECT"
/// for an object to show, "tap OBJECT" taps it as soon as a finger can reach it, "touch" taps the middle of the screen,
/// "touch SCENE" does so until that scene comes, "type TEXT" types into the field, "wait SECONDS", "shot FILE" saves the
/// picture. A step that cannot be done in time ends the game with a failure.
/// </summary>
internal sealed class Walk
{
    private const float Patience = 30;
    private const float TouchPause = 0.25f;

    private readonly Queue<string> steps;
    private readonly List<string> faults = [];
    private double since;
    private double touched;
    private Vector2? pressed;

    internal Walk(string file)
    {
        steps = new Queue<string>(File.ReadLines(file).Select(static l => l.Trim()).Where(static l => l.Length > 0 && l[0] != '#'));
        Log.FaultListener = faults.Add;
    }

    /// <summary>Why the walk ended early, or null.</summary>
    internal string? Failure { get; private set; }

    /// <summary>One frame; false when the walk is over.</summary>
    internal bool Step()
    {
        if (faults.Count > 0)
        {
            Failure = faults[0];
        }
        else if (pressed is { } place)
        {
            WindowInput.SendButton(place, down: false);
            pressed = null;
        }
        else if (steps.TryPeek(out string? step))
        {
            string[] words = step.Split(' ', 2);
            string? obstacle = Try(words[0], words[^1]);
            if (obstacle == null)
            {
                Console.WriteLine(step);
                steps.Dequeue();
                since = Clock.Real;
            }
            else if (Clock.Real - since > Patience)
            {
                Failure = $"\"{step}\" was not possible: {obstacle}.";
            }
        }
        return Failure == null && (steps.Count > 0 || pressed != null);
    }

    /// <summary>Null when the step is done, else what is in its way.</summary>
    private string? Try(string verb, string what)
    {
        switch (verb)
        {
            case "scene":
                return Scenes.Active == what ? null : $"the scene is \"{Scenes.Active}\"";
            case "see":
                var seen = Find(what);
                return seen != null && seen.Shown ? null : "it is not there";
            case "tap":
                return Tap(Find(what));
            case "touch" when what == verb:
                Press(new Vector2(Screen.Width, Screen.Height) / 2);
                return null;
            case "touch" when Scenes.Active != what:
                if (Clock.Real - touched >= TouchPause)
                {
                    touched = Clock.Real;
                    Press(new Vector2(Screen.Width, Screen.Height) / 2);
                }
                return $"the scene is \"{Scenes.Active}\"";
            case "touch":
                return null;
            case "type":
                WindowInput.SendText(what);
                return null;
            case "wait":
                return Clock.Real - since >= float.Parse(what, CultureInfo.InvariantCulture) ? null : "the time is not over";
            case "shot":
                Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(what))!);
                File.WriteAllBytes(what, WindowHost.Capture());
                return null;
            default:
                return "there is no such step";
        }
    }

    private string? Tap(SceneObject? target)
    {
        if (target == null)
        {
            return "it is not there";
        }
        if (TouchMap.PlaceOn(target, out string reason) is not { } place)
        {
            return reason;
        }
        Press(place);
        return null;
    }

    private void Press(Vector2 place)
    {
        pressed = place;
        WindowInput.SendButton(place, down: true);
    }

    private static SceneObject? Find(string path) => SceneObject.Find(path) ?? SceneObject.FindAt(path);
}
