using System.Globalization;
using System.IO.Compression;
using System.Xml.Linq;

namespace Velmira.Server;

/// <summary>Checks the story scripts and reports errors with file and line.</summary>
sealed class ScriptCheck
{
    /// <summary>Maximum number of characters on a choice button, and of choices on the screen.</summary>
    const int MaxChoiceLength = 17, MaxChoices = 3;

    /// <summary>The arguments of each command. Arguments with a "?" are optional.</summary>
    static readonly Dictionary<string, string[]> Commands = new()
    {
        ["title"] = [], ["curtain"] = [], ["shake"] = [], ["flash"] = [], ["end"] = [],
        ["bg"] = ["place", "light or weather?", "light or weather?"],
        ["in"] = ["character", "side of the stage", "face?"], ["out"] = ["character on stage"], ["face"] = ["character", "face"], ["act"] = ["character", "act"],
        ["bgm"] = ["music"], ["se"] = ["sound effect"], ["voice"] = ["voice"], ["wait"] = ["number of seconds"],
        ["choice"] = ["mark"], ["jump"] = ["mark", "condition?"], ["set"] = ["key", "value"],
        ["play"] = ["stage", "label", "label"], ["GoPazzle"] = ["stage", "label", "label"],
    };

    readonly Dictionary<string, NovelScript> scripts;
    readonly MasterData tables;

    /// <summary>The prefix of each character's face images, by character name.</summary>
    readonly Dictionary<string, string> facePrefixes;

    /// <summary>The valid names for each kind of argument.</summary>
    readonly Dictionary<string, HashSet<string>> names;

    /// <param name="content">The folder with the built content.</param>
    public ScriptCheck(string content, MasterData tables)
    {
        this.tables = tables;
        string templates = Path.Combine(content, "Resources");
        scripts = ReadScripts(content);
        facePrefixes = ReadFacePrefixes(templates);

        names = new()
        {
            ["place"] = GetBundledNames(content, "Scenario/Novel"),
            ["voice"] = GetBundledNames(content, "Bundles/SoundVoice"),
            ["character"] = [.. facePrefixes.Keys],
            ["character on stage"] = [.. facePrefixes.Keys, "all"],
            ["side of the stage"] = ["left", "center", "right"],
            ["light or weather"] = ["dark", "evening", "night", "rain", "snow"],
            ["act"] = [.. GetElements(templates, "Novel/Person.xml", "Clips").Elements().Select(clip => (string)clip.Attribute("Name")!)],
            ["music"] = [.. GetSoundNames(templates, "ClipBgm"), "off"],
            ["sound effect"] = [.. GetSoundNames(templates, "ClipSe")],
        };
    }

    static Dictionary<string, NovelScript> ReadScripts(string content)
    {
        IEnumerable<string> files = Directory.GetFiles(Path.Combine(content, "Scenario"), "*.txt").Order(StringComparer.Ordinal);
        return files.ToDictionary(file => Path.GetFileNameWithoutExtension(file), file => NovelScript.Read(File.ReadAllText(file)));
    }

    static Dictionary<string, string> ReadFacePrefixes(string templates)
    {
        IEnumerable<XElement> people = GetElements(templates, "Novel/Cast.xml", "NovelPerson");
        return people.ToDictionary(person => (string)person.Parent!.Attribute("Name")!, person => (string)person.Attribute("Face")!);
    }

    static IEnumerable<XElement> GetElements(string templates, string file, string name) => XDocument.Load(Path.Combine(templates, file)).Descendants(name);

    static IEnumerable<string> GetSoundNames(string templates, string table) =>
        GetElements(templates, "BundlePrefab/SoundManager.xml", table).Elements().Select(sound => (string)sound.Attribute("name")!);

    static HashSet<string> GetBundledNames(string content, string bundle)
    {
        using ZipArchive files = ZipFile.OpenRead(Path.Combine(content, bundle + ".assetBundle"));
        return [.. files.Entries.Select(file => Path.GetFileNameWithoutExtension(file.Name))];
    }

    /// <summary>Returns a line for each error, formatted like a compiler error.</summary>
    public IEnumerable<string> FindErrors()
    {
        foreach ((string name, NovelScript script) in scripts)
        {
            foreach (NovelLine line in script.Lines)
                if (FindError(script, line) is { } error)
                    yield return FormatError(name, line, error);

            if (FindEndlessLoop(script) is { } firstLine)
                yield return FormatError(name, firstLine, "the story never ends after this line");
        }
    }

    static string FormatError(string script, NovelLine line, string error) => $"scenario/{script}.txt({line.Number}): error CONTENT: {error}";

    /// <summary>Whether a label such as "ep01_01#clear" exists in a script.</summary>
    public bool HasLabel(string label)
    {
        (string file, string mark) = NovelScript.ReadLabel(label);
        return scripts.TryGetValue(file, out NovelScript? script) && script.Find(mark) >= 0;
    }

    string? FindError(NovelScript script, NovelLine line)
    {
        if (line.Command == NovelLine.Mark)
        {
            NovelLine firstLineWithMark = script.Lines[script.Find(line.Cell(0))];
            return line == firstLineWithMark ? null : $"duplicate mark {line.Cell(0)}";
        }

        if (line.Command == NovelLine.Say)
            return FindSpeechError(line);
        if (!Commands.TryGetValue(line.Command, out string[]? kinds))
            return $"unknown command @{line.Command}";

        return FindTextError(script, line) ?? FindArgumentError(script, line, kinds);
    }

    static string? FindTextError(NovelScript script, NovelLine line)
    {
        if (line.Command is "title" or "curtain")
            return line.Text.Split('|').Length == 2 ? null : $"@{line.Command} needs two texts, separated by |";
        if (line.Command != "choice")
            return null;

        if (line.Text == "" || NovelScript.WithLongestName(line.Text).Length > MaxChoiceLength)
            return $"a choice needs a text with at most {MaxChoiceLength} characters";

        // Count this choice and those right after it. Of four choices in a row, only the first one is reported.
        int choices = script.Lines.SkipWhile(other => other != line).TakeWhile(other => other.Command == "choice").Count();
        return choices > MaxChoices ? $"there can't be more than {MaxChoices} choices in a row" : null;
    }

    /// <param name="kinds">The arguments that the command accepts.</param>
    string? FindArgumentError(NovelScript script, NovelLine line, string[] kinds)
    {
        if (line.Cells.Length > kinds.Length)
            return $"@{line.Command} has more than {kinds.Length} arguments";

        for (int i = 0; i < kinds.Length; i++)
        {
            string kind = kinds[i].TrimEnd('?'), cell = line.Cell(i);
            bool isRequired = !kinds[i].EndsWith('?');
            if (cell == "" && isRequired)
                return $"{kind} is missing";
            if (cell != "" && !IsValidArgument(script, line, kind, cell))
                return $"invalid {kind} \"{cell}\"{GetHint(kind)}";
        }

        return null;
    }

    /// <summary>Returns how to make a missing sound available, or "" for other arguments.</summary>
    static string GetHint(string kind) =>
        kind is "music" or "sound effect" ? ". To add a sound, list it in content/Resources/BundlePrefab/SoundManager.xml" : "";

    string? FindSpeechError(NovelLine line)
    {
        string character = line.Cell(0), face = line.Cell(1);
        if (character != "" && !facePrefixes.ContainsKey(character))
            return $"unknown character \"{character}\"";
        if (face != "" && !HasFace(character, face))
            return $"{character} has no face \"{face}\"";
        if (line.Text == "")
            return "the text is missing";

        bool fits = NovelScript.Break(NovelScript.WithLongestName(line.Text)).Count <= NovelScript.PageLines;
        return fits ? null : "the text is too long for the window";
    }

    bool IsValidArgument(NovelScript script, NovelLine line, string kind, string cell) => kind switch
    {
        "face" => HasFace(line.Cell(0), cell),
        "mark" => cell.StartsWith('#') && script.Find(cell) >= 0,
        "label" => HasLabel(cell),
        "stage" => tables.FindStage(cell) != null,
        "condition" => cell.Contains('='),
        "number of seconds" => float.TryParse(cell, NumberStyles.Float, null, out float seconds) && seconds is > 0 and <= 10,
        _ => !names.TryGetValue(kind, out HashSet<string>? validNames) || validNames.Contains(cell),
    };

    bool HasFace(string character, string face) => facePrefixes.TryGetValue(character, out string? prefix) && names["place"].Contains($"{prefix}_{face}");

    /// <summary>Returns the first line from which the story can't reach an end, or null if there is none.</summary>
    static NovelLine? FindEndlessLoop(NovelScript script)
    {
        int end = script.Lines.Count;
        var linesThatReachEnd = new HashSet<int> { end };
        bool hasFoundMore;

        // Jumps can lead backward, so repeat this until no more lines are found.
        do
        {
            hasFoundMore = false;
            for (int i = end - 1; i >= 0; i--)
                if (GetNextIndices(script, i).Any(linesThatReachEnd.Contains))
                    hasFoundMore |= linesThatReachEnd.Add(i);
        }
        while (hasFoundMore);

        return script.Lines.Where((_, i) => !linesThatReachEnd.Contains(i)).FirstOrDefault();
    }

    /// <summary>
    /// Returns the indices of the lines that can come next. The end of the story is the index after the last line.
    /// </summary>
    static IEnumerable<int> GetNextIndices(NovelScript script, int index)
    {
        NovelLine line = script.Lines[index];
        int end = script.Lines.Count;
        if (line.Command == "end")
            return [end];
        if (line.Command == "play")
            return [index + 1, end];
        if (line.Command is not ("choice" or "jump"))
            return [index + 1];

        int target = script.Find(line.Cell(0));
        if (target < 0)
            return [end];

        // The story can also continue on the next line if that's another option of the same choice, or if the jump has
        // a condition.
        bool hasNextChoice = line.Command == "choice" && index + 1 < end && script.Lines[index + 1].Command == "choice";
        bool isConditionalJump = line.Command == "jump" && line.Cell(1) != "";

        return hasNextChoice || isConditionalJump ? [target, index + 1] : [target];
    }
}
