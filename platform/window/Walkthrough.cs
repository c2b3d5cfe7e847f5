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
/// click X Y                  taps a pixel, counted from the upper left corner of a screenshot
/// touch                      taps the center of the screen
/// touch SCENE [OBJECT ...]   taps any of the objects, or otherwise the center, until the scene appears
/// type TEXT                  types into the focused text field
/// wait SECONDS               waits
/// shot FILE                  saves a screenshot, as a .jpg or .png file
/// width PIXELS               takes the next screenshots as in a window of this width. The default is 640
/// swipe UNITS                swipes up by this distance; a list then continues to scroll for a moment
/// wheel NOTCHES              turns the mouse wheel
/// pace N                     runs the game at N times its normal speed
/// patience SECONDS           sets the maximum time for a step
/// measure                    starts measuring the frames
/// report NAME                prints the measurements
/// close                      closes the window, as players do
/// </code>
/// OBJECT is the name or path of an object in the running game. Code renames some objects of the scene file, such as
/// rows. To see all buttons that can be tapped, look at the error of a step that isn't possible.
/// </summary>
sealed class Walkthrough
{
    static readonly Vector2 ScreenCenter = new Vector2(Screen.Width, Screen.Height) / 2;

    const float TouchPause = 0.25f;

    const int SwipeFrames = 20;

    /// <summary>
    /// Returned when a step is completed. Any other return value is the reason why the step isn't possible yet.
    /// </summary>
    const string? Done = null;

    readonly Queue<Step> steps = [];
    readonly FrameMeter meter = new();
    readonly ConcurrentQueue<string> errors = [];
    float stepTimeout = 30;
    int screenshotWidth = Screen.Width;
    double stepStartTime;
    double lastTouchTime;
    Vector2? pressedPoint;
    int swipeFrame;

    internal Walkthrough(string file)
    {
        foreach (string line in File.ReadLines(file).Select(static line => line.Trim()))
        {
            bool isComment = line.StartsWith('#');
            if (line.Length == 0 || isComment)
                continue;

            string[] words = line.Split(' ', 2);
            string argument = words.Length > 1 ? words[1] : "";
            steps.Enqueue(new Step(words[0], argument));
        }

        Log.ErrorListener = errors.Enqueue;
    }

    /// <summary>Why the walkthrough failed, or null if it didn't. Read this after the game has ended.</summary>
    internal string? Failure
    {
        get
        {
            if (errors.TryPeek(out string? error))
                return error;
            return steps.TryPeek(out var next) ? $"The game ended before \"{next}\"." : null;
        }
    }

    /// <summary>Plays one frame. Returns false when the walkthrough is over.</summary>
    internal bool RunFrame()
    {
        meter.CountFrame();

        if (pressedPoint is { } point)
        {
            WindowInput.SendButton(point, isDown: false);
            pressedPoint = null;
        }
        else if (steps.TryPeek(out var step))
        {
            RunStep(step);
        }

        bool isComplete = steps.Count == 0 && pressedPoint == null;
        return errors.IsEmpty && !isComplete;
    }

    /// <summary>Tries the first step. Removes it on success, and reports an error if it has taken too long.</summary>
    void RunStep(Step step)
    {
        string? result = TryStep(step.Verb, step.Argument);
        if (result == Done)
        {
            Console.WriteLine(step);
            steps.Dequeue();
            stepStartTime = Clock.Real;
        }
        else if (step.Verb != "wait" && Clock.Real - stepStartTime > stepTimeout)
        {
            string buttons = string.Join(", ", GetTappableButtons());
            errors.Enqueue($"\"{step}\" wasn't possible: {result}. These buttons can be tapped: {buttons}.");
        }
    }

    /// <summary>Tries a step. Returns <see cref="Done"/>, or the reason why the step isn't possible yet.</summary>
    string? TryStep(string verb, string argument)
    {
        switch (verb)
        {
            case "scene":
                return Scenes.Active == argument ? Done : $"the scene is \"{Scenes.Active}\"";
            case "see":
                var seen = Find(argument);
                return seen != null && seen.IsShown ? Done : "it isn't visible";
            case "tap":
                return Tap(FindTouchable(argument));
            case "click":
                string[] pixel = argument.Split(' ');
                Press(new Vector2(float.Parse(pixel[0]), Screen.Height - float.Parse(pixel[1])));
                return Done;
            case "touch" when argument.Length == 0:
                Press(ScreenCenter);
                return Done;
            case "touch":
                string[] names = argument.Split(' ');
                return TapTowardScene(names[0], buttons: names[1..]);
            case "type":
                WindowInput.SendText(argument);
                return Done;
            case "wait":
                return Clock.Real - stepStartTime >= float.Parse(argument) ? Done : "the time isn't over";
            case "swipe":
                return ContinueSwipe(float.Parse(argument)) ? Done : "the swipe isn't over";
            case "wheel":
                WindowInput.SendMove(ScreenCenter);
                WindowInput.SendWheel(float.Parse(argument));
                return Done;
            case "pace":
                WindowHost.GameSpeed = int.Parse(argument);
                return Done;
            case "patience":
                stepTimeout = float.Parse(argument);
                return Done;
            case "measure":
                meter.Begin();
                return Done;
            case "report":
                meter.Report(argument);
                return Done;
            case "close":
                WindowInput.SendClose();
                return Done;
            case "shot":
                Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(argument))!);
                bool isPng = argument.EndsWith(".png", StringComparison.Ordinal);
                File.WriteAllBytes(argument, WindowHost.Capture(isPng, screenshotWidth));
                return Done;
            case "width":
                screenshotWidth = int.Parse(argument);
                return Done;
            default:
                return "unknown step";
        }
    }

    /// <summary>
    /// Taps one of the buttons or the center of the screen, unless the scene has already appeared. Returns
    /// <see cref="Done"/> if it has, otherwise the name of the current scene for the error message.
    /// </summary>
    string? TapTowardScene(string scene, string[] buttons)
    {
        if (Scenes.Active == scene)
            return Done;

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
            if (Tap(FindTouchable(button)) == Done)
                return true;
        }

        return false;
    }

    /// <summary>Taps an object. Returns <see cref="Done"/>, or the reason why the object can't be tapped.</summary>
    string? Tap(SceneObject? target)
    {
        if (target == null)
            return "there is no such object";
        if (TouchMap.FindTouchPoint(target, out string reason) is not { } point)
            return reason;

        // The steps may follow each other faster than a player's taps. Don't ignore this tap as part of a double tap.
        WidgetEvents.ForgetLastTap();
        Press(point);
        return Done;
    }

    /// <summary>Simulates one frame of a swipe. Returns true when the swipe is complete.</summary>
    bool ContinueSwipe(float distance)
    {
        // From -1 to 1, so that the touch passes the center halfway.
        float progress = 2f * swipeFrame / SwipeFrames - 1;
        var point = ScreenCenter + new Vector2(0, distance / 2 * progress);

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

    /// <summary>Finds the object to tap. If several have the same name, skips those without a collider.</summary>
    static SceneObject? FindTouchable(string path)
    {
        var match = SceneObject.Search(path, static (item, path) => item.MatchesPath(path) && item.Get<Collider>() != null ? item : null);
        return match ?? Find(path);
    }

    /// <summary>
    /// Finds an object by name or path. "Banner#3" is the third sibling with that name, "Banner#3/Ok" its child.
    /// </summary>
    static SceneObject? Find(string path)
    {
        var (firstPath, number, childPath) = ParsePath(path);
        var firstMatch = SceneObject.Find(firstPath) ?? SceneObject.FindByPath(firstPath);
        if (number == null || firstMatch == null)
            return firstMatch;

        var siblings = firstMatch.Parent.Children.Where(item => item.Name == firstMatch.Name);
        var match = siblings.ElementAtOrDefault(number.Value - 1);
        return childPath == null ? match : match?.FindChild(childPath);
    }

    /// <summary>Splits "Banner#3/Ok" into "Banner", 3 and "Ok". The number and the child are optional.</summary>
    static (string FirstPath, int? Number, string? ChildPath) ParsePath(string path)
    {
        string[] parts = path.Split('#');
        if (parts.Length == 1)
            return (path, null, null);
        string[] numberAndChild = parts[1].Split('/', 2);
        return (parts[0], int.Parse(numberAndChild[0]), numberAndChild.ElementAtOrDefault(1));
    }

    /// <param name="Argument">The rest of the line, or "".</param>
    readonly record struct Step(string Verb, string Argument)
    {
        public override string ToString() => Argument.Length == 0 ? Verb : $"{Verb} {Argument}";
    }
}
