using System.Net;
using System.Text;
using System.Text.RegularExpressions;

namespace Platform;

/// <summary>Reads simple HTML into blocks. A link is a block of its own, so that a finger finds it.</summary>
sealed partial class PageText
{
    /// <summary>Stands for a wanted line break while those of the source are taken out.</summary>
    const char LineBreak = '\u0001';

    /// <summary>Stands between the name and the amount of a row.</summary>
    const char BeforeAmount = '\u0002';

    readonly List<PageBlock> blocks = [];
    readonly Stack<int> lists = [];
    readonly StringBuilder text = new();
    string part = "text";
    string mark = "";
    string link = "";
    string icon = "";

    PageText()
    {
    }

    internal static List<PageBlock> Read(string html)
    {
        var page = new PageText();
        foreach (Match tag in Tags().Matches(Unseen().Replace(html, "")))
        {
            page.text.Append(tag.Groups["text"].Value);
            page.Apply(tag.Groups["name"].Value.ToLowerInvariant(), tag.Groups["end"].Length > 0, tag.Groups["more"].Value);
        }
        page.Flush();
        return page.blocks;
    }

    [GeneratedRegex("<!--.*?-->|<!.*?>|<(head|script|style)\\b.*?</\\1\\s*>", RegexOptions.Singleline | RegexOptions.IgnoreCase)]
    private static partial Regex Unseen();

    [GeneratedRegex("(?<text>[^<]*)(<(?<end>/?)(?<name>[a-z][a-z0-9]*)(?<more>[^>]*)>|<|$)", RegexOptions.IgnoreCase)]
    private static partial Regex Tags();

    [GeneratedRegex("[ \\t\\r\\n]+")]
    private static partial Regex Spaces();

    /// <summary>Line breaks in the source part words, but not Japanese sentences.</summary>
    [GeneratedRegex("(?<=[\\u3000-\\u9fff\\uff00-\\uffef]) (?=[\\u3000-\\u9fff\\uff00-\\uffef])")]
    private static partial Regex SpacesInJapanese();

    static string Attribute(string attributes, string name) => WebUtility.HtmlDecode(Regex.Match(
        attributes, $"\\b{name}\\s*=\\s*(?:\"(?<v>[^\"]*)\"|'(?<v>[^']*)'|(?<v>[^\\s>]+))", RegexOptions.IgnoreCase).Groups["v"].Value);

    void Apply(string name, bool end, string attributes)
    {
        switch (name)
        {
            case "br":
                text.Append(LineBreak);
                break;
            case "wbr":
                text.Append((char)Phrase.BreakMark);
                break;
            case "b" when icon.Length > 0 && !end:
                text.Append(BeforeAmount);
                break;
            case "a":
                Flush();
                link = end ? "" : Attribute(attributes, "href");
                break;
            case "img" when mark.Length > 0 && string.IsNullOrWhiteSpace(text.ToString()):
                icon = Attribute(attributes, "src");
                break;
            case "img":
                Flush();
                blocks.Add(new PageBlock("picture", "", Attribute(attributes, "src")));
                break;
            case "hr":
                Flush();
                blocks.Add(new PageBlock("rule", ""));
                break;
            case "ul" or "ol":
                Flush();
                if (!end)
                    lists.Push(name == "ol" ? 0 : -1);
                else
                    lists.TryPop(out _);
                break;
            case "li":
                Flush();
                mark = end ? "" : NextMark();
                break;
            case "td" or "th" when end:
                text.Append("\u3000");
                break;
            case "h1":
                Flush();
                part = end ? "text" : "title";
                if (end)
                    blocks.Add(new PageBlock("rule", ""));
                break;
            case "h2" or "h3" or "h4":
                Flush();
                part = end ? "text" : name == "h2" ? "heading" : "label";
                break;
            case "p" or "div" or "tr" or "table" or "section" or "body":
                Flush();
                break;
            default:
                break;
        }
    }

    string NextMark()
    {
        int number = lists.Count > 0 ? lists.Pop() : -1;
        lists.Push(number < 0 ? number : number + 1);
        return number < 0 ? "・" : $"{number + 1}. ";
    }

    void Flush()
    {
        string plain = WebUtility.HtmlDecode(SpacesInJapanese().Replace(Spaces().Replace(text.ToString(), " "), ""));
        text.Clear();
        plain = string.Join('\n', plain.Split(LineBreak).Select(static line => line.Trim(' '))).Trim('\n', '\u3000');
        if (icon.Length > 0)
        {
            string[] row = plain.Split(BeforeAmount, 2);
            blocks.Add(new PageBlock("row", row[0].Trim(), icon, row.Length > 1 ? row[1].Trim() : ""));
            icon = mark = "";
        }
        else if (plain.Length > 0)
        {
            blocks.Add(link.Length > 0 ? new PageBlock("link", plain, link) : new PageBlock(mark.Length > 0 ? "item" : part, mark + plain));
            mark = "";
        }
    }
}
