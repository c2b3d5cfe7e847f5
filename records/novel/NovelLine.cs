namespace Velmira;

/// <summary>A line of a story script.</summary>
/// <param name="Number">Line number in the file, starting at 1.</param>
/// <param name="Command">Name of the command, or one of the constants in this class.</param>
/// <param name="Cells">
/// The arguments. For speech, these are the character, the face and the displayed name, each "" if it's missing.
/// </param>
public sealed record NovelLine(int Number, string Command, string[] Cells, string Text)
{
    /// <summary>
    /// A jump target for choices, jumps and start labels. The only cell is the mark itself, such as "#clear".
    /// </summary>
    public const string Mark = "#";

    /// <summary>Speech, or narration if the line has no speaker.</summary>
    public const string Say = "-";

    /// <summary>Marks a line as narration. Scripts use it in place of a speaker.</summary>
    const string Narrator = "-";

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
        var (name, rest) = SplitWord(line);
        switch (name)
        {
            case "title" or "curtain":
                return new(number, name, [], rest);
            case "choice":
                var (mark, text) = SplitWord(rest);
                return new(number, name, [mark], text);
            default:
                return new(number, name, rest.Split(' ', StringSplitOptions.RemoveEmptyEntries), "");
        }
    }

    /// <summary>Reads "- text", "who text", "who.04 text", "who=name text" or "who.04=name text".</summary>
    static NovelLine ReadSpeech(int number, string line)
    {
        var (head, text) = SplitWord(line);
        var (speaker, name) = SplitAt('=', head);
        var (character, face) = SplitAt('.', speaker);
        if (character == Narrator) character = "";
        return new(number, Say, [character, face, name], text);
    }

    /// <summary>Splits the first word from the rest of the line.</summary>
    static (string Word, string Remainder) SplitWord(string line)
    {
        var (word, rest) = SplitAt(' ', line);
        return (word, rest.Trim(' '));
    }

    /// <summary>Splits text at the first separator. Without a separator, the second part is "".</summary>
    static (string First, string Second) SplitAt(char separator, string text)
    {
        int index = text.IndexOf(separator);
        return index < 0 ? (text, "") : (text[..index], text[(index + 1)..]);
    }
}
