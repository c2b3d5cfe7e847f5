using System.Numerics;
using System.Runtime.CompilerServices;

namespace Platform;

/// <summary>Runs the game without a window, frame by frame, and simulates touch input.</summary>
public sealed class TestHost : IDisposable
{
    /// <summary>Maximum time to wait for pending requests before each frame.</summary>
    static readonly TimeSpan RequestTimeout = TimeSpan.FromMinutes(1);

    readonly List<string> errors = [];
    readonly string folder = Directory.CreateTempSubdirectory("velmira-test-").FullName;
    DateTime startTime = DateTime.UtcNow;

    /// <summary>
    /// Starts the engine with no objects and a fixed random seed. Loads the given scenes one after another and runs one
    /// frame of each.
    /// </summary>
    public TestHost(params string[] scenes)
    {
        Log.Listener = LogLines.Add;
        Log.ErrorListener = errors.Add;
        AudioDevice.ClipStarted = PlayedClips.Add;

        Files.UseFolder(folder);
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

    /// <summary>The value of <see cref="Clock.UtcNow"/>. It advances with the frames.</summary>
    public DateTime UtcNow
    {
        get => startTime.AddSeconds(Clock.Real);
        set => startTime = value.AddSeconds(-Clock.Real);
    }

    /// <summary>Whether to hold back responses to requests. By default, all arrive before the next frame.</summary>
    public bool HoldResponses
    {
        get => CallbackQueue.IsPaused;
        set => CallbackQueue.IsPaused = value;
    }

    /// <summary>Names of all clips played so far.</summary>
    public List<string> PlayedClips { get; } = [];

    public List<string> LogLines { get; } = [];

    /// <summary>Whether errors may be logged. By default, they make the test fail.</summary>
    public bool AllowErrors { get; set; }

    /// <summary>
    /// Checks all scene files and templates. Returns an error for each class, field, object, asset or method that
    /// doesn't exist.
    /// </summary>
    public static List<string> CheckFiles()
    {
        using var host = new TestHost { AllowErrors = true };
        return FileCheck.Run();
    }

    public void RunFrames(int count = 1)
    {
        for (int i = 0; i < count; i++)
            Run(Clock.FrameLength, fixedSteps: 1);
    }

    /// <summary>Runs one frame of the given length, with as many fixed steps as fit into it.</summary>
    public void Step(float seconds) => Run(seconds, (int)((seconds + Clock.Tolerance) / Clock.FixedDelta));

    /// <summary>
    /// Runs frames until a condition is true. Throws a <see cref="TimeoutException"/> after <paramref name="max"/>
    /// frames.
    /// </summary>
    public void RunUntil(
        Func<bool> condition, int max = 600, [CallerArgumentExpression(nameof(condition))] string description = "")
    {
        for (int i = 0; !condition(); i++)
        {
            if (i == max)
            {
                throw new TimeoutException(
                    $"Timeout after {max} frames. Expected: {description}. "
                    + $"The scene is {Scenes.Active}. These buttons can be tapped: {string.Join(", ", Walkthrough.GetTappableButtons())}.");
            }

            RunFrames();
        }
    }

    /// <summary>
    /// Finds an object by name or by a path such as "Parent/Name", even if it is hidden. Throws if it doesn't exist.
    /// </summary>
    public SceneObject Get(string path) => SceneObject.Find(path) ?? SceneObject.FindByPath(path)
        ?? throw new ArgumentException($"Object \"{path}\" not found.");

    public void Tap(string path) => Tap(Get(path));

    /// <summary>Taps an object. If the player couldn't tap it, throws an exception with the reason.</summary>
    public void Tap(SceneObject target)
    {
        var point = TouchMap.FindTouchPoint(target, out string reason)
            ?? throw new InvalidOperationException($"\"{target.Path}\" can't be tapped: {reason}.");

        // Tests tap faster than players. Don't ignore this tap as part of a double tap.
        WidgetEvents.ForgetLastTap();
        TapAt(point);
    }

    /// <summary>
    /// Taps a pixel. This takes two frames, and the click happens in the second. Unlike <see cref="Tap(string)"/>, this
    /// can complete a double tap.
    /// </summary>
    public void TapAt(Vector2 pixel)
    {
        Input.Enqueue(new InputEvent(InputKind.Press, TouchId: 0, pixel));
        RunFrames();
        Input.Enqueue(new InputEvent(InputKind.Release, TouchId: 0, pixel));
        RunFrames();
    }

    /// <summary>Drags from one pixel to another.</summary>
    public void Drag(Vector2 from, Vector2 to, int frames = 10)
    {
        Input.Enqueue(new InputEvent(InputKind.Press, TouchId: 0, from));
        RunFrames();

        for (int i = 1; i <= frames; i++)
        {
            Input.Enqueue(new InputEvent(InputKind.Move, TouchId: 0, Vector2.Lerp(from, to, (float)i / frames)));
            RunFrames();
        }

        Input.Enqueue(new InputEvent(InputKind.Release, TouchId: 0, to));
        RunFrames();
    }

    /// <summary>Taps a text field and types at the end of its text. The field keeps focus.</summary>
    public void Type(string path, string text)
    {
        Tap(path);
        Input.Enqueue(new InputEvent(InputKind.Text, Text: text));
        RunFrames();
    }

    /// <summary>Returns the text of the first label on an object or its children, even if it is hidden.</summary>
    public string Text(string path)
    {
        var label = Get(path).GetInChildren<Label>(includeHidden: true);
        return label != null ? label.Text : throw new ArgumentException($"\"{path}\" has no label.");
    }

    /// <summary>Quits the game. Throws if errors were logged.</summary>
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
            throw new ArgumentException($"Scene \"{scene}\" not found.");
        World.RunStepsAfterDrawing();
        RunFrames();
    }

    void Run(float length, int fixedSteps)
    {
        if (!HoldResponses && !Transfer.WaitForAll(RequestTimeout))
            throw new TimeoutException($"A request got no response within {RequestTimeout.TotalSeconds} seconds.");
        World.RunStepsBeforeDrawing(length, fixedSteps);
        World.RunStepsAfterDrawing();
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
