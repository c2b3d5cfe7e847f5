using System.Collections.Concurrent;
using System.Numerics;

namespace Platform;

/// <summary>
/// Plays the game in its real window, following a file with one step per line. If a step takes too long, the game ends
/// with an error.
/// <code>
/// scene NAME                 waits for a scene
/// see OBJECT                 waits until an object is visible
/// tap OBJECT                 taps an object as soon as possible; OBJECT#3 is the third one with that name
/// touch                      taps the center of the screen
/// touch SCENE [OBJECT ...]   taps any of the objects, or otherwise the center, until the scene appears
/// type TEXT                  types into the text field that has the focus
/// wait SECONDS               waits
/// shot FILE                  saves a screenshot
/// swipe UNITS                swipes up by this distance
/// wheel NOTCHES              turns the mouse wheel
/// pace N                     runs the game at N times its normal speed
/// patience SECONDS           sets the maximum time for a step
/// measure                    starts measuring the frames
/// report NAME                prints the measurements
/// </code>
/// </summary>
sealed class Walk
{
    static readonly Vector2 ScreenCenter = new Vector2(Screen.Width, Screen.Height) / 2;

    const float TouchPause = 0.25f;

    const int SwipeFrames = 20;

    readonly Queue<(string Verb, string Argument)> steps = [];
    readonly FrameMeter meter = new();
    readonly ConcurrentQueue<string> errors = [];
    float stepTimeout = 30;
    double stepStartTime;
    double lastTouchTime;
    Vector2? pressedPoint;
    int swipeFrame;

    internal Walk(string file)
    {
        foreach (string line in File.ReadLines(file).Select(static line => line.Trim()))
        {
            bool isComment = line.StartsWith('#');
            if (line.Length == 0 || isComment)
                continue;
            // If a step has no argument, its verb is also stored as the argument.
            string[] words = line.Split(' ', 2);
            steps.Enqueue((words[0], words[^1]));
        }
        Log.ErrorListener = errors.Enqueue;
    }

    /// <summary>The error after the game has ended, or null if all steps succeeded.</summary>
    internal string? Failure
    {
        get
        {
            if (errors.TryPeek(out string? error))
                return error;
            return steps.TryPeek(out var next) ? $"The game ended before \"{next.Verb} {next.Argument}\"." : null;
        }
    }

    /// <summary>Speed of the game, as a multiple of real time.</summary>
    internal int Pace { get; private set; } = 1;

    /// <summary>Continues the walk for one frame. Returns false when the walk is over.</summary>
    internal bool Step()
    {
        meter.CountFrame();
        if (pressedPoint is { } point)
        {
            WindowInput.SendButton(point, isDown: false);
            pressedPoint = null;
        }
        else if (steps.TryPeek(out var step))
        {
            RunStep(step.Verb, step.Argument);
        }
        bool isComplete = steps.Count == 0 && pressedPoint == null;
        return errors.IsEmpty && !isComplete;
    }

    /// <summary>Tries the first step. Removes it on success, and reports an error if it has taken too long.</summary>
    void RunStep(string verb, string argument)
    {
        string? obstacle = TryStep(verb, argument);
        if (obstacle == null)
        {
            Console.WriteLine(verb == argument ? verb : $"{verb} {argument}");
            steps.Dequeue();
            stepStartTime = Clock.Real;
        }
        else if (Clock.Real - stepStartTime > stepTimeout)
        {
            string buttons = string.Join(", ", GetTappableButtons());
            errors.Enqueue($"\"{verb} {argument}\" wasn't possible: {obstacle}. These buttons can be tapped: {buttons}.");
        }
    }

    /// <summary>Tries to do a step. Returns null on success, otherwise the reason why it isn't possible yet.</summary>
    string? TryStep(string verb, string argument)
    {
        switch (verb)
        {
            case "scene":
                return Scenes.Active == argument ? null : $"the scene is \"{Scenes.Active}\"";
            case "see":
                var seen = Find(argument);
                return seen != null && seen.IsShown ? null : "it isn't visible";
            case "tap":
                return Tap(Find(argument));
            case "touch" when argument == verb:
                Press(ScreenCenter);
                return null;
            case "touch":
                string[] names = argument.Split(' ');
                return TouchUntilScene(names[0], buttons: names[1..]);
            case "type":
                WindowInput.SendText(argument);
                return null;
            case "wait":
                return Clock.Real - stepStartTime >= float.Parse(argument) ? null : "the time isn't over";
            case "swipe":
                return Swipe(float.Parse(argument)) ? null : "the swipe isn't over";
            case "wheel":
                WindowInput.SendMove(ScreenCenter);
                WindowInput.SendWheel(float.Parse(argument));
                return null;
            case "pace":
                Pace = int.Parse(argument);
                return null;
            case "patience":
                stepTimeout = float.Parse(argument);
                return null;
            case "measure":
                meter.Begin();
                return null;
            case "report":
                meter.Report(argument);
                return null;
            case "shot":
                Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(argument))!);
                File.WriteAllBytes(argument, WindowHost.Capture(argument.EndsWith(".png", StringComparison.Ordinal)));
                return null;
            default:
                return "unknown step";
        }
    }

    /// <summary>
    /// Taps one of the buttons or the center of the screen. Returns null once the scene has appeared.
    /// </summary>
    string? TouchUntilScene(string scene, string[] buttons)
    {
        if (Scenes.Active == scene)
            return null;
        if (Clock.Real - lastTouchTime >= TouchPause)
        {
            lastTouchTime = Clock.Real;
            if (!TapFirstPossible(buttons))
                Press(ScreenCenter);
        }
        return $"the scene is \"{Scenes.Active}\"";
    }

    /// <summary>Taps the first button that can be tapped. Returns false if there is none.</summary>
    bool TapFirstPossible(string[] buttons)
    {
        foreach (string button in buttons)
        {
            if (Tap(Find(button)) == null)
                return true;
        }
        return false;
    }

    /// <summary>Taps an object. Returns null on success, otherwise the reason why it can't be tapped.</summary>
    string? Tap(SceneObject? target)
    {
        if (target == null)
            return "there is no such object";
        if (TouchMap.FindTouchPoint(target, out string reason) is not { } point)
            return reason;
        WidgetEvents.ForgetClick();
        Press(point);
        return null;
    }

    /// <summary>Simulates one frame of a swipe. Returns true when the swipe is complete.</summary>
    bool Swipe(float distance)
    {
        float progress = 2f * swipeFrame / SwipeFrames - 1;
        var point = new Vector2(Screen.Width, Screen.Height + (distance * progress)) / 2;
        if (swipeFrame == SwipeFrames)
        {
            WindowInput.SendButton(point, isDown: false);
            swipeFrame = 0;
            return true;
        }
        if (swipeFrame == 0)
            WindowInput.SendButton(point, isDown: true);
        else
            WindowInput.SendMove(point);
        swipeFrame++;
        return false;
    }

    void Press(Vector2 point)
    {
        pressedPoint = point;
        WindowInput.SendButton(point, isDown: true);
    }

    /// <summary>Returns the paths of all buttons that can be tapped, for error messages.</summary>
    internal static IEnumerable<string> GetTappableButtons()
    {
        DrawList.Refresh();
        var objects = DrawList.Colliders.ToArray().Select(static collider => collider.Component.Self);
        return objects.Where(CanTapButton).Select(static item => item.Path);
    }

    static bool CanTapButton(SceneObject item) => item.Get<Button>() != null && TouchMap.FindTouchPoint(item, out _) != null;

    /// <summary>
    /// Finds an object by name or path. "Banner#3" is the third sibling with that name, "Banner#3/Ok" its child.
    /// </summary>
    static SceneObject? Find(string path)
    {
        string[] parts = path.Split('#');
        string firstPath = parts[0];
        var firstMatch = SceneObject.Find(firstPath) ?? SceneObject.FindByPath(firstPath);
        if (parts.Length == 1 || firstMatch == null)
            return firstMatch;
        string[] numberAndChild = parts[1].Split('/', 2);
        var siblings = firstMatch.Parent.Children.Where(item => item.Name == firstMatch.Name);
        int number = int.Parse(numberAndChild[0]);
        var match = siblings.ElementAtOrDefault(number - 1);
        return numberAndChild.Length == 1 ? match : match?.FindChild(numberAndChild[1]);
    }
}
