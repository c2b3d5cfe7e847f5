using System.Net;
using System.Text;
using System.Text.RegularExpressions;

namespace Platform;

/// <summary>Reads simple HTML into blocks. A link is a block of its own, so that a finger finds it.</summary>
sealed partial class PageParser
{
    /// <summary>Stands for a wanted line break while those of the source are taken out.</summary>
    const char LineBreak = '\u0001';

    /// <summary>Stands between the name and the amount of a row.</summary>
    const char AmountSeparator = '\u0002';

    readonly List<PageBlock> blocks = [];
    readonly Stack<int> listNumbers = [];
    readonly StringBuilder text = new();
    string part = "text";
    string bullet = "";
    string link = "";
    string icon = "";

    PageParser()
    {
    }

    internal static List<PageBlock> Parse(string html)
    {
        var page = new PageParser();
        foreach (Match tag in Tags().Matches(InvisibleParts().Replace(html, "")))
        {
            page.text.Append(tag.Groups["text"].Value);
            page.Apply(tag.Groups["name"].Value.ToLowerInvariant(), tag.Groups["end"].Length > 0, tag.Groups["more"].Value);
        }
        page.Flush();
        return page.blocks;
    }

    [GeneratedRegex("<!--.*?-->|<!.*?>|<(head|script|style)\\b.*?</\\1\\s*>", RegexOptions.Singleline | RegexOptions.IgnoreCase)]
    private static partial Regex InvisibleParts();

    [GeneratedRegex("(?<text>[^<]*)(<(?<end>/?)(?<name>[a-z][a-z0-9]*)(?<more>[^>]*)>|<|$)", RegexOptions.IgnoreCase)]
    private static partial Regex Tags();

    [GeneratedRegex("[ \\t\\r\\n]+")]
    private static partial Regex Whitespace();

    /// <summary>Line breaks in the source part words, but not Japanese sentences.</summary>
    [GeneratedRegex("(?<=[\\u3000-\\u9fff\\uff00-\\uffef]) (?=[\\u3000-\\u9fff\\uff00-\\uffef])")]
    private static partial Regex SpacesInJapanese();

    static string GetAttribute(string attributes, string name) => WebUtility.HtmlDecode(Regex.Match(
        attributes, $"\\b{name}\\s*=\\s*(?:\"(?<v>[^\"]*)\"|'(?<v>[^']*)'|(?<v>[^\\s>]+))", RegexOptions.IgnoreCase).Groups["v"].Value);

    void Apply(string name, bool isEndTag, string attributes)
    {
        switch (name)
        {
            case "br":
                text.Append(LineBreak);
                break;
            case "wbr":
                text.Append((char)Phrase.BreakMark);
                break;
            case "b" when icon.Length > 0 && !isEndTag:
                text.Append(AmountSeparator);
                break;
            case "a":
                Flush();
                link = isEndTag ? "" : GetAttribute(attributes, "href");
                break;
            case "img" when bullet.Length > 0 && string.IsNullOrWhiteSpace(text.ToString()):
                icon = GetAttribute(attributes, "src");
                break;
            case "img":
                Flush();
                blocks.Add(new PageBlock("picture", "", GetAttribute(attributes, "src")));
                break;
            case "hr":
                Flush();
                blocks.Add(new PageBlock("rule", ""));
                break;
            case "ul" or "ol":
                Flush();
                if (!isEndTag)
                    listNumbers.Push(name == "ol" ? 0 : -1);
                else
                    listNumbers.TryPop(out _);
                break;
            case "li":
                Flush();
                bullet = isEndTag ? "" : GetNextBullet();
                break;
            case "td" or "th" when isEndTag:
                text.Append("\u3000");
                break;
            case "h1":
                Flush();
                part = isEndTag ? "text" : "title";
                if (isEndTag)
                    blocks.Add(new PageBlock("rule", ""));
                break;
            case "h2" or "h3" or "h4":
                Flush();
                part = isEndTag ? "text" : name == "h2" ? "heading" : "label";
                break;
            case "p" or "div" or "tr" or "table" or "section" or "body":
                Flush();
                break;
            default:
                break;
        }
    }

    string GetNextBullet()
    {
        int number = listNumbers.Count > 0 ? listNumbers.Pop() : -1;
        listNumbers.Push(number < 0 ? number : number + 1);
        return number < 0 ? "・" : $"{number + 1}. ";
    }

    void Flush()
    {
        string plain = WebUtility.HtmlDecode(SpacesInJapanese().Replace(Whitespace().Replace(text.ToString(), " "), ""));
        text.Clear();
        plain = string.Join('\n', plain.Split(LineBreak).Select(static line => line.Trim(' '))).Trim('\n', '\u3000');
        if (icon.Length > 0)
        {
            string[] row = plain.Split(AmountSeparator, 2);
            blocks.Add(new PageBlock("row", row[0].Trim(), icon, row.Length > 1 ? row[1].Trim() : ""));
            icon = bullet = "";
        }
        else if (plain.Length > 0)
        {
            blocks.Add(link.Length > 0 ? new PageBlock("link", plain, link) : new PageBlock(bullet.Length > 0 ? "item" : part, bullet + plain));
            bullet = "";
        }
    }
}
