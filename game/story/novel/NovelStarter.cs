using System.Collections;

namespace Velmira;

/// <summary>Fetches the script of a story and lets the engine play it.</summary>
public class NovelStarter : Component
{
    const int Tries = 3;

    /// <summary>The script could not be fetched.</summary>
    public static bool LoadError;

    public NovelEngine Engine;

    /// <summary>Reads the content beside the program, for writers.</summary>
    public bool Local { get; set; }

    /// <summary>The folder of the scripts, with "/" at its end.</summary>
    public string ServerUrl { get; set; } = "";

    /// <summary>A script, or a mark in one: "ep01_01#clear".</summary>
    public string StartLabel { get; set; } = "";

    protected override void OnStart() => StartRoutine(Load());

    IEnumerator Load()
    {
        var (file, mark) = NovelScript.ReadLabel(StartLabel);
        if (Local)
        {
            Engine.Play(NovelScript.Read(File.ReadAllText(Path.Combine(ContentFolder.Root, "Scenario", file + ".txt"))), mark);
            yield break;
        }
        for (int i = 0; i < Tries; i++)
        {
            var answer = Http.Get($"{ServerUrl}{Uri.EscapeDataString(file)}.txt");
            yield return answer;
            // A story that nobody wrote has ended at once.
            bool unknown = answer.Error?.StartsWith("404", StringComparison.Ordinal) == true;
            if (answer.Error == null || unknown)
            {
                Engine.Play(NovelScript.Read(unknown ? "" : answer.Text), mark);
                yield break;
            }
        }
        LoadError = true;
    }
}
