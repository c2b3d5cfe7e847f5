using System.Net;
using System.Text;
using System.Text.RegularExpressions;

namespace Platform;

/// <summary>Splits simple HTML into blocks. Each link gets its own block, so that it is easy to tap.</summary>
sealed partial class PageParser
{
    /// <summary>
    /// Represents a <c>br</c> tag. A normal line break would be removed together with those in the HTML source.
    /// </summary>
    const char LineBreak = '\u0001';

    /// <summary>Separates the name and the amount in the text of a row.</summary>
    const char AmountSeparator = '\u0002';

    const int Unnumbered = -1;

    readonly List<PageBlock> blocks = [];

    /// <summary>The number of the current item in each open list, or <see cref="Unnumbered"/>.</summary>
    readonly Stack<int> listNumbers = [];
    readonly StringBuilder text = new();
    string currentKind = "text";
    string bullet = "";
    string link = "";
    string icon = "";

    PageParser()
    {
    }

    internal static List<PageBlock> Parse(string html)
    {
        var parser = new PageParser();
        foreach (Match tag in Tags().Matches(InvisibleElements().Replace(html, "")))
        {
            parser.text.Append(tag.Groups["text"].Value);

            string name = tag.Groups["name"].Value.ToLowerInvariant();
            bool isEndTag = tag.Groups["end"].Length > 0;
            parser.ApplyTag(name, isEndTag, attributes: tag.Groups["more"].Value);
        }

        parser.Flush();
        return parser.blocks;
    }

    [GeneratedRegex("<!--.*?-->|<!.*?>|<(head|script|style)\\b.*?</\\1\\s*>", RegexOptions.Singleline | RegexOptions.IgnoreCase)]
    private static partial Regex InvisibleElements();

    [GeneratedRegex("(?<text>[^<]*)(<(?<end>/?)(?<name>[a-z][a-z0-9]*)(?<more>[^>]*)>|<|$)", RegexOptions.IgnoreCase)]
    private static partial Regex Tags();

    [GeneratedRegex("[ \\t\\r\\n]+")]
    private static partial Regex Whitespace();

    /// <summary>
    /// Matches spaces between Japanese characters. They come from line breaks in the source and must be removed,
    /// because Japanese has no spaces between words.
    /// </summary>
    [GeneratedRegex("(?<=[\\u3000-\\u9fff\\uff00-\\uffef]) (?=[\\u3000-\\u9fff\\uff00-\\uffef])")]
    private static partial Regex SpacesInJapanese();

    static string GetAttribute(string attributes, string name)
    {
        string pattern = $"\\b{name}\\s*=\\s*(?:\"(?<value>[^\"]*)\"|'(?<value>[^']*)'|(?<value>[^\\s>]+))";
        var match = Regex.Match(attributes, pattern, RegexOptions.IgnoreCase);
        return WebUtility.HtmlDecode(match.Groups["value"].Value);
    }

    void ApplyTag(string name, bool isEndTag, string attributes)
    {
        switch (name)
        {
            case "br":
                text.Append(LineBreak);
                break;
            case "wbr":
                text.Append((char)Phrase.BreakMark);
                break;

            // In a list item with an icon, bold text is the amount.
            case "b" when icon.Length > 0 && !isEndTag:
                text.Append(AmountSeparator);
                break;

            case "a":
                Flush();
                link = isEndTag ? "" : GetAttribute(attributes, "href");
                break;

            // An image at the beginning of a list item is its icon.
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
                    listNumbers.Push(name == "ol" ? 0 : Unnumbered);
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
                currentKind = isEndTag ? "text" : "title";
                if (isEndTag)
                    blocks.Add(new PageBlock("rule", ""));
                break;
            case "h2" or "h3" or "h4":
                Flush();
                string headingPart = name == "h2" ? "heading" : "label";
                currentKind = isEndTag ? "text" : headingPart;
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
        if (!listNumbers.TryPeek(out int number) || number == Unnumbered)
            return "・";
        listNumbers.Pop();
        listNumbers.Push(number + 1);
        return $"{number + 1}. ";
    }

    /// <summary>Ends the current block and adds it to the page, unless it is empty.</summary>
    void Flush()
    {
        string plainText = GetPlainText();
        text.Clear();
        if (icon.Length > 0)
            AddRow(plainText);
        else if (plainText.Length > 0)
            AddText(plainText);
    }

    string GetPlainText()
    {
        string singleSpaced = Whitespace().Replace(text.ToString(), " ");
        string decoded = WebUtility.HtmlDecode(SpacesInJapanese().Replace(singleSpaced, ""));
        var lines = decoded.Split(LineBreak).Select(static line => line.Trim(' '));
        return string.Join('\n', lines).Trim('\n', '\u3000');
    }

    void AddRow(string plainText)
    {
        string[] parts = plainText.Split(AmountSeparator, 2);
        string amount = parts.Length > 1 ? parts[1].Trim() : "";
        blocks.Add(new PageBlock("row", parts[0].Trim(), icon, amount));
        icon = bullet = "";
    }

    void AddText(string plainText)
    {
        if (link.Length > 0)
            blocks.Add(new PageBlock("link", plainText, link));
        else if (bullet.Length > 0)
            blocks.Add(new PageBlock("item", bullet + plainText));
        else
            blocks.Add(new PageBlock(currentKind, plainText));

        bullet = "";
    }
}
