using System.Text.RegularExpressions;

namespace Velmira;

/// <summary>
/// Tables and pages that change from season to season. A cell, or a page's text in braces, then contains a value for each
/// season, such as "moon; sea; snow; town".
/// </summary>
public static partial class SeasonalContent
{
    /// <summary>Number of seasons with their own values. After the last one, the first follows again.</summary>
    public const int SeasonCount = 4;

    const char Separator = ';';

    /// <summary>Returns the position of a season's values, from 0 to <see cref="SeasonCount"/> - 1.</summary>
    /// <param name="season">
    /// Number of the season, starting at 0. Negative if the clock was ahead when the server was first started.
    /// </param>
    public static int GetIndex(int season) => Math.Max(0, season) % SeasonCount;

    /// <summary>Returns the values for all seasons, or a single one if they are all the same.</summary>
    public static string[] GetValues(string text) =>
        text.Contains(Separator) ? text.Split(Separator, StringSplitOptions.TrimEntries) : [text];

    /// <summary>
    /// Returns the name of the file with a season's rows, without its extension. Later seasons only have a file if their
    /// table differs from the first season's.
    /// </summary>
    public static string GetTableFileName(string table, int index) => index == 0 ? table : $"{table}.{index + 1}";

    /// <summary>Replaces each list of values in braces with the value for a season.</summary>
    public static string InsertValues(string page, int index) => TextInBraces().Replace(page, text =>
    {
        string[] values = GetValues(text.Groups[1].Value);
        return values.Length == SeasonCount ? values[index] : text.Value;
    });

    [GeneratedRegex(@"\{([^{}]+)\}")]
    private static partial Regex TextInBraces();
}
