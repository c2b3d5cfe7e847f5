namespace Velmira;

/// <summary>A line of a script.</summary>
/// <param name="Number">Its place in the file, from 1.</param>
/// <param name="Command">The command's name, or one of the constants below.</param>
/// <param name="Cells">Of a speech: who speaks, with which face and under which name, each "" when it is not told.</param>
public sealed record NovelLine(int Number, string Command, string[] Cells, string Text)
{
    /// <summary>A mark; its cell is the mark itself.</summary>
    public const string Mark = "#";

    /// <summary>Speech or, when nobody speaks, narration.</summary>
    public const string Say = "-";

    /// <summary>The cell at that place; "" when the line has none.</summary>
    public string Cell(int index) => index < Cells.Length ? Cells[index] : "";

    internal static NovelLine Read(int number, string line) => line[0] switch
    {
        '#' => new(number, Mark, [line], ""),
        '@' => ReadCommand(number, line[1..]),
        _ => ReadSpeech(number, line),
    };

    static NovelLine ReadCommand(int number, string line)
    {
        var (name, rest) = Cut(line);
        switch (name)
        {
            case "title" or "curtain":
                return new(number, name, [], rest);
            case "choice":
                var (mark, text) = Cut(rest);
                return new(number, name, [mark], text);
            default:
                return new(number, name, rest.Split(' ', StringSplitOptions.RemoveEmptyEntries), "");
        }
    }

    /// <summary>"- text", "who text", "who.04 text", "who=name text" or "who.04=name text".</summary>
    static NovelLine ReadSpeech(int number, string line)
    {
        var (head, text) = Cut(line);
        string[] named = head.Split('=', 2), faced = named[0].Split('.', 2);
        return new(number, Say, [faced[0] == Say ? "" : faced[0], faced.Length > 1 ? faced[1] : "", named.Length > 1 ? named[1] : ""], text);
    }

    static (string Head, string Tail) Cut(string line)
    {
        int blank = line.IndexOf(' ');
        return blank < 0 ? (line, "") : (line[..blank], line[(blank + 1)..].Trim(' '));
    }
}
