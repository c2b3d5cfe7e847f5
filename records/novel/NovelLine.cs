namespace Velmira;

/// <summary>A line of a story script.</summary>
/// <param name="Number">Line number in the file, starting at 1.</param>
/// <param name="Command">Name of the command, or one of the constants below.</param>
/// <param name="Cells">
/// The arguments. For speech, these are the character, the face and the displayed name, each "" if it isn't given.
/// </param>
public sealed record NovelLine(int Number, string Command, string[] Cells, string Text)
{
    /// <summary>A mark that choices and start labels refer to. Its cell is the mark itself, such as "#clear".</summary>
    public const string Mark = "#";

    /// <summary>Speech, or narration if there is no character.</summary>
    public const string Say = "-";

    /// <summary>Returns the cell at an index, or "" if the line doesn't have that many.</summary>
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

    /// <summary>Reads "- text", "who text", "who.04 text", "who=name text" or "who.04=name text".</summary>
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
