using System.Numerics;

namespace Platform;

/// <summary>Runs the game without a window, frame by frame, and plays it as a finger would.</summary>
public sealed class TestHost : IDisposable
{
    /// <summary>A fresh world; the scenes are loaded one after the other, with a frame of each.</summary>
    public TestHost(params string[] scenes)
    {
    }

    /// <summary>What <see cref="Clock.UtcNow"/> tells; it moves on with the frames.</summary>
    public DateTime UtcNow { get; set; }

    /// <summary>Lets frames go on while requests are in flight, and keeps their answers back.</summary>
    public bool HoldAnswers { get; set; }

    /// <summary>The names of all clips that were played.</summary>
    public List<string> Played { get; } = [];

    public List<string> Logged { get; } = [];

    /// <summary>Keeps logged faults from failing the test.</summary>
    public bool AllowErrors { get; set; }

    /// <summary>Every unresolved class, field, name, path or method of all scene files and templates.</summary>
    public static List<string> CheckFiles() => [];

    public void Frames(int n = 1) => throw new NotImplementedException();

    /// <summary>One frame of another length, with as many fixed steps as fit.</summary>
    public void Step(float seconds) => throw new NotImplementedException();

    public void Until(Func<bool> condition, int max = 600) => throw new NotImplementedException();

    /// <summary>By name or "Parent/Name", hidden ones too; throws when there is none.</summary>
    public SceneObject Get(string path) => throw new NotImplementedException();

    public void Tap(string path) => Tap(Get(path));

    public void Tap(SceneObject target) => throw new NotImplementedException();

    public void TapAt(Vector2 pixel) => throw new NotImplementedException();

    public void Drag(Vector2 from, Vector2 to, int frames = 10) => throw new NotImplementedException();

    public void Type(string path, string text) => throw new NotImplementedException();

    /// <summary>The text of the first label on the object or below it.</summary>
    public string Text(string path) => throw new NotImplementedException();

    public void Dispose()
    {
    }
}
