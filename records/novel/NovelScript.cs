namespace Velmira;

/// <summary>A story as it was written; content/scenario/script.md tells how.</summary>
public sealed class NovelScript
{
    /// <summary>How much of a text the window holds, in full-width letters.</summary>
    public const int LineLength = 18, PageLines = 3;

    /// <summary>They belong to the letter before them and begin no line.</summary>
    const string Followers = "　、。！？…ー〜♪♥」』）っゃゅょッャュョ";

    /// <summary>A line that a long name fills ends after one of them, if it can, not in the middle of a word.</summary>
    const string Pauses = "　、。！？";

    /// <summary>As long as a player's name can be.</summary>
    const int NameLength = 10;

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

    /// <summary>Parts a start label such as "ep01_01#clear" into the file and its mark, which is "" for the first line.</summary>
    public static (string File, string Mark) ReadLabel(string label)
    {
        int mark = label.IndexOf(NovelLine.Mark, StringComparison.Ordinal);
        return mark < 0 ? (label, "") : (label[..mark], label[mark..]);
    }

    /// <summary>The line at which a mark stands; -1 when there is none.</summary>
    public int Find(string mark) =>
        mark == "" ? 0 : lines.FindIndex(line => line.Command == NovelLine.Mark && line.Cell(0) == mark);

    /// <summary>A text with the longest name of a player.</summary>
    public static string WithName(string text) => text.Replace("{name}", new string('名', NameLength));

    /// <summary>The lines of a text as they stand in the window.</summary>
    public static List<string> Break(string text)
    {
        List<string> lines = [];
        foreach (string line in text.Split('|'))
        {
            string rest = line;
            while (rest.Length > LineLength)
            {
                var ends = Enumerable.Range(2, LineLength - 1).Reverse().Where(end => !Followers.Contains(rest[end]) && !char.IsLowSurrogate(rest[end]));
                int end = ends.FirstOrDefault(end => Pauses.Contains(rest[end - 1]), ends.FirstOrDefault(1));
                lines.Add(rest[..end]);
                rest = rest[end..];
            }
            lines.Add(rest);
        }
        return lines;
    }
}
