using System.Collections;

namespace Velmira.Tests.Window;

/// <summary>
/// Reads a story by itself and saves a picture of each text, title and choice. Starts the story again until every option
/// of its choices has been chosen, then quits.
/// </summary>
sealed class StoryReader : Component
{
    const int GameSpeed = 10;

    /// <summary>Seconds until the characters have moved and the curtain has closed.</summary>
    const float PictureDelay = 1;

    /// <summary>
    /// The saved pictures of each line. There are several if a line looks different after another choice.
    /// </summary>
    readonly Dictionary<int, List<byte[]>> pictures = [];

    /// <summary>How many times each option has been chosen. The key is the line of the first option and the row.</summary>
    readonly Dictionary<(int Line, int Row), int> choiceCounts = [];

    string folder;

    /// <summary>Where the story starts, such as "ep02_01" or "ep02_01#clear".</summary>
    public static string StartLabel { get; set; } = "";

    protected override void OnCreate() => Self.Keep();

    protected override void OnStart() => StartRoutine(ReadAll());

    IEnumerator ReadAll()
    {
        string script = NovelScript.ReadLabel(StartLabel).File;
        folder = Path.GetFullPath(Path.Combine(ContentFolder.Root, "../story", script));
        if (Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
        Directory.CreateDirectory(folder);

        while (!QuickStart.IsOpen(QuickStart.HomeScreen))
            yield return null;
        WindowHost.GameSpeed = GameSpeed;
        yield return ReadBranches(StartLabel);
        foreach (string label in GetLabelsAfterStage(script))
            yield return ReadBranches(label);

        Console.WriteLine($"Saved {pictures.Values.Sum(static line => line.Count)} pictures in {folder}");
        Device.Quit();
    }

    /// <summary>Returns the labels at which the story continues after its stage, or nothing if it has no stage.</summary>
    static string[] GetLabelsAfterStage(string script)
    {
        string text = File.ReadAllText(Path.Combine(ContentFolder.Root, "Scenario", script + ".txt"));
        var stage = NovelScript.Read(text).Lines.FirstOrDefault(static line => line.Command == "play");
        return stage == null ? [] : stage.Cells[1..];
    }

    IEnumerator ReadBranches(string label)
    {
        do
            yield return Read(label);
        while (choiceCounts.ContainsValue(0));
    }

    IEnumerator Read(string label)
    {
        Bars.Close();
        ScenarioNovelMain.FromPazzle = true;
        ScenarioNovelMain.FromPazzleScenario = label;
        NullScene.MoveNextRootScene(QuickStart.StoryScreen);
        while (!QuickStart.IsOpen(QuickStart.StoryScreen))
            yield return null;

        var engine = SceneObject.Find<NovelEngine>();
        NovelLine? shownLine = null;
        while (!engine.IsEnded)
        {
            NovelLine? line = engine.CurrentLine;
            bool waitsForTap = line?.Command is NovelLine.Say or "title" or "curtain" || engine.Choices.Self.Active;
            if (line != null && waitsForTap)
            {
                if (line != shownLine)
                    yield return SavePicture(engine, line);
                shownLine = line;
                Continue(engine, line);
            }

            yield return null;
        }

        // Return to the menu, not to the stage that follows.
        ScenarioMain.GoPazzleStageId = "";
        while (!QuickStart.IsOpen("ScenarioSelect"))
            yield return null;
    }

    /// <summary>
    /// Waits until the line is complete and saves a picture of it. Its name is the number of the line, such as 045.png,
    /// or 045_2.png if it looks different this time.
    /// </summary>
    IEnumerator SavePicture(NovelEngine engine, NovelLine line)
    {
        if (line.Command == NovelLine.Say)
            engine.Window.Complete();
        // The arrow moves, so the pictures would always be different.
        engine.Window.More.Get<Sprite>().Enabled = false;
        while (kx_uo.IsFadeDraw())
            yield return null;
        yield return Wait.Seconds(PictureDelay);

        byte[] picture = Device.Capture(png: true);
        pictures.TryAdd(line.Number, []);
        List<byte[]> previousPictures = pictures[line.Number];
        if (previousPictures.Exists(previous => previous.AsSpan().SequenceEqual(picture)))
            yield break;

        previousPictures.Add(picture);
        string suffix = previousPictures.Count == 1 ? "" : $"_{previousPictures.Count}";
        File.WriteAllBytes(Path.Combine(folder, $"{line.Number:000}{suffix}.png"), picture);
    }

    void Continue(NovelEngine engine, NovelLine line)
    {
        if (engine.Choices.Self.Active)
            Choose(engine.Choices, line.Number);
        else
            engine.PushNext();
    }

    /// <summary>Chooses the option that has been chosen least often.</summary>
    void Choose(NovelChoices choices, int line)
    {
        if (choices.ChosenRow >= 0)
            return;

        var rows = choices.List.Self.Children.Where(static row => row.Active).ToArray();
        foreach (var row in rows)
            choiceCounts.TryAdd((line, row.Index), 0);

        choices.PushChoice(rows.MinBy(row => choiceCounts[(line, row.Index)])!);
        // The choice ignores taps that come too early.
        if (choices.ChosenRow >= 0)
            choiceCounts[(line, choices.ChosenRow)]++;
    }
}
