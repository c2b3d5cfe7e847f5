using System.Numerics;
using System.Runtime.CompilerServices;

namespace Platform;

/// <summary>Runs the game without a window, frame by frame, and plays it as a finger would.</summary>
public sealed class TestHost : IDisposable
{
    /// <summary>How long a frame waits for requests in flight.</summary>
    static readonly TimeSpan RequestTimeout = TimeSpan.FromMinutes(1);

    readonly List<string> errors = [];
    readonly string folder = Directory.CreateTempSubdirectory("velmira-test-").FullName;
    DateTime startTime = DateTime.UtcNow;

    /// <summary>
    /// A fresh world with repeatable chance; the scenes are loaded one after the other, with a frame of each.
    /// </summary>
    public TestHost(params string[] scenes)
    {
        Log.Listener = LogLines.Add;
        Log.ErrorListener = errors.Add;
        AudioDevice.ClipStarted = PlayedClips.Add;
        Files.Use(folder);
        ContentFolder.AddTestContent();
        Resources.UnloadTemplates();
        World.Reset();
        StaticFields.Restore();
        Clock.Reset(() => UtcNow);
        Rng.Seed(1);
        try
        {
            foreach (string scene in scenes)
                LoadScene(scene);
        }
        catch
        {
            AllowErrors = true;
            Dispose();
            throw;
        }
    }

    /// <summary>What <see cref="Clock.UtcNow"/> tells; it moves on with the frames.</summary>
    public DateTime UtcNow
    {
        get => startTime.AddSeconds(Clock.Real);
        set => startTime = value.AddSeconds(-Clock.Real);
    }

    /// <summary>Lets frames go on while requests are in flight, and keeps their answers back.</summary>
    public bool HoldAnswers
    {
        get => CallbackQueue.IsPaused;
        set => CallbackQueue.IsPaused = value;
    }

    /// <summary>The names of all clips that were played.</summary>
    public List<string> PlayedClips { get; } = [];

    public List<string> LogLines { get; } = [];

    /// <summary>Keeps logged faults from failing the test.</summary>
    public bool AllowErrors { get; set; }

    /// <summary>Every unresolved class, field, name, path or method of all scene files and templates.</summary>
    public static List<string> CheckFiles()
    {
        using var host = new TestHost { AllowErrors = true };
        return FileCheck.Run();
    }

    public void Frames(int n = 1)
    {
        for (int i = 0; i < n; i++)
            Run(Clock.FrameLength, 1);
    }

    /// <summary>One frame of another length, with as many fixed steps as fit.</summary>
    public void Step(float seconds) => Run(seconds, (int)((seconds + Clock.Tolerance) / Clock.FixedDelta));

    /// <summary>Runs frames until the condition holds; throws, with the condition, when it never does.</summary>
    public void Until(
        Func<bool> condition, int max = 600, [CallerArgumentExpression(nameof(condition))] string description = "")
    {
        for (int i = 0; !condition(); i++)
        {
            if (i == max)
                throw new TimeoutException($"Within {max} frames this never held: {description}. The scene is {Scenes.Active}; a finger reaches: {string.Join(", ", Walk.Buttons())}.");
            Frames();
        }
    }

    /// <summary>By name or "Parent/Name", hidden ones too; throws when there is none.</summary>
    public SceneObject Get(string path) =>
        SceneObject.Find(path) ?? SceneObject.FindByPath(path) ?? throw new ArgumentException($"There is no object \"{path}\".");

    public void Tap(string path) => Tap(Get(path));

    /// <summary>Presses the object where a finger reaches it; throws, with the reason, when none can.</summary>
    public void Tap(SceneObject target)
    {
        var point = TouchMap.FindTouchPoint(target, out string reason)
            ?? throw new InvalidOperationException($"\"{target.Path}\" can't be tapped: {reason}.");
        WidgetEvents.ForgetClick();
        TapAt(point);
    }

    /// <summary>Takes two frames; the click comes in the second. Soon after another one there it may be the second of a double tap.</summary>
    public void TapAt(Vector2 pixel)
    {
        Input.Feed(new InputEvent(InputKind.Press, 0, pixel));
        Frames();
        Input.Feed(new InputEvent(InputKind.Release, 0, pixel));
        Frames();
    }

    /// <summary>Moves a finger over the screen and lifts it at the end.</summary>
    public void Drag(Vector2 from, Vector2 to, int frames = 10)
    {
        Input.Feed(new InputEvent(InputKind.Press, 0, from));
        Frames();
        for (int i = 1; i <= frames; i++)
        {
            Input.Feed(new InputEvent(InputKind.Move, 0, Vector2.Lerp(from, to, (float)i / frames)));
            Frames();
        }
        Input.Feed(new InputEvent(InputKind.Release, 0, to));
        Frames();
    }

    /// <summary>Taps a text field and types at the end of its text. The player stays in the field.</summary>
    public void Type(string path, string text)
    {
        Tap(path);
        Input.Feed(new InputEvent(InputKind.Text, Text: text));
        Frames();
    }

    /// <summary>The text of the first label on the object or below it.</summary>
    public string Text(string path)
    {
        var label = Get(path).GetInChildren<Label>(hidden: true);
        return label != null ? label.Text : throw new ArgumentException($"\"{path}\" has no label.");
    }

    /// <summary>Ends the world as quitting does.</summary>
    public void Dispose()
    {
        Scenes.EndAll(includePersistent: true);
        Log.Listener = Log.ErrorListener = null;
        AudioDevice.ClipStarted = null;
        Transfer.CancelAll();
        World.Reset();
        Directory.Delete(folder, recursive: true);
        ThrowOnErrors();
    }

    void LoadScene(string scene)
    {
        if (Scenes.Load(scene) == null)
            throw new ArgumentException($"There is no scene \"{scene}\".");
        World.FinishFrame();
        Frames();
    }

    void Run(float length, int fixedSteps)
    {
        if (!HoldAnswers && !Transfer.WaitForAll(RequestTimeout))
            throw new TimeoutException($"A request was not answered within {RequestTimeout.TotalSeconds} seconds.");
        World.RunFrame(length, fixedSteps);
        World.FinishFrame();
        ThrowOnErrors();
    }

    void ThrowOnErrors()
    {
        if (errors.Count > 0 && !AllowErrors)
        {
            string text = string.Join('\n', errors);
            errors.Clear();
            throw new InvalidOperationException(text);
        }
    }
}
