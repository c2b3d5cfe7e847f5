namespace Velmira;

/// <summary>A story script. The format is described in content/scenario/script.md.</summary>
public sealed class NovelScript
{
    // Size of the text window, in full-width characters and lines.
    public const int LineLength = 18, PageLines = 3;

    /// <summary>Characters that must not appear at the start of a line.</summary>
    const string ForbiddenLineStarts = "　、。！？…ー〜♪♥」』）っゃゅょッャュョ";

    /// <summary>
    /// Characters after which a line should break. Without one, for example in a long player name, the line can break
    /// inside a word.
    /// </summary>
    const string Pauses = "　、。！？";

    readonly List<NovelLine> lines = [];

    public IReadOnlyList<NovelLine> Lines => lines;

    public static NovelScript Read(string text)
    {
        var script = new NovelScript();
        int number = 0;
        foreach (string raw in text.Split('\n'))
        {
            number++;
            string line = raw.Trim(' ', '\t', '\r', '\uFEFF');
            if (line != "" && !line.StartsWith("//", StringComparison.Ordinal))
                script.lines.Add(NovelLine.Read(number, line));
        }

        return script;
    }

    /// <summary>
    /// Splits a start label such as "ep01_01#clear" into the file name and the mark, which is "" for the first line.
    /// </summary>
    public static (string File, string Mark) ReadLabel(string label)
    {
        int mark = label.IndexOf(NovelLine.Mark, StringComparison.Ordinal);
        return mark < 0 ? (label, "") : (label[..mark], label[mark..]);
    }

    /// <summary>
    /// Returns the index of the line with the mark, or -1 if there is no such line. Returns 0 if the mark is "".
    /// </summary>
    public int Find(string mark) =>
        mark == "" ? 0 : lines.FindIndex(line => line.Command == NovelLine.Mark && line.Cell(0) == mark);

    /// <summary>Replaces the placeholder with the longest possible name, to check that the text always fits.</summary>
    public static string WithLongestName(string text) => text.Replace("{name}", new string('名', InputRules.MaxNameLength));

    /// <summary>Wraps text into the lines of the text window.</summary>
    public static List<string> Break(string text)
    {
        List<string> lines = [];
        foreach (string line in text.Split('|'))
        {
            string rest = line;
            while (rest.Length > LineLength)
            {
                int length = GetFirstLineLength(rest);
                lines.Add(rest[..length]);
                rest = rest[length..];
            }

            lines.Add(rest);
        }

        return lines;
    }

    /// <summary>Returns how many characters to put on the first line of a text that is too long for one line.</summary>
    static int GetFirstLineLength(string text)
    {
        // A single character on the first line would look odd, so that's only the last resort.
        const int MinLength = 2;
        int longest = 1;

        for (int length = LineLength; length >= MinLength; length--)
        {
            char nextLineStart = text[length];
            if (ForbiddenLineStarts.Contains(nextLineStart) || char.IsLowSurrogate(nextLineStart))
                continue;

            bool endsWithPause = Pauses.Contains(text[length - 1]);
            if (endsWithPause)
                return length;
            longest = Math.Max(longest, length);
        }

        return longest;
    }
}
