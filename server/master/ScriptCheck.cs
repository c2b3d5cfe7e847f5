using System.Globalization;
using System.IO.Compression;
using System.Xml.Linq;

namespace Velmira.Server;

/// <summary>Checks the story scripts and reports errors with file and line.</summary>
sealed class ScriptCheck
{
    /// <summary>Maximum number of characters on a choice button, and of choices on the screen.</summary>
    const int MaxChoiceLength = 17, MaxChoices = 3;

    /// <summary>The arguments of each command. Those with a "?" are optional.</summary>
    static readonly Dictionary<string, string[]> commands = new()
    {
        ["title"] = [], ["curtain"] = [], ["shake"] = [], ["flash"] = [], ["end"] = [],
        ["bg"] = ["place", "light or weather?", "light or weather?"],
        ["in"] = ["character", "side of the stage", "face?"], ["out"] = ["character on stage"], ["face"] = ["character", "face"], ["act"] = ["character", "act"],
        ["bgm"] = ["music"], ["se"] = ["sound effect"], ["voice"] = ["voice"], ["wait"] = ["number of seconds"],
        ["choice"] = ["mark"], ["jump"] = ["mark", "condition?"], ["set"] = ["key", "value"],
        ["GoPazzle"] = ["stage", "label", "label"],
    };

    readonly Dictionary<string, NovelScript> scripts;
    readonly MasterData tables;

    /// <summary>The prefix of each character's face images, by character name.</summary>
    readonly Dictionary<string, string> faces;

    /// <summary>The valid names for each kind of argument.</summary>
    readonly Dictionary<string, HashSet<string>> names;

    /// <param name="content">The folder with the built content.</param>
    public ScriptCheck(string content, MasterData tables)
    {
        this.tables = tables;
        scripts = Directory.GetFiles(Path.Combine(content, "Scenario"), "*.txt").Order(StringComparer.Ordinal)
            .ToDictionary(file => Path.GetFileNameWithoutExtension(file), file => NovelScript.Read(File.ReadAllText(file)));
        string templates = Path.Combine(content, "Resources");
        faces = Elements(templates, "Novel/Cast.xml", "NovelPerson").ToDictionary(person => (string)person.Parent!.Attribute("Name")!, person => (string)person.Attribute("Face")!);
        names = new()
        {
            ["place"] = GetBundledNames(content, "Scenario/Novel"), ["voice"] = GetBundledNames(content, "Bundles/SoundVoice"),
            ["character"] = [.. faces.Keys], ["character on stage"] = [.. faces.Keys, "all"],
            ["side of the stage"] = ["left", "center", "right"], ["light or weather"] = ["dark", "evening", "night", "rain", "snow"],
            ["act"] = [.. Elements(templates, "Novel/Person.xml", "Clips").Elements().Select(clip => (string)clip.Attribute("Name")!)],
            ["music"] = [.. Sounds(templates, "ClipBgm"), "off"], ["sound effect"] = [.. Sounds(templates, "ClipSe")],
        };
    }

    static IEnumerable<XElement> Elements(string templates, string file, string name) => XDocument.Load(Path.Combine(templates, file)).Descendants(name);

    static IEnumerable<string> Sounds(string templates, string table) =>
        Elements(templates, "BundlePrefab/SoundManager.xml", table).Elements().Select(sound => (string)sound.Attribute("name")!);

    static HashSet<string> GetBundledNames(string content, string bundle)
    {
        using ZipArchive files = ZipFile.OpenRead(Path.Combine(content, bundle + ".assetBundle"));
        return [.. files.Entries.Select(file => Path.GetFileNameWithoutExtension(file.Name))];
    }

    /// <summary>Returns a line for each error, formatted like a compiler error.</summary>
    public IEnumerable<string> Faults()
    {
        foreach ((string name, NovelScript script) in scripts)
        {
            foreach (NovelLine line in script.Lines)
                if (FindFault(script, line) is { } fault)
                    yield return FormatFault(name, line, fault);
            if (FindEndlessLoop(script) is { } trap)
                yield return FormatFault(name, trap, "the story never ends after this line");
        }
    }

    static string FormatFault(string script, NovelLine line, string fault) => $"scenario/{script}.txt({line.Number}): error CONTENT: {fault}";

    /// <summary>Whether a label such as "ep01_01#clear" exists in a script.</summary>
    public bool HasLabel(string label) => NovelScript.ReadLabel(label) is var (file, mark) && scripts.TryGetValue(file, out NovelScript? script) && script.Find(mark) >= 0;

    string? FindFault(NovelScript script, NovelLine line)
    {
        switch (line.Command)
        {
            case NovelLine.Mark:
                return script.Lines[script.Find(line.Cell(0))] == line ? null : $"duplicate mark {line.Cell(0)}";
            case NovelLine.Say:
                return FindSpeechFault(line);
            case "title" or "curtain" when line.Text.Split('|').Length != 2:
                return $"@{line.Command} needs two texts, separated by |";
            case "choice" when line.Text == "" || NovelScript.WithName(line.Text).Length > MaxChoiceLength:
                return $"a choice needs a text with at most {MaxChoiceLength} characters";
            case "choice" when script.Lines.SkipWhile(other => other != line).TakeWhile(other => other.Command == "choice").Count() > MaxChoices:
                return $"there can't be more than {MaxChoices} choices in a row";
        }
        if (!commands.TryGetValue(line.Command, out string[]? kinds))
            return $"unknown command @{line.Command}";
        if (line.Cells.Length > kinds.Length)
            return $"@{line.Command} has more than {kinds.Length} arguments";
        for (int i = 0; i < kinds.Length; i++)
        {
            string kind = kinds[i].TrimEnd('?'), cell = line.Cell(i);
            if (cell == "" ? kind == kinds[i] : !IsValidArgument(script, line, kind, cell))
                return cell == "" ? $"{kind} is missing" : $"invalid {kind} \"{cell}\"";
        }
        return null;
    }

    string? FindSpeechFault(NovelLine line)
    {
        string who = line.Cell(0), face = line.Cell(1);
        return who != "" && !faces.ContainsKey(who) ? $"unknown character \"{who}\""
            : face != "" && !HasFace(who, face) ? $"{who} has no face \"{face}\""
            : line.Text == "" ? "the text is missing"
            : NovelScript.Break(NovelScript.WithName(line.Text)).Count > NovelScript.PageLines ? "the text is too long for the window"
            : null;
    }

    bool IsValidArgument(NovelScript script, NovelLine line, string kind, string cell) => kind switch
    {
        "face" => HasFace(line.Cell(0), cell),
        "mark" => cell.StartsWith('#') && script.Find(cell) >= 0,
        "label" => HasLabel(cell),
        "stage" => tables.Stage(cell) != null,
        "condition" => cell.Contains('='),
        "number of seconds" => float.TryParse(cell, NumberStyles.Float, null, out float seconds) && seconds is > 0 and <= 10,
        _ => !names.TryGetValue(kind, out HashSet<string>? known) || known.Contains(cell),
    };

    bool HasFace(string who, string face) => faces.TryGetValue(who, out string? person) && names["place"].Contains($"{person}_{face}");

    /// <summary>Returns the first line from which the story can't reach an end, or null if there is none.</summary>
    static NovelLine? FindEndlessLoop(NovelScript script)
    {
        var ending = new HashSet<int> { script.Lines.Count };
        for (int known = 0; known < ending.Count;)
        {
            known = ending.Count;
            for (int i = script.Lines.Count - 1; i >= 0; i--)
                if (Next(script, i).Any(ending.Contains))
                    ending.Add(i);
        }
        return script.Lines.Where((_, i) => !ending.Contains(i)).FirstOrDefault();
    }

    /// <summary>
    /// Returns the indices of the lines that can come next. The end of the story is the index after the last line.
    /// </summary>
    static IEnumerable<int> Next(NovelScript script, int at)
    {
        NovelLine line = script.Lines[at];
        int end = script.Lines.Count, target = line.Command is "choice" or "jump" ? script.Find(line.Cell(0)) : -1;
        if (line.Command == "end" || (line.Command is "choice" or "jump" && target < 0))
            return [end];
        return line.Command switch
        {
            // The next line is another option of the same choice.
            "choice" when at + 1 < end && script.Lines[at + 1].Command == "choice" => [target, at + 1],
            "choice" => [target],
            "jump" when line.Cell(1) == "" => [target],
            "jump" => [target, at + 1],
            _ => [at + 1],
        };
    }
}
